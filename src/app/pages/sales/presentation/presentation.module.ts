/*
 * Routes the feature's empty child path to `PresentationPage`, below its parent's address.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PresentationPage } from './presentation.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PresentationPage }])] })
export class PresentationPageModule {}
