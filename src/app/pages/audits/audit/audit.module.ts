/*
 * Registers a lazy-loaded child route whose empty path shows the audit page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AuditPage } from './audit.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AuditPage }])] })
export class AuditPageModule {}
