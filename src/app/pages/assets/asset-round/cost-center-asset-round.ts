import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AssetListsService } from '../../../areas/assets/asset-lists.service';
import { Scanned } from '../../../areas/assets/asset-rules';
import { AssetTest, ServiceLevelChoice, unsavedTestsOf } from '../../../areas/assets/asset-test';
import { AssetType } from '../../../areas/assets/asset-type';
import { AssetTypeAPIService } from '../../../areas/assets/asset-type-api.service';
import { AssetTypeDBService } from '../../../areas/assets/asset-type-db.service';
import { AssetService } from '../../../areas/assets/asset.service';
import { CostCenterAsset } from '../../../areas/assets/cost-center-asset';
import { AssetList, CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { ServiceLevelsService } from '../../../areas/assets/service-levels.service';
import { LogService } from '../../../base/basics/log.service';
import { NetworkService } from '../../../base/device/network.service';
import { AssetOnTest, AssetRound, shownFields } from './asset-round';

/** The assets of servers from 19.0 on, in the order of the list from which the test was opened. */
@Injectable()
export class CostCenterAssetRound extends AssetRound<CostCenterAsset> {
  private readonly assetListsService = inject(AssetListsService);
  private readonly assetService = inject(AssetService);
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly serviceLevelsService = inject(ServiceLevelsService);

  readonly generation = '-v2';
  readonly companyParam = 'companyID';

  private place = { costcenterID: 0, isQuote: 0 };
  /** The local ids in the order that the list showed: a test may take an asset out of that list, or move it. */
  private order: Promise<string[]> = Promise.resolve([]);
  private position = -1;

  getServerId({ assetID }: CostCenterAsset): number | null {
    return assetID;
  }

  getUnsavedIds(asset: CostCenterAsset): string[] {
    return unsavedTestsOf(asset);
  }

  start(): CostCenterAsset {
    const asset = this.navParamsService.get<CostCenterAsset>('asset');
    // Removes the parameter `asset`, because the page with the details uses the same name to hand back a changed asset.
    this.navParamsService.reset('asset');
    this.companyId = this.navParamsService.get('companyID', 0);
    const { projectID, costcenterID, isQuote } = asset;
    this.place = { costcenterID: costcenterID!, isQuote };
    const byWalkOrder: AssetList = {
      convertToAssetFilter: () => ({ projectID, costcenterID, isQuote }),
      convertToAssetSortBy: () => ['walkOrder'],
    };
    const list = this.navParamsService.get<AssetList | null>('assetCCFilters', null) ?? byWalkOrder;
    this.order = this.costCenterAssetsDBService.getOrder(list);
    this.position = -1;
    return asset;
  }

  async open(asset: CostCenterAsset): Promise<AssetOnTest<CostCenterAsset>> {
    const position = (await this.order).indexOf(asset.id);
    if (position >= 0) this.position = position;

    const type = await this.findType(asset.assetTypeID!);
    // Fills in the name of the type, which only assets from a list have.
    asset.assetTypeName ??= type?.name;
    const { id, tarVEXId, fields, serviceLevelID, testResult, testReadings: readings, failurePoints, notes } = asset;
    const shown = {
      asset,
      typeName: asset.assetTypeName ?? '',
      fields: shownFields(fields),
      attachments: { id, tarVEXId },
    } as AssetOnTest<CostCenterAsset>;
    if (!type) return shown;
    const serviceLevels = this.withNone([...type.serviceLevels, ...(await this.findOtherLevels(asset, type))]);
    const stored = { serviceLevelID, testResult, readings, failurePoints, notes };
    const validatorsOf = (reading: object) => this.assetService.getFormValidatorsForCustomField(reading, true);
    return { ...shown, test: new AssetTest(type, serviceLevels, stored, { areNumbersSigned: true, validatorsOf }) };
  }

  /** An asset that the office has removed meanwhile is passed over. */
  async next(): Promise<CostCenterAsset | undefined> {
    for (const id of (await this.order).slice(this.position + 1)) {
      const asset = await this.costCenterAssetsDBService.getById(id);
      if (asset) return asset;
    }
    return undefined;
  }

  find(code: string): Promise<Scanned<CostCenterAsset>> {
    return this.assetListsService.scan(this.place, code);
  }

  paramsOfSearch(barcodeSearch: string): object {
    return { barcodeSearch };
  }

  paramsOfDetails(asset: CostCenterAsset): object {
    const { assetID: siteAssetID, assetLocalID: siteAssetUUID, tarVEXId: ccAssetID, id: ccAssetUUID } = asset;
    return {
      asset,
      siteAssetID,
      siteAssetUUID,
      isCCAsset: true,
      ccAssetID,
      ccAssetUUID,
      assetTypeID: asset.assetTypeID,
    };
  }

  updateDetails(shown: AssetOnTest<CostCenterAsset>): void {
    const changed = this.navParamsService.get<Pick<CostCenterAsset, 'fields' | 'walkOrder'> | null>('asset', null);
    if (!changed) return;
    const { fields, walkOrder } = changed;
    Object.assign(shown.asset, { fields, walkOrder });
    shown.fields = shownFields(fields);
    this.navParamsService.reset('asset');
  }

  async save(asset: CostCenterAsset, test: AssetTest): Promise<boolean> {
    const changes = {
      testReadings: test.getReadings(),
      notes: test.notes,
      serviceLevelID: test.currentServiceLevelID,
      testResult: test.testResult,
      failurePoints: test.failurePoints,
    };
    const { assetID, tarVEXId, costcenterID } = asset;
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    this.logService.log(
      `asset.service, saveChanges. Asset ID: ${assetID}, tarVEXId: ${tarVEXId}, costcenter ID: ${costcenterID}, ` +
        `test result: ${test.testResult}, is online: ${isOnline}`,
    );
    const tested = new CostCenterAsset({ ...asset, ...changes });
    if (!(await this.assetService.submitAssetTestResult(this.companyId, [tested], { shown: test.shown }))) return false;
    // The page beneath holds the same object, so it shows the result.
    Object.assign(asset, changes);
    return true;
  }

  /** Finds the type, which says what has to be read at an asset. Downloads it if the device doesn't have it. */
  private async findType(assetTypeID: number): Promise<AssetType | undefined> {
    const known = await this.assetTypeDBService.getAssetType(assetTypeID, this.companyId);
    if (known || !(await firstValueFrom(this.networkService.isOnline$))) return known;
    const downloaded = await this.assetTypeAPIService.downloadAssetType(assetTypeID, this.companyId);
    return downloaded.tarVEXId ? downloaded : undefined;
  }

  private async findOtherLevels(
    { serviceLevelIDs }: CostCenterAsset,
    { serviceLevels }: AssetType,
  ): Promise<ServiceLevelChoice[]> {
    const others = serviceLevelIDs.filter(id => !serviceLevels.some(({ serviceLevelID }) => serviceLevelID === id));
    const found = await Promise.all(others.map(id => this.serviceLevelsService.getBytarVEXId(id)));
    return found.flatMap(level =>
      level ? { serviceLevelID: level.tarVEXId!, serviceLevelName: level.name ?? '', isNotAssetType: true } : [],
    );
  }
}
