/*
 * Routes this module's empty path to the timesheet agenda page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AgendaTsPage } from './agenda-ts.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AgendaTsPage }])] })
export class AgendaTsPageModule {}
