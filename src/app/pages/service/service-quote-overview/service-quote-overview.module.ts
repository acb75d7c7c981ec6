import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceJobOverviewPage } from '../service-job-overview/service-job-overview.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceJobOverviewPage }])] })
export class ServiceQuoteOverviewPageModule {}
