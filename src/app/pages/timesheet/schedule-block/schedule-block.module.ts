import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ScheduleBlockPage } from './schedule-block.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ScheduleBlockPage }])] })
export class ScheduleBlockPageModule {}
