import { NgModule, inject } from '@angular/core';
import { RouterModule, Routes } from '@angular/router';
import { StartUpService } from './shell/session/start-up.service';

const routes: Routes = [
  // Waits until the start knows that a login is needed. Otherwise the start itself opens a page.
  { path: '', redirectTo: () => inject(StartUpService).needsLogin.then(() => 'login'), pathMatch: 'full' },
  { path: '', loadChildren: () => import('./app-routing.module').then(m => m.AppRoutingModule) },
];

/** The routes of the start. The table of all pages is a file of its own, which is read while the app comes up. */
@NgModule({ imports: [RouterModule.forRoot(routes)], exports: [RouterModule] })
export class StartRoutingModule {}
