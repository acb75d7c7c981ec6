import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TaxEditPage } from './tax-edit.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TaxEditPage }])] })
export class TaxEditPageModule {}
