import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { openedInApp } from '../../../base/basics/opened-in-app.guard';
import { CostCentreItemTabsPage } from './cost-centre-tabs.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'cost-centre-tabs',
        component: CostCentreItemTabsPage,
        canActivate: [openedInApp],
        children: [
          {
            path: 'cost-centre',
            loadChildren: () =>
              import('../cost-centre-items/cost-centre-items.module').then(m => m.CostCentreItemsPageModule),
          },
          {
            path: 'materials',
            loadChildren: () => import('../../pricebook/materials/materials.module').then(m => m.MaterialsPageModule),
          },
          { path: '', redirectTo: '/cost-centre-tabs/cost-centre', pathMatch: 'full' },
        ],
      },
    ]),
  ],
})
export class CostCentreItemTabsPageModule {}
