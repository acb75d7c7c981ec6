import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { DomainPage } from './domain.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: DomainPage }])] })
export class DomainPageModule {}
