import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CatalogItemsPage } from './catalogue-items.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CatalogItemsPage }])] })
export class CatalogItemsPageModule {}
