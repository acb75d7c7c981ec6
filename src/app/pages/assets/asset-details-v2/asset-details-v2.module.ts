import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetDetailsPage } from './asset-details-v2.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetDetailsPage }])] })
export class AssetDetailsPageModule {}
