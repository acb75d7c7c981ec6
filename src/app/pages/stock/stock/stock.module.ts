import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { StockPage } from './stock.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: StockPage }])] })
export class StockPageModule {}
