/*
 * Puts `SitesPage` at the empty path, below whatever route loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SitesPage } from './sites.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: SitesPage }])] })
export class SitesPageModule {}
