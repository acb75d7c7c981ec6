import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { ServerRecord } from '../../base/store/server-record';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { ProjectTS } from '../projects/project-ts';
import { TEST_PASSED, testResultOf } from '../projects/test-result';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { isSameAsset } from './asset-results';
import { getMandatoryFieldsCount, sortAssets } from './asset-rules';
import { isTested, unsavedTestsOf } from './asset-test';
import { AssetType } from './asset-type';
import { AssetTypeAPIService } from './asset-type-api.service';
import { AssetService, EditedAsset } from './asset.service';
import { ServiceLevelsService } from './service-levels.service';
import { shownValue } from './shown-value';
import { TestOrigin } from './test-check';

/**
 * An asset of the list: its entry in the project, with what the table of the site's assets knows of it. An asset that
 * only stands at the site has no cost centre.
 */
export interface ListedAsset extends Omit<EditedAsset, 'costcenterId'> {
  costcenterId?: number;
  walkOrder: number | null;
  fields?: ServerRecord[];
  removed?: number | null;
  lastTestDate?: string | null;
  serviceLevelsIDs?: number[];
  assetTypeName?: string;
  serviceLevelName?: string;
  /**
   * Whether the app ended while the technician was testing the asset. The asset then counts as untested, whatever its
   * last result was.
   */
  isInterrupted?: boolean;
  /** How many readings are missing before the asset can pass. */
  mandatoryTestFieldCount?: number;
}

/** The assets of an open card. They outlive the page that lists them. */
export interface ListedAssets {
  assets?: ListedAsset[] | null;
  /** Whether the list includes the site's assets that are on no cost centre of the project. */
  isIncludeLocationAssets?: boolean;
}

/**
 * The assets of an open card, for servers before mobile API 19.0. For later ones see `AssetListsService`. The job or
 * quote says what is to be tested, the table of the site's assets describes it.
 */
@Injectable({ providedIn: 'root' })
export class ListedAssetsService {
  private readonly assetDbService = inject(AssetDBService);
  private readonly assetService = inject(AssetService);
  private readonly assetTypesAPIService = inject(AssetTypeAPIService);
  private readonly logService = inject(LogService);
  private readonly serviceLevelsService = inject(ServiceLevelsService);
  private readonly unsavedInput = inject(UnsavedInputService);

  /** Loads all assets of the project, in the order in which the technician walks. */
  async loadLocationAssets(listed: ListedAssets, project: ProjectTS, types: AssetType[]): Promise<void> {
    if (listed.assets) return;
    const entries = project.getProjectAssets();
    const records = await this.assetDbService.getProjectLocationAssets(project, entries);
    const known = new Map(records.flatMap(record => [record.id, record.tarVEXId || record.id].map(id => [id, record])));
    const begun = await this.unsavedInput.getIds();
    const assets: ListedAsset[] = entries.map(entry => {
      const record = known.get(entry.tarVEXId || entry.id!);
      // An asset that was new may have its server id by now.
      entry.tarVEXId ||= record?.tarVEXId ?? 0;
      return { walkOrder: null, ...entry, ...(record as object), testResult: testResultOf(entry.testResult) };
    });
    // An interrupted test changes nothing if somebody else has tested the asset since: his result shows.
    for (const asset of assets) {
      const isBegun = unsavedTestsIn(project, asset).some(id => begun.includes(id));
      if (isBegun && !(await this.assetService.isTestedByUser(asset.testedEmployeeID ?? null)))
        asset.isInterrupted = true;
    }
    this.logService.log(
      `assets-list.page loadLocationAssets() no of job assets: ${assets.length}, no of site assets ${records.length}`,
    );
    await this.complete(assets, project, types);
    Object.assign(listed, { assets, isIncludeLocationAssets: false });
  }

  /** Adds the other assets of the site to the list. */
  async loadAllLocationAssets(listed: ListedAssets, project: ProjectTS, types: AssetType[]): Promise<void> {
    if (listed.isIncludeLocationAssets) return;
    const assets = listed.assets ?? [];
    const others = await this.assetDbService.getLocationAssets(
      Number(project.siteId),
      this.assetDbService.getAssetIDs(assets),
    );
    const all = [...assets, ...(others as object[] as ListedAsset[])];
    await this.complete(all, project, types);
    // A second call at the same time may have added the site's assets already. The page shows those objects, so they
    // must stay.
    if (listed.isIncludeLocationAssets) return;
    Object.assign(listed, { assets: all, isIncludeLocationAssets: true });
  }

  /** Puts an asset of the site on the cost centre. Gives false if that can't be saved, after telling the technician. */
  async add(asset: ListedAsset, project: ProjectTS, costCenterId: number): Promise<boolean> {
    const record = asset as unknown as Asset;
    const entry = this.assetService.createNewAssetDepartmentObject(record, costCenterId, asset.assetType!);
    const isAdded = await this.save(entry, project, costCenterId);
    if (isAdded) Object.assign(asset, entry);
    return isAdded;
  }

