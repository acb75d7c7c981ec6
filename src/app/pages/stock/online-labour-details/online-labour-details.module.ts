import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OnlineLabourDetailsPage } from './online-labour-details.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OnlineLabourDetailsPage }])] })
export class OnlineLabourDetailsPageModule {}
