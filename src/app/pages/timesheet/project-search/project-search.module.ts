import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ProjectSearchPage } from './project-search.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ProjectSearchPage }])] })
export class ProjectSearchPageModule {}
