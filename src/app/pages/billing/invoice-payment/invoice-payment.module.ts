import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { InvoicePaymentPage } from './invoice-payment.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: InvoicePaymentPage }])] })
export class InvoicePaymentPageModule {}
