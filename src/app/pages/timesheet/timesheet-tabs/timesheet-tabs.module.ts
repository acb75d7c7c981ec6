import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AgendaTsPage } from '../agenda-ts/agenda-ts.page';
import { TimesheetTabsPage } from './timesheet-tabs.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'timesheet-tabs',
        component: TimesheetTabsPage,
        children: [
          { path: 'agenda-ts', component: AgendaTsPage },
          {
            path: 'times',
            loadChildren: () => import('../times/times.module').then(m => m.TimesPageModule),
          },
          { path: '', redirectTo: '/timesheet-tabs/agenda-ts', pathMatch: 'full' },
        ],
      },
    ]),
  ],
})
export class TimesheetTabsPageModule {}
