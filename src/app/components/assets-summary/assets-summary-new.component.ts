import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { CostCenterAssetsAPIService } from '../../areas/assets/costcenter-assets-api.service';
import { CostCenterAssetsDBService } from '../../areas/assets/costcenter-assets-db.service';
import { EventService } from '../../base/basics/event.service';
import { AssetCounts, AssetsSummary, SUMMARY_PARTS } from './assets-summary';

/**
 * The summary for servers from mobile API 19.0 on, where the assets of cost centres have a table of their own.
 * `AssetsSummaryComponent` is for older ones.
 */
@Component({
  selector: 'assets-summary-new',
  templateUrl: './assets-summary.component.html',
  styleUrl: './assets-summary.component.scss',
  imports: SUMMARY_PARTS,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetsSummaryNewComponent extends AssetsSummary {
  private readonly costCenterAssetsAPIService = inject(CostCenterAssetsAPIService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly eventService = inject(EventService);

  protected override readonly isListedApart = true;

  protected async synchronise(): Promise<boolean> {
    const { companyId, tarVEXId, isQuote } = this.projectInfo;
    const isDone = await this.costCenterAssetsAPIService.downloadCostCenterAssetsByCostCenterID(
      companyId ?? 0,
      tarVEXId!,
      isQuote,
      this.schedule?.associatedId ?? 0,
    );
    // The page with the list of assets may have been opened during the download, and must show what has come.
    if (isDone) this.eventService.publish('EVENT_ASSETS_TAKEN_OVER');
    return isDone;
  }

  protected count(): Promise<AssetCounts> {
    const { projectInfo, schedule } = this;
    const costCenterIds = schedule ? [schedule.associatedId!] : projectInfo.getCostcentersIDs();
    return this.costCenterAssetsDBService.getCountAssetsTestResult(
      costCenterIds,
      projectInfo.tarVEXId!,
      projectInfo.isQuote,
    );
  }

  openAssets(): Promise<boolean> {
    const { projectInfo, currentDate } = this;
    const { tarVEXId: projectID, companyId: companyID } = projectInfo;
    const costcenterID = this.schedule?.associatedId;
    this.logService.log('Asset Summary Page  Open Assets: ');
    this.navParamsService.navParams = {
      projectInfo,
      costcenterID,
      siteID: projectInfo.getCostCenterSiteID(costcenterID) || projectInfo.siteId,
      isQuote: Number(projectInfo.isQuote),
      projectID,
      companyID,
      currentDate,
    };
    return this.navController.navigateForward('/assets-list-v2');
  }
}
