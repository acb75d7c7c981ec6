import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TimeselectionPage } from './timeselection.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TimeselectionPage }])] })
export class TimeselectionPageModule {}
