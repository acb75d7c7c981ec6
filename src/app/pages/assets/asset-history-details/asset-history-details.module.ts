import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetRound } from '../asset-round/asset-round';
import { ProjectAssetRound } from '../asset-round/project-asset-round';
import { AssetHistoryDetailsPage } from './asset-history-details.page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AssetHistoryDetailsPage }])],
  providers: [{ provide: AssetRound, useClass: ProjectAssetRound }],
})
export class AssetHistoryDetailsPageModule {}
