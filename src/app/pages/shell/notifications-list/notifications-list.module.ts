import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { NotificationsListPage } from './notifications-list.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: NotificationsListPage }])] })
export class NotificationsListPageModule {}
