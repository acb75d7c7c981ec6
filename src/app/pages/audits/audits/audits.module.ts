/*
 * Registers a lazy-loaded child route whose empty path shows the audits page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AuditsPage } from './audits.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AuditsPage }])] })
export class AuditsPageModule {}
