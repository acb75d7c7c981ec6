import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ItemDetailsPage } from './item-details.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ItemDetailsPage }])] })
export class ItemDetailsPageModule {}
