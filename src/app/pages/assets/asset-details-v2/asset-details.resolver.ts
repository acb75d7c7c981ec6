import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { Asset } from '../../../areas/assets/asset';
import { AssetAPIService } from '../../../areas/assets/asset-api.service';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { AssetType } from '../../../areas/assets/asset-type';
import { AssetTypeAPIService } from '../../../areas/assets/asset-type-api.service';
import { AssetTypeDBService } from '../../../areas/assets/asset-type-db.service';
import { Contract } from '../../../areas/customers/contract';
import { SitesAPIService } from '../../../areas/customers/sites-api.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { NetworkService } from '../../../base/device/network.service';

export interface AssetData {
  asset?: Asset;
  assetType?: AssetType;
  customerContractsAll: Contract[];
}

/** What the page shows: as the server has it where it answers, else as it is stored. */
@Injectable({ providedIn: 'root' })
export class AssetDetailsResolver {
  private readonly assetAPIService = inject(AssetAPIService);
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly sitesAPIService = inject(SitesAPIService);
  private readonly translate = inject(TranslateService);

  async resolve(): Promise<AssetData> {
    const companyID = this.navParamsService.get<ProjectTS>('projectInfo').companyId ?? 0;
    const siteID = this.navParamsService.get<number>('siteID', 0);
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    await this.loadingService.present({ content: this.translate.instant('Updating site asset data. ') });
    const [asset, assetType, contracts] = await Promise.all([
      this.orNothing(this.getAsset(companyID, siteID, isOnline)),
      this.orNothing(this.getAssetType(companyID, isOnline)),
      isOnline ? this.orNothing(this.sitesAPIService.downloadSiteContracts(companyID, siteID)) : undefined,
    ]);
    await this.loadingService.dismiss();
    return { asset, assetType, customerContractsAll: contracts ?? [] };
  }

  private async getAsset(companyID: number, siteID: number, isOnline: boolean): Promise<Asset | undefined> {
    const stored = await this.getAssetByID();
    if (!isOnline) return stored;
    if (stored?.tarVEXId) await this.assetAPIService.downloadAssetDetails(companyID, stored.tarVEXId);
    else if (!stored) await this.assetAPIService.downloadAssetsByLocationID(companyID, siteID);
    return this.getAssetByID();
  }

  private async getAssetByID(): Promise<Asset | undefined> {
    const tarVEXId = this.navParamsService.get<number | null>('siteAssetID', null);
    const id = this.navParamsService.get<string | null>('siteAssetUUID', null);
    if (tarVEXId) return this.assetDBService.getBytarVEXId(tarVEXId);
    return id ? this.assetDBService.getById(id) : undefined;
  }

  private async getAssetType(companyID: number, isOnline: boolean): Promise<AssetType | undefined> {
    const id = this.navParamsService.get<number>('assetTypeID', 0);
    const stored = await this.assetTypeDBService.getBytarVEXId(id);
    if (stored || !isOnline) return stored;
    const downloaded = await this.assetTypeAPIService.downloadAssetType(id, companyID);
    // Where it doesn't come, the type is as unknown as without a signal.
    return downloaded.tarVEXId ? downloaded : undefined;
  }

  private orNothing<T>(lookup: Promise<T>): Promise<T | undefined> {
    return lookup.catch(error => {
      this.logService.err('Some of the details of an asset could not be read', error);
      return undefined;
    });
  }
}
