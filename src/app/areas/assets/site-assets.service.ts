import { Injectable, inject } from '@angular/core';
import { CommonService } from '../../base/server/common.service';
import { ProjectTS } from '../projects/project-ts';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetDetailsUpdate } from './asset-details-update';
import { AssetService } from './asset.service';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { NewCostCenterAssets } from './new-cost-center-assets';

/** The details that an asset has both at its site and on a cost centre. */
type AssetDetails = Pick<Asset, 'fields' | 'walkOrder' | 'contractId' | 'contractName'>;

/**
 * Saves new assets of a site and changed details, for servers from mobile API 19.0 on. Both methods give false if that
 * fails, after telling the technician.
 */
@Injectable({ providedIn: 'root' })
export class SiteAssetsService {
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetService = inject(AssetService);
  private readonly commonService = inject(CommonService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);

  /** Adds an asset to a site and to one of the cost centres there. */
  async create(project: ProjectTS, asset: Asset, place: CostCenterAsset, addsServiceLevels: boolean): Promise<boolean> {
    const knowsLevels = await this.commonService.isMobileAPIVersionGTE('20.0');
    const entityObj = new NewCostCenterAssets({
      id: asset.id,
      companyID: project.companyId,
      projectId: project.tarVEXId,
      isQuote: project.isQuote,
      costcenterID: place.costcenterID,
      assets: [asset],
      autoAddServiceLevels: knowsLevels ? Number(addsServiceLevels) : undefined,
    });
    return this.assetService.queueAndSave([{ entityObj, entityType: 'asset', messageId: asset.id }], async () => {
      // An earlier try may have stored the asset without its place.
      await this.assetDBService.deleteById(asset.id);
      await this.assetDBService.store(asset, true);
      await this.costCenterAssetsDBService.store(place, true);
    });
  }

  /** Changes the details of an asset. All of them are stored here, but only those in `update` are sent. */
  async change(update: AssetDetailsUpdate, details: AssetDetails): Promise<boolean> {
    const assets = { filters: { id: update.id ?? '' } };
    const places = { filters: { id: update.placeID ?? '' } };
    return this.assetService.queueAndSave([{ entityObj: update, entityType: 'asset', isPatchMsg: true }], async () => {
      await this.assetDBService.changeStored(assets, asset => Object.assign(asset, details, { draft: 1 }));
      await this.costCenterAssetsDBService.changeStored(places, place => Object.assign(place, details, { draft: 1 }));
    });
  }
}