  /**
   * Replaces the entry of an asset in the project and saves it. Gives false if that fails, after telling the
   * technician.
   */
  save(entry: EditedAsset, project: ProjectTS, costCenterId: number, origin?: TestOrigin): Promise<boolean> {
    return this.change(project, costCenterId, () => {
      this.assetService.saveAssetProjectData(entry, project, costCenterId);
      return this.assetService.submitSingleAsset(project, costCenterId, entry, origin);
    });
  }

  /**
   * Passes the untested assets, and gives those that lack a reading or their type. Undefined if the others can't be
   * saved, after telling the technician.
   */
  async passUntested(
    assets: ListedAsset[],
    project: ProjectTS,
    costCenterId: number,
  ): Promise<ListedAsset[] | undefined> {
    const untested = assets.filter(isUntested);
    const begun = await this.unsavedInput.getIds();
    // An asset with an unsaved test doesn't pass, because it may have failed.
    for (const asset of untested) {
      const isBegun = unsavedTestsIn(project, asset).some(id => begun.includes(id));
      asset.mandatoryTestFieldCount = isBegun ? 1 : countMissing(asset);
    }
    const passed = untested.filter(({ mandatoryTestFieldCount }) => !mandatoryTestFieldCount);
    const isSaved =
      !passed.length ||
      (await this.change(project, costCenterId, () => {
        for (const { tarVEXId, id } of passed) project.passProjectAsset(tarVEXId || id!, costCenterId);
        const entries = project.getCostCenterAssets(costCenterId) as EditedAsset[];
        const isPassed = (entry: EditedAsset) => passed.some(asset => isSameAsset(asset, entry));
        return this.assetService.submitBulkAssets(project, costCenterId, entries.filter(isPassed));
      }));
    if (!isSaved) return undefined;
    for (const asset of passed) Object.assign(asset, { testResult: TEST_PASSED, testedEmployeeID: -1 });
    return untested.filter(asset => !passed.includes(asset));
  }

  /** Changes the assets of a cost centre and saves them. If that fails, the project gets its former entries back. */
  private async change(project: ProjectTS, costCenterId: number, save: () => Promise<boolean>): Promise<boolean> {
    const assets = project.getCostCenterAssets(costCenterId);
    const before = assets.map(asset => ({ ...asset }));
    const isSaved = await save();
    if (!isSaved) assets.splice(0, assets.length, ...before);
    return isSaved;
  }

  /** Gives each asset a copy of its type, with the values of its custom fields and all its service levels. */
  private async complete(assets: ListedAsset[], project: ProjectTS, types: AssetType[]): Promise<void> {
    const levels = new Map((await this.serviceLevelsService.loadData()).map(level => [level.tarVEXId, level.name]));
    const known = new Map(types.map(type => [type.tarVEXId, type]));
    for (const asset of assets) {
      if (asset.assetType && asset.assetTypeName) continue;
      if (!asset.assetType) {
        const id = asset.assetTypeID;
        if (!known.has(id))
          known.set(id, await this.assetTypesAPIService.downloadAssetType(id, project.companyId ?? 0));
        asset.assetType = new AssetType(structuredClone({ ...known.get(id)! }));
      }
      asset.assetTypeName = asset.assetType.name;
      fillIn(asset);
      addServiceLevels(asset, levels);
    }
    sortAssets(assets);
  }
}

export const unsavedTestsIn = (
  { isQuote, tarVEXId: projectId }: Pick<ProjectTS, 'isQuote' | 'tarVEXId'>,
  asset: Pick<ListedAsset, 'costcenterId' | 'tarVEXId' | 'id'>,
): string[] => unsavedTestsOf(asset, isQuote ? 'quote' : 'job', projectId, asset.costcenterId);

export const isUntested = ({ testResult, isInterrupted }: Partial<ListedAsset>): boolean =>
  isInterrupted || !isTested(testResult);

/** How many readings an asset lacks to pass. If its type is missing, that counts as one. */
function countMissing({ assetType, serviceLevelID, testReading }: ListedAsset): number {
  if (!assetType?.tarVEXId) return 1;
  return getMandatoryFieldsCount(assetType.testReadings, serviceLevelID, (testReading ?? []) as never[]);
}

function fillIn({ assetType, customFields, fields = [] }: ListedAsset): void {
  for (const field of assetType!.customFields) {
    const ofField = ({ fieldID }: ServerRecord) => fieldID === field['fieldID'];
    const stored = fields.find(ofField);
    const value = customFields ? customFields.find(ofField)?.['fieldValue'] : stored?.['value'];
    field['fieldValue'] = shownValue(field, value);
    if (stored) stored['searchValue'] = String(field['fieldValue']).toLowerCase();
  }
}

function addServiceLevels(asset: ListedAsset, names: Map<number | null, string | null>): void {
  const { serviceLevels } = asset.assetType!;
  const find = (id: number) => serviceLevels.find(({ serviceLevelID }) => serviceLevelID === id);
  for (const id of [...(asset.serviceLevelsIDs ?? []), asset.serviceLevelID])
    if (id && !find(id) && names.has(id))
      serviceLevels.push({ serviceLevelID: id, serviceLevelName: names.get(id), isNotAssetType: true });
  asset.serviceLevelName = find(asset.serviceLevelID)?.['serviceLevelName'];
}
