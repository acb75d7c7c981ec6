import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceBillingOverviewPage } from './service-billing-overview.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceBillingOverviewPage }])] })
export class ServiceBillingOverviewPageModule {}
