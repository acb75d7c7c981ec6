import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MaterialsTaxEditPage } from './materials-tax-edit.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MaterialsTaxEditPage }])] })
export class MaterialsTaxEditPageModule {}
