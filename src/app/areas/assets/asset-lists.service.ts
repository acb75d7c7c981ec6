import { Injectable, inject } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { QueryOptions, Value } from '../../base/store/table-types';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { TEST_PASSED, TEST_UNTESTED } from '../projects/test-result';
import { ASSETS_A_PAGE, Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetSiteFilters, NOT_REMOVED, notAmong } from './asset-list-filters';
import { Scanned, getMandatoryFieldsCount, preferLabelled } from './asset-rules';
import { unsavedTestsOf } from './asset-test';
import { AssetTypeDBService } from './asset-type-db.service';
import { AssetService } from './asset.service';
import { CostCenterAsset } from './cost-center-asset';
import { buildCostCenterAssetFilter } from './cost-center-asset-filter';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';

/** The cost centre of a job or quote. */
interface AssetPlace {
  projectID: number;
  isQuote: number;
  costcenterID: number;
}

export interface AssetQuery {
  list: AssetSiteFilters;
  /** The text to search for. An empty text lists all assets. */
  search: string;
  /** The number of the page, from 1. If there are fewer pages by now, the last one is shown. */
  page: number;
  /** Whether the list of a site leaves out the assets that are already on the cost centre. */
  isHidingAssigned?: boolean;
  /** Whether `search` is a scanned code. It belongs to one asset, which is found whatever type is chosen. */
  isBarcode?: boolean;
}

interface AssetPage {
  assets: ServerRecord[];
  /** How many assets there are on all pages. */
  count: number;
  page: number;
  pages: number;
}

/** An asset that can't pass yet, and how many readings are missing. */
export type RequiredAsset = CostCenterAsset & { mandatoryTestFieldCount: number };

/**
 * What the list of a cost centre's assets shows: those to be tested there, and those that stand at its site. For
 * servers before mobile API 19.0 see `ListedAssetsService`.
 */
@Injectable({ providedIn: 'root' })
export class AssetListsService {
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetService = inject(AssetService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly unsavedInput = inject(UnsavedInputService);

  /** A page of the cost centre's assets. A search goes through all of them, whatever filters are chosen. */
  async getAssets({ isQuote, costcenterID }: AssetPlace, { list, search, page }: AssetQuery): Promise<AssetPage> {
    const table = this.costCenterAssetsDBService;
    const sortBy = list.convertToAssetSortBy();
    const filters = search ? buildCostCenterAssetFilter(!!isQuote, costcenterID) : list.convertToAssetFilter();
    const found = paged(
      page,
      search ? table.costcenterAssetSearchCount(search, filters) : table.getCount({ filters }),
      (offSet, limit) =>
        search
          ? table.costcenterAssetSearch(search, filters, sortBy, offSet, limit)
          : table.getCostcenterAssets({ filters, sortBy, offSet, limit }),
    );
    return this.markInterrupted(await found);
  }

  /** A page of the site's assets. Those that are on the cost centre come with their test there. */
  async getSiteAssets(
    { projectID, isQuote, costcenterID }: AssetPlace,
    { list, search, page, isHidingAssigned, isBarcode }: AssetQuery,
  ): Promise<AssetPage> {
    const table = this.assetDBService;
    const { assetTypeID, ...filters } = list.convertToAssetFilter();
    const options: QueryOptions<Asset> = {
      filters: isBarcode || assetTypeID === undefined ? filters : { ...filters, assetTypeID },
      sortBy: list.convertToAssetSortBy(),
      whereClauseCond: [
        NOT_REMOVED,
        ...(isHidingAssigned
          ? [notAmong(await table.getAssetIdsAndAssetLocalIdsFromCostCenterAssets(projectID, isQuote, costcenterID))]
          : []),
      ],
    };
    const found = paged(
      page,
      search ? table.searchAssetCount(search, options) : table.getSiteCostcenterAssetCount(options),
      (offSet, limit) =>
        search
          ? table.searchAsset(search, costcenterID, projectID, isQuote, options, offSet, limit)
          : table.getSiteCostcenterAssets(projectID, isQuote, costcenterID, { ...options, offSet, limit }),
    );
    return this.markInterrupted(await found);
  }

  /**
   * The assets on the cost centre whose label is the scanned code. If there are none, those whose label contains it.
   */
  async scan(
    { isQuote, costcenterID }: Omit<AssetPlace, 'projectID'>,
    code: string,
  ): Promise<Scanned<CostCenterAsset>> {
    const filters = buildCostCenterAssetFilter(!!isQuote, costcenterID);
    const found = await this.costCenterAssetsDBService.costcenterAssetSearch(code, filters, ['walkOrder']);
    const labelsOf = ({ assetID, fields }: CostCenterAsset) => [assetID, ...fields.map(({ value }) => value)];
    return preferLabelled(found, labelsOf, code);
  }

  /** The untested assets of a list, on all its pages. */
  getUntested(filters: Record<string, Value>): Promise<CostCenterAsset[]> {
    return this.costCenterAssetsDBService.get({
      filters: { ...filters, testResult: TEST_UNTESTED },
      sortBy: ['walkOrder'],
    });
  }

  /**
   * Passes the untested assets of the list, and gives those that lack a reading or their type. Undefined if the others
   * could not be saved, after telling the technician.
   */
  async passUntested(listed: CostCenterAsset[], companyId: number): Promise<RequiredAsset[] | undefined> {
    const untested = await this.costCenterAssetsDBService.get({
      filters: { testResult: TEST_UNTESTED },
      findIn: { id: listed.map(({ id }) => id) },
      sortBy: ['walkOrder'],
    });
    const types = new Map((await this.assetTypeDBService.get()).map(type => [type.tarVEXId, type]));
    const begun = await this.unsavedInput.getIds();
    const missing = (asset: CostCenterAsset) => {
      const { assetTypeID, serviceLevelID, testReadings } = asset;
      const type = types.get(assetTypeID);
      // An asset with an unsaved test doesn't pass, because it may have failed.
      return type && !unsavedTestsOf(asset).some(id => begun.includes(id))
        ? getMandatoryFieldsCount(type.testReadings, serviceLevelID, testReadings)
        : 1;
    };
    const assets = untested.map(asset => Object.assign(asset, { mandatoryTestFieldCount: missing(asset) }));
    const passed = assets.filter(({ mandatoryTestFieldCount }) => !mandatoryTestFieldCount);
    for (const asset of passed) asset.testResult = TEST_PASSED;
    if (passed.length && !(await this.assetService.submitAssetTestResult(companyId, passed, { isUnseen: true })))
      return undefined;
    return assets.filter(asset => !passed.includes(asset));
  }

  /**
   * Marks the assets that the technician was testing when the app ended. They show as untested, unless somebody else
   * has tested them since.
   */
  private async markInterrupted(page: AssetPage): Promise<AssetPage> {
    const begun = await this.unsavedInput.getIds();
    for (const asset of page.assets) {
      const isBegun = unsavedTestsOf(asset).some(id => begun.includes(id));
      if (isBegun && !(await this.assetService.isTestedByUser(asset['testedEmployeeID'])))
        asset['isInterrupted'] = true;
    }
    return page;
  }
}

async function paged(
  wanted: number,
  counted: Promise<number>,
  read: (offSet: number, limit: number) => Promise<ServerRecord[]>,
): Promise<AssetPage> {
  const count = await counted;
  const pages = Math.max(1, Math.ceil(count / ASSETS_A_PAGE));
  const page = Math.min(wanted, pages);
  return { assets: await read((page - 1) * ASSETS_A_PAGE, ASSETS_A_PAGE), count, page, pages };
}
