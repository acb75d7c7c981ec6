/*
 * Routes this module's empty path to the task details page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TaskDetailsPage } from './task-details.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TaskDetailsPage }])] })
export class TaskDetailsPageModule {}
