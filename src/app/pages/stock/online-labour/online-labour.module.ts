import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OnlineLabourPage } from './online-labour.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OnlineLabourPage }])] })
export class OnlineLabourPageModule {}
