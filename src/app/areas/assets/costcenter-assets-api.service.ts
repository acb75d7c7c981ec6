import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { APIService, RequestOptions } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { AssetTypeAPIService } from './asset-type-api.service';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';

/**
 * Refreshes the assets of a cost centre, for servers from mobile API 19.0 on. For earlier ones see
 * `ProjectAssetsSyncService`.
 */
@Injectable({ providedIn: 'root' })
export class CostCenterAssetsAPIService {
  private readonly api = inject(APIService);
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly logService = inject(LogService);
  private readonly userService = inject(UserService);

  /**
   * Replaces the stored assets of a cost centre by those of the server. If that fails, they stay as they are and it
   * gives false.
   */
  async downloadCostCenterAssetsByCostCenterID(
    companyId: number,
    projectId: number,
    isQuote: boolean | number,
    costCenterId: number,
  ): Promise<boolean> {
    const askedAt = performance.now();
    try {
      const records = await this.getRecords(companyId, projectId, isQuote, costCenterId);
      await this.costCenterAssetsDBService.updateLocalAssets(records, projectId, isQuote, costCenterId, askedAt);
      await this.assetTypeAPIService.downloadNewAssetTypes(records.map(({ AssetTypeID }) => AssetTypeID));
      return true;
    } catch (error) {
      this.logService.err(
        'costcenter-assets-api.service, downloadCostCenterAssetsByCostCenterID: something went wrong.',
        error,
      );
      return false;
    }
  }

  async getRecords(
    companyId: number,
    projectId: number,
    isQuote: boolean | number,
    costCenterId: number,
    options?: RequestOptions,
  ): Promise<ServerRecord[]> {
    const module = await this.userService.getCurrentModuleName();
    const project = `companies/${companyId}/${isQuote ? 'quotes' : 'jobs'}/${projectId}`;
    const route = `${project}/sections/0/costCenters/${costCenterId}/assets/?module=${module}`;
    return this.api.getAll<ServerRecord>(route, 'assets', options);
  }
}
