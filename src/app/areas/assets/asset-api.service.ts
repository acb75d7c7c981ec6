import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectTS } from '../projects/project-ts';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetTypeAPIService } from './asset-type-api.service';
import { AssetsPostMessage } from './assets-message';
import { CostCenterAssetResults } from './cost-center-asset-results';

/** Refreshes the assets of a site, and sends the server what was done on a job's or quote's assets. */
@Injectable({ providedIn: 'root' })
export class AssetAPIService {
  private readonly api = inject(APIService);
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly logService = inject(LogService);
  private readonly userService = inject(UserService);

  /** Downloads and stores the assets of a site. Gives none if they don't come. */
  downloadAssetsByLocationWithDataReturn(locationId: number): Promise<Asset[]> {
    return this.downloadSome({ locationIDs: locationId });
  }

  async downloadAssetsByAssetIDs(assetIds: number[]): Promise<Asset[]> {
    return assetIds.length ? this.downloadSome({ locationIDs: -1, assetIDs: assetIds.join() }) : [];
  }

  /**
   * Replaces a site's assets by those that the server has there. If that fails, they stay as they are and it gives
   * false.
   */
  async downloadAssetsByLocationID(companyId: number, locationID: number): Promise<boolean> {
    const askedAt = performance.now();
    try {
      const module = await this.userService.getCurrentModuleName();
      const route = `companies/${companyId}/assets/?locationIDs=${locationID}&module=${module}`;
      const records = await this.api.getAll<ServerRecord>(route, 'assets');
      await this.assetDBService.updateLocalAssets(records, locationID, askedAt);
      await this.assetTypeAPIService.downloadNewAssetTypes(records.map(({ AssetTypeID }) => AssetTypeID));
      return true;
    } catch (error) {
      this.logService.err(`The assets of site ${locationID} could not be refreshed.`, error);
      return false;
    }
  }

  /** Refreshes a stored asset, unless it is a draft. */
  async downloadAssetDetails(companyId: number, assetId: number): Promise<void> {
    const askedAt = performance.now();
    try {
      const record = await this.api.get<ServerRecord>(`companies/${companyId}/assets/${assetId}`);
      await this.assetDBService.updateAPIData([record], true, Asset, askedAt);
    } catch (error) {
      this.logService.err(`Asset ${assetId} could not be refreshed.`, error);
    }
  }

  /**
   * The content of a message: the assets of a cost centre that were changed and not sent yet. Undefined if there are
   * none.
   */
  createAssetAPIMessage(costCenterId: number, project: ProjectTS): CostCenterAssetResults | undefined {
    const assets = project.getCostCenterModifiedAssets(costCenterId);
    if (!assets.length) return undefined;
    const { companyId, tarVEXId: projectId, isQuote } = project;
    const id = String(costCenterId);
    return new CostCenterAssetResults({ id, companyId, projectId, isQuote, assetCostCenterId: costCenterId, assets });
  }

  getEntityObjects(project: ProjectTS): CostCenterAssetResults[] {
    return project.getCostcentersIDs().flatMap(id => this.createAssetAPIMessage(id, project) ?? []);
  }

  getAssetMessages(project: ProjectTS): AssetsPostMessage[] {
    return this.getEntityObjects(project).map(entityObj => new AssetsPostMessage(null, { entityObj }));
  }

  /** Sends a message about assets at once instead of queueing it. The answer has the ids of new assets. */
  submitAsset(
    entityObj: CostCenterAssetResults,
    { companyId }: ProjectTS,
    apiMessageId: string,
  ): Promise<ServerRecord[] | null> {
    this.logService.log('Creating Asset from foreGround.., submitAsetForeGround()');
    const { url, body } = new AssetsPostMessage(null, { entityObj });
    return this.api.post(`companies/${companyId}${url}`, body, { apiMessageId });
  }

  /** Downloads and stores some assets. Asks for unchanged ones as well, because they may be new to this device. */
  private async downloadSome(which: { locationIDs: number; assetIDs?: string }): Promise<Asset[]> {
    const query = { module: 'AT', ...which, useModifiedDate: 0 };
    const scope = this.api.COMPANY_SHARED_CUSTOMERS;
    const askedAt = performance.now();
    const records = await this.assignedDataAPIService.getAssignedData({ type: 'assets', scope, query }).catch(() => []);
    await this.assetDBService.updateAPIData(records, true, Asset, askedAt).catch(() => undefined);
    return records.map(record => fromServer(Asset, record));
  }
}
