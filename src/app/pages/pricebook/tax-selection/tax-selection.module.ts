import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TaxSelectionPage } from './tax-selection.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TaxSelectionPage }])] })
export class TaxSelectionPageModule {}
