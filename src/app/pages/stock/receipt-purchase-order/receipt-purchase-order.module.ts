import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ReceiptPurchaseOrderPage } from './receipt-purchase-order.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ReceiptPurchaseOrderPage }])] })
export class ReceiptPurchaseOrderPageModule {}
