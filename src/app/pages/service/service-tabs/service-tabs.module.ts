import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceTabsPage } from './service-tabs.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'service-tabs',
        component: ServiceTabsPage,
        children: [
          {
            path: 'service-agenda',
            loadChildren: () => import('../service-agenda/service-agenda.module').then(m => m.ServiceAgendaPageModule),
          },
          {
            path: 'times',
            loadChildren: () => import('../../timesheet/times/times.module').then(m => m.TimesPageModule),
          },
          { path: '', redirectTo: '/service-tabs/service-agenda', pathMatch: 'full' },
        ],
      },
    ]),
  ],
})
export class ServiceTabsPageModule {}
