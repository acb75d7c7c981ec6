import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TaskCreatePage } from './task-create.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TaskCreatePage }])] })
export class TaskCreateModule {}
