import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { StockPoPage } from './stock-po.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: StockPoPage }])] })
export class StockPoPageModule {}
