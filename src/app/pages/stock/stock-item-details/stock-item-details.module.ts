import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { StockItemDetailsPage } from './stock-item-details.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: StockItemDetailsPage }])] })
export class StockItemDetailsPageModule {}
