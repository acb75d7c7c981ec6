import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceAgendaPage } from '../service-agenda/service-agenda.page';
import { ServiceTabsPage } from './service-tabs.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'service-tabs',
        component: ServiceTabsPage,
        children: [
          { path: 'service-agenda', component: ServiceAgendaPage },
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
