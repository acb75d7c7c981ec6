/*
 * Routes the empty child path to AttachmentsPage, for the router to load.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AttachmentsPage } from './attachments.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AttachmentsPage }])] })
export class AttachmentsPageModule {}
