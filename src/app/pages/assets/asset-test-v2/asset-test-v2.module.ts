import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetRound } from '../asset-round/asset-round';
import { CostCenterAssetRound } from '../asset-round/cost-center-asset-round';
import { AssetTestPage } from '../asset-test/asset-test.page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AssetTestPage }])],
  providers: [{ provide: AssetRound, useClass: CostCenterAssetRound }],
})
export class AssetTestPageModule {}
