import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CreateProjectPage } from './project.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CreateProjectPage }])] })
export class ProjectPageModule {}
