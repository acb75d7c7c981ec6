import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PriceBookPage } from './price-book.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PriceBookPage }])] })
export class PriceBookPageModule {}
