/*
 * Routes the empty child path to CommonAttachmentsPage, under whatever address the module is
 * loaded.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CommonAttachmentsPage } from './common-attachments.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CommonAttachmentsPage }])] })
export class CommonAttachmentsPageModule {}
