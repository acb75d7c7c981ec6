import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ProjectTimesPage } from './project-times.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ProjectTimesPage }])] })
export class ProjectTimesPageModule {}
