import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetRound } from '../asset-round/asset-round';
import { ProjectAssetRound } from '../asset-round/project-asset-round';
import { AssetHistoryPage } from './asset-history.page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AssetHistoryPage }])],
  providers: [{ provide: AssetRound, useClass: ProjectAssetRound }],
})
export class AssetHistoryPageModule {}
