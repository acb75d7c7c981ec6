import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetHistoryDetailsPage } from './asset-history-details.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetHistoryDetailsPage }])] })
export class AssetHistoryDetailsPageModule {}
