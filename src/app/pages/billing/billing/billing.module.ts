import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BillingPage } from './billing.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: BillingPage }])] })
export class BillingPageModule {}
