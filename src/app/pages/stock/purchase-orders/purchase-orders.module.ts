import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PurchaseOrdersPage } from './purchase-orders.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PurchaseOrdersPage }])] })
export class PurchaseOrdersPageModule {}
