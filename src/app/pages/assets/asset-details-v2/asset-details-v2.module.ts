import { NgModule, inject } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetDetailsPage } from './asset-details-v2.page';
import { AssetDetailsResolver } from './asset-details.resolver';

const assetData = () => inject(AssetDetailsResolver).resolve();

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetDetailsPage, resolve: { assetData } }])] })
export class AssetDetailsPageModule {}
