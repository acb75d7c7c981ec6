/*
 * Registers a lazy-loaded child route whose empty path shows the page for choosing technicians.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AuditsTechniciansPage } from './audits-technicians.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AuditsTechniciansPage }])] })
export class AuditsTechniciansPageModule {}
