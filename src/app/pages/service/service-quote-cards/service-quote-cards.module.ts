import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceJobCardsPage } from '../service-job-cards/service-job-cards.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceJobCardsPage }])] })
export class ServiceQuoteCardsPageModule {}
