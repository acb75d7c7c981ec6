import { Injectable, inject } from '@angular/core';
import { CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { Contract } from '../../../areas/customers/contract';
import { SitesAPIService } from '../../../areas/customers/sites-api.service';
import { ContractChoice } from './contract-choice';

/** Offers the contracts of the site, to which they belong from mobile API 19.0 on. */
@Injectable()
export class SiteContractChoice extends ContractChoice {
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly sitesAPIService = inject(SitesAPIService);

  protected readonly offersEnded = true;
  private readonly siteID = this.navParamsService.get<number>('siteID');
  /** The asset whose contract is chosen. Undefined while a new one is being added. */
  private asset?: { tarVEXId: number | null; id: string };

  override start(asset: Parameters<ContractChoice['start']>[0] & { tarVEXId: number | null; id: string }): void {
    this.asset = asset;
    super.start(asset);
  }

  protected async download(): Promise<Contract[] | null> {
    return (await this.sitesAPIService.downloadSite(this.siteID, this.projectInfo.companyId ?? 0))?.contracts ?? null;
  }

  protected async getProjectAssets() {
    const { tarVEXId: projectID, isQuote } = this.projectInfo;
    const assets = await this.costCenterAssetsDBService.get({ filters: { projectID, isQuote } });
    const { tarVEXId, id } = this.asset ?? {};
    return assets.filter(({ assetID, assetLocalID }) => (tarVEXId ? assetID !== tarVEXId : !id || assetLocalID !== id));
  }
}
