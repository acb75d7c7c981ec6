import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetHistoryPage } from '../asset-history/asset-history.page';
import { AssetRound } from '../asset-round/asset-round';
import { CostCenterAssetRound } from '../asset-round/cost-center-asset-round';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AssetHistoryPage }])],
  providers: [{ provide: AssetRound, useClass: CostCenterAssetRound }],
})
export class AssetHistoryPageModule {}
