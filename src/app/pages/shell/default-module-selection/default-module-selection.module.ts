/*
 * Registers DefaultModuleSelectionPage for the empty child path, so it opens at the parent route's
 * own path.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { DefaultModuleSelectionPage } from './default-module-selection.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: DefaultModuleSelectionPage }])] })
export class DefaultModuleSelectionPageModule {}
