import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { LabourDetailsPage } from './labour-details.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: LabourDetailsPage }])] })
export class LabourDetailsPageModule {}
