import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetHistoryDetailsPage } from './asset-history-details-v2.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetHistoryDetailsPage }])] })
export class AssetHistoryDetailsPageModule {}
