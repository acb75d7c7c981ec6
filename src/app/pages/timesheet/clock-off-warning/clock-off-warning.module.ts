import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ClockOffWarningPage } from './clock-off-warning.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ClockOffWarningPage }])] })
export class ClockOffWarningPageModule {}
