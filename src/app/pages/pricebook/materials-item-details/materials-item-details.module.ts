import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MaterialsItemDetailsPage } from './materials-item-details.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MaterialsItemDetailsPage }])] })
export class MaterialsItemDetailsPageModule {}
