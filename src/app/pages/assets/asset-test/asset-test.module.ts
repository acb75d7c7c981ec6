import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetRound } from '../asset-round/asset-round';
import { ProjectAssetRound } from '../asset-round/project-asset-round';
import { AssetTestPage } from './asset-test.page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AssetTestPage }])],
  providers: [{ provide: AssetRound, useClass: ProjectAssetRound }],
})
export class AssetTestPageModule {}
