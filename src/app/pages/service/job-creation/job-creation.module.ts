import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { JobCreationPage } from './job-creation.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: JobCreationPage }])] })
export class JobCreationPageModule {}
