/*
 * Registers a lazy-loaded child route whose empty path shows the image page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ViewImagePage } from './view-image.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ViewImagePage }])] })
export class ViewImagePageModule {}
