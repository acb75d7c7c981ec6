import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { AssetDBService } from '../../areas/assets/asset-db.service';
import { getAssetCountByTestResult } from '../../areas/assets/asset-rules';
import { ProjectAssetsSyncService } from '../../areas/assets/project-assets-sync.service';
import { ProjectAsset } from '../../areas/projects/project-asset';
import { UnsavedAssets } from '../../areas/service/open-card';
import { AssetCounts, AssetsSummary, SUMMARY_PARTS } from './assets-summary';

/**
 * The summary for servers before mobile API 19.0, where the record of a job or quote holds its assets.
 * `AssetsSummaryNewComponent` is for newer ones.
 */
@Component({
  selector: 'assets-summary',
  templateUrl: './assets-summary.component.html',
  styleUrl: './assets-summary.component.scss',
  imports: SUMMARY_PARTS,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetsSummaryComponent extends AssetsSummary {
  private readonly assetDBService = inject(AssetDBService);
  private readonly projectAssetsSyncService = inject(ProjectAssetsSyncService);

  @Input() tempData?: UnsavedAssets;

  protected synchronise(): Promise<boolean> {
    return this.projectAssetsSyncService.syncProjectAssets(this.projectInfo);
  }

  protected async count(): Promise<AssetCounts> {
    const costCenterId = this.schedule?.associatedId;
    const assets = (this.tempData?.assets ?? (await this.getSiteAssets())).filter(asset =>
      this.schedule ? asset.costcenterId === costCenterId : asset.costcenterId,
    );
    const { untested: untestedCount, passed: passedCount, failed: failedCount } = getAssetCountByTestResult(assets);
    return { untestedCount, passedCount, failedCount };
  }

  openAssets(): Promise<boolean> {
    const { projectInfo, schedule, tempData, currentDate } = this;
    this.logService.log('Asset Summary Page  Open Assets: ');
    this.navParamsService.navParams = { projectInfo, schedule, tempData, currentDate };
    return this.navController.navigateForward('/assets-list');
  }

  /**
   * The project's assets, without those that the site no longer has. If the assets of the site never came or can't be
   * read, none is left out.
   */
  private async getSiteAssets(): Promise<ProjectAsset[]> {
    const assets = this.projectInfo.getProjectAssets();
    const locationID = this.projectInfo.siteId;
    try {
      const known = (await this.assetDBService.getTarvexIds({ filters: { locationID } })).filter(Boolean);
      return known.length ? assets.filter(({ tarVEXId }) => !tarVEXId || known.includes(tarVEXId)) : assets;
    } catch (error) {
      this.logService.err(`The assets of site ${locationID} can't be read`, error);
      return assets;
    }
  }
}
