import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Asset } from '../../../areas/assets/asset';
import { AssetAPIService } from '../../../areas/assets/asset-api.service';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { AssetType } from '../../../areas/assets/asset-type';
import { AssetTypeAPIService } from '../../../areas/assets/asset-type-api.service';
import { AssetTypeDBService } from '../../../areas/assets/asset-type-db.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { NetworkService } from '../../../base/device/network.service';

/** The parameters by which the page before names the asset. */
interface AssetParams {
  siteAssetID?: number | null;
  siteAssetUUID?: string | null;
  assetTypeID?: number | null;
  siteID?: number | null;
  projectInfo: ProjectTS;
}

export interface AssetData {
  params: AssetParams;
  asset?: Asset;
  assetType?: AssetType;
}

/** Reads an asset and its type for the page with the details: first as they are stored, then as the server has them. */
@Injectable({ providedIn: 'root' })
export class AssetDetailsResolver {
  private readonly assetAPIService = inject(AssetAPIService);
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly logService = inject(LogService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);

  resolve(): Promise<AssetData> {
    return this.read(this.navParamsService.read<AssetParams>());
  }

  /** Reads the same data again after a download. Without a signal, it returns what it was given. */
  async refresh(data: AssetData): Promise<AssetData> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) return data;
    const { asset, assetType, params } = data;
    const { assetTypeID, projectInfo, siteID } = params;
    const companyID = projectInfo.companyId ?? 0;
    const [type] = await Promise.all([
      assetType ?? this.assetTypeAPIService.downloadAssetType(assetTypeID ?? 0, companyID),
      asset?.tarVEXId
        ? this.assetAPIService.downloadAssetDetails(companyID, asset.tarVEXId)
        : asset || this.assetAPIService.downloadAssetsByLocationID(companyID, siteID ?? 0),
    ]);
    // A type that can't be downloaded is unknown, as it would be without a signal.
    return { ...(await this.read(params)), assetType: type.tarVEXId ? type : undefined };
  }

  /** Reads what is stored. A record that can't be read is left out. */
  private async read(params: AssetParams): Promise<AssetData> {
    const { siteAssetID, siteAssetUUID, assetTypeID } = params;
    const table = this.assetDBService;
    const asset = siteAssetID ? table.getBytarVEXId(siteAssetID) : table.getById(siteAssetUUID ?? '');
    return {
      params,
      asset: await this.orNothing(asset),
      assetType: await this.orNothing(this.assetTypeDBService.getBytarVEXId(assetTypeID ?? 0)),
    };
  }

  private orNothing<T>(lookup: Promise<T>): Promise<T | undefined> {
    return lookup.catch(error => {
      this.logService.err('Some of the details of an asset could not be read', error);
      return undefined;
    });
  }
}
