/*
 * Routes the feature's empty child path to `JobQuotePage`, so its parent route decides the
 * address.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { JobQuotePage } from './job-quote.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: JobQuotePage }])] })
export class JobQuotePageModule {}
