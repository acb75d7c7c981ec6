import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceQuoteCardsPage } from './service-quote-cards.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceQuoteCardsPage }])] })
export class ServiceQuoteCardsPageModule {}
