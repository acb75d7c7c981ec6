import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Asset } from '../../../areas/assets/asset';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { getLocationAssetCustomFields, mapTestReadings } from '../../../areas/assets/asset-rules';
import { CostCenterAsset } from '../../../areas/assets/cost-center-asset';
import { AssetList, CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { SiteAssetsService } from '../../../areas/assets/site-assets.service';
import { RecordAttachmentsService } from '../../../areas/attachments/record-attachments.service';
import { TEST_UNTESTED } from '../../../areas/projects/test-result';
import { LoadingService } from '../../../base/basics/loading.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ContractChoice } from '../asset-contract/contract-choice';
import { SiteContractChoice } from '../asset-contract/site-contract-choice';
import { AssetAction, NEW_ASSET_PARTS, NewAsset } from '../asset-new/new-asset';

const ACTIONS = translatable({
  DONE: 'DONE',
  TEST: 'Test',
  COPY: '+ Copy',
  NEW: '+ New',
  AddAttachments: 'Add Attachments',
});

/** Adds an asset on servers from mobile API 19.0 on. The asset is always queued, even with a signal. */
@Component({
  selector: 'page-asset-new-v2',
  templateUrl: '../asset-new/new-asset.html',
  styleUrl: '../asset-new/new-asset.scss',
  imports: NEW_ASSET_PARTS,
  providers: [{ provide: ContractChoice, useClass: SiteContractChoice }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetNewPage extends NewAsset {
  private readonly assetDBService = inject(AssetDBService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly loadingService = inject(LoadingService);
  private readonly networkService = inject(NetworkService);
  private readonly recordAttachmentsService = inject(RecordAttachmentsService);
  private readonly siteAssetsService = inject(SiteAssetsService);

  protected readonly actions = Object.entries(ACTIONS) as [AssetAction, string][];

  private readonly siteID = this.navParamsService.get<number>('siteID');
  private readonly costcenterID = this.navParamsService.get<number>('costcenterID');
  /** The record on the cost centre of the asset that was saved last. */
  private place!: CostCenterAsset;

  protected async save(): Promise<boolean> {
    const { assetType, contractChoice, projectInfo, serviceLevelID } = this;
    const details = {
      assetTypeID: assetType!.tarVEXId,
      fields: getLocationAssetCustomFields(this.getCustomFields()),
      walkOrder: this.getWalkOrder(),
      contractId: contractChoice.contract.id,
      contractName: contractChoice.contract.name,
      tarVEXId: 0,
      draft: 1,
    };
    const asset = Object.assign(new Asset(), details, {
      id: this.id,
      locationID: this.siteID,
      startDate: this.startDate,
      serviceLevelsID: serviceLevelID,
      removed: 0,
    });
    const place = Object.assign(new CostCenterAsset(), details, {
      assetID: 0,
      assetLocalID: asset.id,
      costcenterID: this.costcenterID,
      projectID: projectInfo.tarVEXId,
      isQuote: Number(projectInfo.isQuote),
      companyId: projectInfo.companyId ?? 0,
      serviceLevelID,
      serviceLevelIDs: assetType!.serviceLevels.map(level => level['serviceLevelID']),
      testResult: TEST_UNTESTED,
      testReadings: mapTestReadings(assetType!),
    });
    this.place = place;
    return this.siteAssetsService.create(projectInfo, asset, place, this.autoAddServiceLevels);
  }

  protected override async actionToPerFormAfterAssetSubmit(action: AssetAction): Promise<void> {
    await super.actionToPerFormAfterAssetSubmit(action);
    if (action === 'AddAttachments') await this.openAttachments();
  }

  protected async openTest(): Promise<void> {
    const { place: asset, navParamsService } = this;
    const list = navParamsService.get<AssetList>('assetCCFilters');
    asset.RowNum = await this.costCenterAssetsDBService.getCostcenterAssetRowNumber(asset, list);
    navParamsService.navParams = { ...navParamsService.navParams, asset, returnToAssetList: true };
    await this.navController.navigateForward('/asset-test-v2');
  }

  protected getNextWalkOrder(): Promise<number> {
    return this.assetDBService.getNextWalkOrder(this.siteID);
  }

  private async openAttachments(): Promise<void> {
    const { place: asset, navParamsService } = this;
    await this.downloadAssetTypeAttachments(asset.assetTypeID!);
    navParamsService.navParams = {
      ...navParamsService.navParams,
      id: asset.assetLocalID,
      tarVEXId: asset.assetID,
      asset,
      additionalObject: { assetTypeID: asset.assetTypeID },
      navigateToAssetDetail: true,
      type: 'assets',
      isEditable: true,
      returnPageFromNewAsset: '/assets-list-v2',
    };
    await this.navController.navigateForward('/common-attachments');
  }

  /** Updates the attachments of the asset's type. If that fails, photos can be taken all the same. */
  private async downloadAssetTypeAttachments(assetTypeID: number): Promise<void> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) return;
    await this.loadingService.present({ content: this.translate.instant('Updating asset type attachments...') });
    const companyID = this.projectInfo.companyId ?? 0;
    await this.recordAttachmentsService
      .update({ type: 'assetTypes', companyID, isQuote: false, siteID: 0, assetTypeID }, 0)
      .catch(error => this.logService.err('The attachments of an asset type could not be refreshed', error))
      .finally(() => this.loadingService.dismiss());
  }
}
