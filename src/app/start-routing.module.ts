import { NgModule, inject } from '@angular/core';
import { RouterModule, Routes } from '@angular/router';
import { StartUpService } from './shell/session/start-up.service';

const routes: Routes = [
  // Whoever is logged in is led to his module meanwhile, and needs no login page.
  { path: '', redirectTo: () => inject(StartUpService).needsLogin.then(() => 'login'), pathMatch: 'full' },
  { path: '', loadChildren: () => import('./app-routing.module').then(m => m.AppRoutingModule) },
];

/** The app comes up while its pages are still being read. */
@NgModule({ imports: [RouterModule.forRoot(routes)], exports: [RouterModule] })
export class StartRoutingModule {}
