import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceJobCardsReviewPage } from '../service-job-cards-review/service-job-cards-review.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceJobCardsReviewPage }])] })
export class ServiceQuoteCardReviewPageModule {}
