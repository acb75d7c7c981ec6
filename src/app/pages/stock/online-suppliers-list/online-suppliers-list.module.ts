import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OnlineSuppliersListPage } from './online-suppliers-list.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OnlineSuppliersListPage }])] })
export class OnlineSuppliersListPageModule {}
