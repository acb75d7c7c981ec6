import { Injectable, inject } from '@angular/core';
import { isSameAsset } from '../../../areas/assets/asset-results';
import { Scanned, StoredReading, barcodeSearch, sortAssets } from '../../../areas/assets/asset-rules';
import { AssetTest, isTested } from '../../../areas/assets/asset-test';
import { AssetService, EditedAsset } from '../../../areas/assets/asset.service';
import { ListedAsset, ListedAssetsService, unsavedTestsIn } from '../../../areas/assets/listed-assets.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { TEST_NOTEST } from '../../../areas/projects/test-result';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { AssetOnTest, AssetRound, shownFields } from './asset-round';

/** The assets in the record of a job or quote, as servers before 19.0 have them, in the order of the walk. */
@Injectable()
export class ProjectAssetRound extends AssetRound<ListedAsset> {
  private readonly assetService = inject(AssetService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly listedAssetsService = inject(ListedAssetsService);

  readonly generation = '';
  readonly companyParam = 'companyId';

  private project!: ProjectTS;
  private assets: ListedAsset[] = [];
  /** The assets as the walk began. If the office takes one off the job meanwhile, the others keep their place here. */
  private order: ListedAsset[] = [];
  /** All assets, also those of other cost centres and of the site. */
  private allAssets: ListedAsset[] = [];
  private position = -1;

  getServerId({ tarVEXId }: ListedAsset): number | null {
    return tarVEXId;
  }

  getUnsavedIds(asset: ListedAsset): string[] {
    return unsavedTestsIn(this.project, asset);
  }

  start(): ListedAsset {
    this.project = this.navParamsService.get('projectInfo');
    this.companyId = this.project.companyId ?? 0;
    this.allAssets = this.navParamsService.get('allAssets', []);
    this.assets = this.navParamsService.get('assets', []);
    sortAssets(this.assets);
    this.order = [...this.assets];
    return this.navParamsService.get('asset');
  }

  async open(asset: ListedAsset): Promise<AssetOnTest<ListedAsset>> {
    // A scan may find an asset of another cost centre, which has no place on this walk. After that asset, the walk
    // starts again from the beginning.
    this.position = this.order.findIndex(
      other => other.costcenterId === asset.costcenterId && isSameAsset(other, asset),
    );
    const { assetType, assetTypeName: typeName = '', serviceLevelID, testResult, notes } = asset;
    const shown = { asset, typeName, fields: fieldsOf(asset), attachments: { tarVEXId: asset.departmentAssetID } };
    if (!assetType?.tarVEXId) return shown;
    const readings = (asset.testReading ?? []) as StoredReading[];
    const stored = { serviceLevelID, testResult, notes, readings, failurePoints: asset.failurePoints ?? [] };
    const validatorsOf = (reading: object) => this.assetService.getFormValidatorsForCustomField(reading);
    const rules = { areNumbersSigned: false, validatorsOf };
    return { ...shown, test: new AssetTest(assetType, this.withNone(assetType.serviceLevels), stored, rules) };
  }

  async next(): Promise<ListedAsset | undefined> {
    return this.order.slice(this.position + 1).find(asset => this.assets.includes(asset));
  }

  async find(code: string): Promise<Scanned<ListedAsset>> {
    return barcodeSearch(this.allAssets, code);
  }

  paramsOfSearch(searchTerm: string, filteredAssets: ListedAsset[]): object {
    return { searchTerm, filteredAssets };
  }

  paramsOfDetails(asset: ListedAsset): object {
    return { projectInfo: this.project, asset };
  }

  /** Shows the fields again. The page with the details has changed them in the same object. */
  updateDetails(shown: AssetOnTest<ListedAsset>): void {
    shown.fields = fieldsOf(shown.asset);
  }

  override canTest({ costcenterId }: ListedAsset): boolean {
    return !!costcenterId;
  }

  async save(asset: ListedAsset, test: AssetTest): Promise<boolean> {
    const changes = {
      testReading: test.getReadings(),
      notes: test.notes,
      serviceLevelID: test.currentServiceLevelID,
      testResult: isTested(test.testResult) ? test.testResult : TEST_NOTEST,
      failurePoints: test.failurePoints,
      // Removes the employee who tested the asset before, because this result isn't his.
      testedEmployeeID: -1,
    };
    const { tarVEXId, assetTypeID, customFields, contractId, departmentAssetID, projectLastDate } = asset;
    const costcenterId = asset.costcenterId!;
    const tested: EditedAsset = {
      ...changes,
      tarVEXId,
      costcenterId,
      assetTypeID,
      hasEdit: true,
      date: this.dateTimeService.today(),
      addToDep: asset.addToDep ?? false,
      customFields,
      displayOrder: asset.walkOrder,
      contractId,
      departmentAssetID,
      projectLastDate,
      ...(!tarVEXId && { id: asset.id, autoAddServiceLevels: asset.autoAddServiceLevels }),
    };
    const { shown } = test;
    if (!(await this.listedAssetsService.save(tested, this.project, costcenterId, { shown }))) return false;
    Object.assign(asset, changes, { serviceLevelName: test.selectedServiceLevel?.serviceLevelName ?? '' });
    return true;
  }
}

const fieldsOf = ({ assetType }: ListedAsset) =>
  shownFields((assetType?.customFields ?? []).map(({ fieldName: name, fieldValue: value }) => ({ name, value })));
