import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AttachmentsListPage } from './attachments-list.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AttachmentsListPage }])] })
export class AttachmentsListPageModule {}
