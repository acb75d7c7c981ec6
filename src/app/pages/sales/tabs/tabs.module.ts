import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { loggedIn } from '../../../shell/session/logged-in.guard';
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
            loadChildren: () => import('../agenda/agenda.module').then(m => m.AgendaPageModule),
            canActivate: [loggedIn],
          },
          {
            path: 'drafts',
            loadChildren: () => import('../drafts/drafts.module').then(m => m.DraftsPageModule),
          },
          { path: '', redirectTo: '/tabs/agenda', pathMatch: 'full' },
        ],
      },
    ]),
  ],
})
export class TabsPageModule {}
