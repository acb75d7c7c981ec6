import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OnlinePartsPage } from './online-parts.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OnlinePartsPage }])] })
export class OnlinePartsPageModule {}
