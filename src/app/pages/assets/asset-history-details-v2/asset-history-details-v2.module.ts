import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetHistoryDetailsPage } from '../asset-history-details/asset-history-details.page';
import { AssetRound } from '../asset-round/asset-round';
import { CostCenterAssetRound } from '../asset-round/cost-center-asset-round';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AssetHistoryDetailsPage }])],
  providers: [{ provide: AssetRound, useClass: CostCenterAssetRound }],
})
export class AssetHistoryDetailsPageModule {}
