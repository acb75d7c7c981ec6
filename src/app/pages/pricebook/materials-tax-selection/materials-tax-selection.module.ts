import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MaterialsTaxSelectionPage } from './materials-tax-selection.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MaterialsTaxSelectionPage }])] })
export class MaterialsTaxSelectionPageModule {}
