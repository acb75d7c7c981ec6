import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { openedInApp } from '../../../base/basics/opened-in-app.guard';
import { EstimatesPricebookTabsPage } from './estimates-pricebook-tabs.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'estimates-pricebook-tabs',
        component: EstimatesPricebookTabsPage,
        canActivate: [openedInApp],
        children: [
          {
            path: 'estimate',
            loadChildren: () => import('../../sales/estimate/estimate.module').then(m => m.EstimatePageModule),
          },
          {
            path: 'price-book',
            loadChildren: () => import('../price-book/price-book.module').then(m => m.PriceBookPageModule),
          },
          { path: '', redirectTo: '/estimates-pricebook-tabs/estimate', pathMatch: 'full' },
        ],
      },
    ]),
  ],
})
export class EstimatesPricebookTabsPageModule {}
