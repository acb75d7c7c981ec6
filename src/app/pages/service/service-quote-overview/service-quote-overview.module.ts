import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceQuoteOverviewPage } from './service-quote-overview.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceQuoteOverviewPage }])] })
export class ServiceQuoteOverviewPageModule {}
