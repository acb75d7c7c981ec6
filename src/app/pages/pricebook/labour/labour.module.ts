import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { LabourPage } from './labour.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: LabourPage }])] })
export class LabourPageModule {}
