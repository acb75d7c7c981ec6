import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TimeSplitcostcentresPage } from './time-splitcostcentres.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TimeSplitcostcentresPage }])] })
export class TimeSplitcostcentresPageModule {}
