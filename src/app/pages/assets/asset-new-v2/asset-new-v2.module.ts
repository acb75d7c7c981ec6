import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetNewPage } from './asset-new-v2.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetNewPage }])] })
export class AssetNewPageModule {}
