import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SupplierListPage } from './supplier-list.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: SupplierListPage }])] })
export class SupplierListPageModule {}
