import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BillingJobPage } from './billing-job.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: BillingJobPage }])] })
export class BillingJobPageModule {}
