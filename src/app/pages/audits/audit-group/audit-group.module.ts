/*
 * Registers a lazy-loaded child route whose empty path shows the audit group page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AuditGroupPage } from './audit-group.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AuditGroupPage }])] })
export class AuditGroupPageModule {}
