import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { StockItemListPage } from './stock-item-list.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: StockItemListPage }])] })
export class StockItemListPageModule {}
