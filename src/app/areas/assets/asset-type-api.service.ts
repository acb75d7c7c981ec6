import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { AssetType } from './asset-type';
import { AssetTypeDBService } from './asset-type-db.service';
import { ServiceLevel } from './service-level';
import { ServiceLevelsService } from './service-levels.service';

/** Downloads asset types and the service levels for which assets are tested. */
@Injectable({ providedIn: 'root' })
export class AssetTypeAPIService {
  private readonly api = inject(APIService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly serviceLevelsService = inject(ServiceLevelsService);

  readonly downloadAssetTypes = Object.assign(
    (checkLocalData: boolean): Promise<unknown> =>
      this.assignedDataAPIService.storeAssignedData({
        type: 'setup/assetTypes',
        scope: this.api.COMPANY_SHARED_CUSTOMERS,
        model: AssetType,
        table: this.assetTypeDBService,
        checkLocalData,
        query: { module: 'AT' },
      }),
    { table: this.assetTypeDBService.DB_KEY },
  );
  readonly downloadServiceLevels = Object.assign(
    (checkLocalData: boolean): Promise<unknown> =>
      this.assignedDataAPIService.storeAssignedData({
        type: 'setup/serviceLevels',
        scope: this.api.COMPANY_SHARED_GET_DEFAULT,
        model: ServiceLevel,
        table: this.serviceLevelsService,
        checkLocalData,
        query: { module: 'AT' },
      }),
    { table: this.serviceLevelsService.DB_KEY },
  );

  private download?: Promise<unknown>;

  /** Gives an empty type if the download fails. */
  async downloadAssetType(assetTypeId: number, companyId: number, module = 'AT'): Promise<AssetType> {
    const route = `companies/${companyId}/setup/assetTypes/${assetTypeId}?module=${module}&`;
    const record = await this.api.get<ServerRecord | null>(route).catch(() => null);
    if (!record) return new AssetType();
    await this.assetTypeDBService.updateAPIData([record], true, AssetType);
    return fromServer(AssetType, record);
  }

  async downloadNewAssetTypes(assetTypeIds: number[]): Promise<void> {
    const missing = await this.assetTypeDBService.getAssetTypeIdsNotExists(assetTypeIds);
    if (missing.length) await this.downloadMissingTypes();
  }

  /** Downloads the asset types once for all who ask at the same time, such as the rows of a list. */
  downloadMissingTypes(): Promise<unknown> {
    return (this.download ??= this.downloadAssetTypes(true)
      .catch(() => undefined)
      .finally(() => (this.download = undefined)));
  }
}
