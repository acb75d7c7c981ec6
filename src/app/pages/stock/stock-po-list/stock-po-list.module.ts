import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { StockPoListPage } from './stock-po-list.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: StockPoListPage }])] })
export class StockPoListPageModule {}
