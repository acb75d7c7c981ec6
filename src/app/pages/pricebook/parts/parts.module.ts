import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PartsPage } from './parts.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PartsPage }])] })
export class PartsPageModule {}
