import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Asset } from '../../../areas/assets/asset';
import { AssetDetailsUpdate } from '../../../areas/assets/asset-details-update';
import { getLocationAssetCustomFields } from '../../../areas/assets/asset-rules';
import { CostCenterAsset } from '../../../areas/assets/cost-center-asset';
import { SiteAssetsService } from '../../../areas/assets/site-assets.service';
import { ServerRecord } from '../../../base/store/server-record';
import { ContractChoice } from '../asset-contract/contract-choice';
import { SiteContractChoice } from '../asset-contract/site-contract-choice';
import { ASSET_DETAILS_PARTS, AssetDetails } from '../asset-details/asset-details';
import { AssetData, AssetDetailsResolver } from './asset-details.resolver';

/** The parameters that are meant for this page alone. They are removed when it closes. */
const PARAMS = ['siteAssetID', 'siteAssetUUID', 'isCCAsset', 'ccAssetID', 'ccAssetUUID', 'isDownloadingAttachments'];

/** The details of an asset on servers from mobile API 19.0 on. Only what was changed is sent. */
@Component({
  selector: 'page-asset-details-v2',
  templateUrl: '../asset-details/asset-details.html',
  imports: ASSET_DETAILS_PARTS,
  providers: [{ provide: ContractChoice, useClass: SiteContractChoice }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetDetailsPage extends AssetDetails<Asset> implements OnInit, OnDestroy {
  private readonly assetDetails = inject(AssetDetailsResolver);
  private readonly siteAssetsService = inject(SiteAssetsService);

  private data: AssetData = inject(ActivatedRoute).snapshot.data['assetData'];
  protected asset = this.data.asset ?? this.getAssetOfTest();
  protected customFields = this.data.assetType?.customFields ?? [];
  protected override readonly hasAttachments = true;

  private readonly costcenterID = this.navParamsService.get<number | null>('costcenterID', null);
  /** The id of the asset's record on the cost centre, if it has one. */
  private readonly placeID = this.navParamsService.get('isCCAsset', false)
    ? this.navParamsService.get<string>('ccAssetUUID')
    : undefined;

  protected get isReadOnly(): boolean {
    return !this.data.assetType || this.assetService.isReadOnly;
  }

  protected get hasEdits(): boolean {
    return this.form.dirty || this.walkOrder.dirty || this.contractChoice.hasChanged;
  }

  override async ngOnInit(): Promise<void> {
    await super.ngOnInit();
    void this.contractChoice.load();
    await this.refresh();
  }

  ngOnDestroy(): void {
    for (const name of PARAMS) delete this.navParamsService.navParams[name];
  }

  protected override async saveChanges(): Promise<void> {
    if (this.hasEdits) await super.saveChanges();
    else this.setEditForm(false);
  }

  protected async save(customFields: ServerRecord[], walkOrder: number | null): Promise<boolean> {
    const { asset, contractChoice, form, placeID, projectInfo } = this;
    const { id: contractId, name: contractName } = contractChoice.contract;
    const details = { fields: getLocationAssetCustomFields(customFields), walkOrder, contractId, contractName };
    const changed = details.fields.filter(({ fieldID }) => form.controls[fieldID].dirty);
    const update = new AssetDetailsUpdate({
      id: asset!.id,
      assetID: asset!.tarVEXId,
      placeID,
      companyID: projectInfo.companyId,
      projectId: projectInfo.tarVEXId,
      isQuote: projectInfo.isQuote,
      costcenterID: this.costcenterID,
      ...(changed.length && { customFileds: changed }),
      ...(this.walkOrder.dirty && { walkOrder }),
      ...(contractChoice.hasChanged && { contractID: contractId, contractName }),
    });
    if (!(await this.siteAssetsService.change(update, details))) return false;
    Object.assign(asset!, details, { draft: 1 });
    this.navParamsService.navParams['asset'] = new Asset(structuredClone(asset));
    return true;
  }

  /** Updates the page with the server's data. It can be used meanwhile, and what was changed on it stays. */
  private async refresh(): Promise<void> {
    this.data = await this.assetDetails.refresh(this.data);
    this.asset = this.data.asset ?? this.asset;
    this.customFields = this.data.assetType?.customFields ?? [];
    if (!this.asset) return;
    if (!this.contractChoice.hasChanged) this.contractChoice.start(this.asset);
    this.updateForm();
    if (this.data.assetType) return;
    const text = this.translate.instant(
      'Asset type not found in mobile, please connect to internet to get asset type details. ',
    );
    void this.toastService.presentToast(text);
  }

  /** The asset as the test page knows it, for a device that has no record of it. */
  private getAssetOfTest(): Asset | undefined {
    const { asset, siteAssetID, siteAssetUUID } = this.navParamsService.navParams;
    const place = asset as CostCenterAsset | null | undefined;
    if (!place || place.assetID !== siteAssetID || place.assetLocalID !== siteAssetUUID) return undefined;
    return new Asset({ ...structuredClone(place), tarVEXId: place.assetID, id: place.assetLocalID ?? '' });
  }
}
