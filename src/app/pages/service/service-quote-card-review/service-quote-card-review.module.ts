import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceQuoteCardReviewPage } from './service-quote-card-review.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceQuoteCardReviewPage }])] })
export class ServiceQuoteCardReviewPageModule {}
