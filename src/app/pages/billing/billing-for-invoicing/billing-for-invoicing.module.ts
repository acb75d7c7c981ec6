import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BillingForInvoicingPage } from './billing-for-invoicing.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: BillingForInvoicingPage }])] })
export class BillingForInvoicingPageModule {}
