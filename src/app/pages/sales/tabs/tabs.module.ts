import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { loggedIn } from '../../../services/server/logged-in.guard';
import { TabsPage } from './tabs.page';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: 'tabs',
        component: TabsPage,
        children: [
          {
            path: 'agenda',
            loadChildren: () => import('../../sales/agenda/agenda.module').then(m => m.AgendaPageModule),
            canActivate: [loggedIn],
          },
          {
            path: 'drafts',
            loadChildren: () => import('../../sales/drafts/drafts.module').then(m => m.DraftsPageModule),
          },
          { path: '', redirectTo: '/tabs/agenda', pathMatch: 'full' },
        ],
      },
    ]),
  ],
})
export class TabsPageModule {}
