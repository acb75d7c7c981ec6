import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TimesheetTabsPage } from './timesheet-tabs.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'timesheet-tabs',
        component: TimesheetTabsPage,
        children: [
          {
            path: 'agenda-ts',
            loadChildren: () => import('../agenda-ts/agenda-ts.module').then(m => m.AgendaTsPageModule),
          },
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
