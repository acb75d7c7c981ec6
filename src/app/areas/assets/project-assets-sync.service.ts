import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { ProjectTS } from '../projects/project-ts';
import { Asset } from './asset';
import { AssetAPIService } from './asset-api.service';
import { AssetDBService } from './asset-db.service';
import { AssetTypeAPIService } from './asset-type-api.service';
import { ServiceLevelsService } from './service-levels.service';

/**
 * Downloads what the device lacks to show the assets of a job or quote, for servers before mobile API 19.0. For later
 * ones see `CostCenterAssetsAPIService`.
 */
@Injectable({ providedIn: 'root' })
export class ProjectAssetsSyncService {
  private readonly assetAPIService = inject(AssetAPIService);
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly logService = inject(LogService);
  private readonly serviceLevelsService = inject(ServiceLevelsService);

  /** Downloads assets, their types and their service levels. If one of these doesn't come, the others still do. */
  async syncProjectAssets(project: ProjectTS): Promise<boolean> {
    try {
      const assets = [...(await this.getNewAssets(project)), ...(await this.getSiteAssets(project))];
      const assetTypeIds = assets.flatMap(({ assetTypeID }) => assetTypeID || []);
      await this.orNothing(this.assetTypeAPIService.downloadNewAssetTypes([...new Set(assetTypeIds)]));
      await this.downloadNewServiceLevels([...new Set(assets.flatMap(({ serviceLevelsIDs }) => serviceLevelsIDs))]);
      return true;
    } catch (error) {
      this.logService.err('Error in syncProjectAssets', error);
      throw error;
    }
  }

  getNewAssets(project: ProjectTS): Promise<Asset[]> {
    return this.downloadNewAssets(project.getAssetIds().assetTarvexIds);
  }

  async downloadNewAssets(assetIds: number[]): Promise<Asset[]> {
    const missing = assetIds.length && (await this.orNothing(this.assetDBService.getAssetIdsNotExists(assetIds)));
    return missing ? this.assetAPIService.downloadAssetsByAssetIDs(missing) : [];
  }

  async downloadNewServiceLevels(serviceLevelIds: number[]): Promise<void> {
    if (!serviceLevelIds.length) return;
    const areKnown = await this.orNothing(this.serviceLevelsService.isNewServiceLevel(serviceLevelIds));
    if (!areKnown) await this.orNothing(this.assetTypeAPIService.downloadServiceLevels(false));
  }

  private async getSiteAssets({ siteId }: ProjectTS): Promise<Asset[]> {
    return siteId ? this.assetAPIService.downloadAssetsByLocationWithDataReturn(siteId) : [];
  }

  private orNothing<T>(step: Promise<T>): Promise<T | undefined> {
    return step.catch(error => {
      this.logService.err('Some of the assets of a project could not be brought', error);
      return undefined;
    });
  }
}
