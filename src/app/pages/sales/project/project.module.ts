import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ProjectPage } from './project.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ProjectPage }])] })
export class ProjectPageModule {}
