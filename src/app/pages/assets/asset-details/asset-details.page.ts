import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { getLocationAssetCustomFields } from '../../../areas/assets/asset-rules';
import { EditedAsset } from '../../../areas/assets/asset.service';
import { ListedAsset, ListedAssetsService } from '../../../areas/assets/listed-assets.service';
import { shownValue } from '../../../areas/assets/shown-value';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { ServerRecord } from '../../../base/store/server-record';
import { ContractChoice } from '../asset-contract/contract-choice';
import { CustomerContractChoice } from '../asset-contract/customer-contract-choice';
import { ASSET_DETAILS_PARTS, AssetDetails } from './asset-details';

/**
 * The details of an asset on servers before mobile API 19.0. They are stored with the job or quote, and the whole asset
 * is sent.
 */
@Component({
  selector: 'page-asset-details',
  templateUrl: './asset-details.html',
  imports: ASSET_DETAILS_PARTS,
  providers: [{ provide: ContractChoice, useClass: CustomerContractChoice }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetDetailsPage extends AssetDetails<ListedAsset> implements OnInit {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly listedAssetsService = inject(ListedAssetsService);

  /** The list's own object, so that the list shows what is changed here. */
  protected readonly asset = this.navParamsService.get<ListedAsset>('asset');
  protected readonly customFields = this.asset.assetType?.customFields ?? [];
  protected readonly isReadOnly = this.assetService.isReadOnly || !this.asset.costcenterId;

  protected get hasEdits(): boolean {
    return this.isEditing;
  }

  override async ngOnInit(): Promise<void> {
    await Promise.all([super.ngOnInit(), this.contractChoice.load()]);
  }

  protected async save(customFields: ServerRecord[], walkOrder: number | null): Promise<boolean> {
    const { asset, projectInfo } = this;
    const costcenterId = asset.costcenterId!;
    const { id: contractId, name: contractName } = this.contractChoice.contract;
    const { serviceLevelID, testReading, failurePoints, notes, testResult } = asset;
    const known = projectInfo
      .getCostCenterAssets(costcenterId)
      .find(({ tarVEXId, id }) => (asset.tarVEXId ? tarVEXId === asset.tarVEXId : id === asset.id));
    const changed = {
      ...known,
      tarVEXId: asset.tarVEXId,
      id: asset.id,
      costcenterId,
      assetTypeID: asset.assetTypeID,
      serviceLevelID,
      testReading,
      failurePoints,
      notes,
      testResult,
      contractId,
      contractName,
      date: this.dateTimeService.today(),
      displayOrder: walkOrder,
      hasEdit: true,
      customFields,
    } as EditedAsset;
    if (!(await this.listedAssetsService.save(changed, projectInfo, costcenterId, { isRepeated: true }))) return false;
    // The custom fields are set, too, because a later test sends the whole asset.
    Object.assign(asset, { walkOrder, contractId, contractName, customFields, hasEdit: true });
    this.updateAssetFields(customFields);
    return true;
  }

  /** Updates the values that the list shows, and by which it finds an asset. */
  private updateAssetFields(customFields: ServerRecord[]): void {
    this.asset.fields = getLocationAssetCustomFields(customFields);
    this.asset.fields.forEach((field, at) => {
      const shown = shownValue(customFields[at], field['value']);
      field['searchValue'] = shown.toLowerCase();
      this.customFields[at]['fieldValue'] = shown;
    });
  }
}
