import { Injectable, inject } from '@angular/core';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { Column, QueryOptions, Value } from '../../base/store/table-types';
import { AssetIds, assetIdsOf } from '../projects/project-asset';
import { TEST_FAILED, TEST_PASSED, TEST_UNTESTED } from '../projects/test-result';
import { AssetTableService, inFields } from './asset-table.service';
import { AssetTypeDBService } from './asset-type-db.service';
import { CostCenterAsset } from './cost-center-asset';

type Filters = Record<string, Value>;

/** The filters and the order of a list of assets, as its page holds them. */
export interface AssetList {
  convertToAssetFilter(): Filters;
  convertToAssetSortBy(): string[];
}

/** The assets on the cost centres of jobs and quotes, with their tests there. */
@Injectable({ providedIn: 'root' })
export class CostCenterAssetsDBService extends AssetTableService<CostCenterAsset> {
  protected readonly assetTypeDBService = inject(AssetTypeDBService);

  readonly DB_KEY = 'CostCenterAssets';
  override readonly SKIP_COL_UPDATE = ['id', 'assetLocalID'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'assetLocalID', type: 'text', isIndex: false },
    { colName: 'assetID', type: 'int', isIndex: true },
    { colName: 'costcenterID', type: 'int', isIndex: true },
    { colName: 'projectID', type: 'int', isIndex: false },
    { colName: 'isQuote', type: 'int', isIndex: false },
    { colName: 'testResult', type: 'int', isIndex: false },
    { colName: 'assetTypeID', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'walkOrder', type: 'int', isIndex: false },
    { colName: 'fields', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'projectLastDate', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): CostCenterAsset {
    return new CostCenterAsset(record);
  }

  async getCountAssetsTestResult(costCenterIds: number[], projectID: number, isQuote: boolean | number) {
    const count = (testResult: number) => this.getAssetCountByTestResult(costCenterIds, testResult, projectID, isQuote);
    return {
      untestedCount: await count(TEST_UNTESTED),
      passedCount: await count(TEST_PASSED),
      failedCount: await count(TEST_FAILED),
    };
  }

  getAssetCountByTestResult(
    costcenterID: number[],
    testResult: number,
    projectID: number,
    isQuote: boolean | number,
  ): Promise<number> {
    return this.getCount({ filters: { projectID, isQuote, testResult }, findIn: { costcenterID } });
  }

  /** A page of a list. With the filter `RowNum`, only the asset at that place of the whole list. */
  async getCostcenterAssets(options: QueryOptions<CostCenterAsset>): Promise<CostCenterAsset[]> {
    return (await this.getNumbered(options)).map(record => this.createObject(record));
  }

  /** An asset's place in a list, from 1. Null if the list lacks the asset. */
  async getCostcenterAssetRowNumber({ tarVEXId, id }: CostCenterAsset, list: AssetList): Promise<number | null> {
    const rows = await this.numberRows({ filters: list.convertToAssetFilter(), sortBy: list.convertToAssetSortBy() });
    const found = rows.find(row => (tarVEXId ? row['tarVEXId'] === tarVEXId : row['id'] === id));
    return found ? Number(found['RowNum']) : null;
  }

  /** The local ids of all assets in a list, in its order. */
  async getOrder(list: AssetList): Promise<string[]> {
    const rows = await this.numberRows({ filters: list.convertToAssetFilter(), sortBy: list.convertToAssetSortBy() });
    return sortedBy(rows, ['RowNum']).map(({ id }) => String(id));
  }

  /** A page of the assets that a search finds. Their places in the whole list are unknown. */
  async costcenterAssetSearch(
    text: string,
    filters: Filters,
    sortBy: string[] = [],
    offSet = 0,
    limit?: number,
  ): Promise<CostCenterAsset[]> {
    const whereClauseCond = [inFields(text, 'assetID')];
    const found = await this.getCostcenterAssets({ filters, whereClauseCond, sortBy, offSet, limit });
    for (const asset of found) asset.RowNum = null;
    return found;
  }

  costcenterAssetSearchCount(text: string, filters: Filters): Promise<number> {
    return this.getCount({ filters, whereClauseCond: [inFields(text, 'assetID')] });
  }

  /** The records of a site's assets on a cost centre. */
  getOfAssets(assets: ServerRecord[], filters: Filters): Promise<ServerRecord[]> {
    const ids = new Set(assets.flatMap(({ tarVEXId, id }) => (tarVEXId ? [tarVEXId, id] : id)));
    const list = JSON.stringify([...ids]);
    return this.getRecordsBySqlQuery({
      filters,
      whereClauseCond: [
        {
          where: `assetID IN (SELECT value FROM json_each(?)) OR assetLocalID IN (SELECT value FROM json_each(?))`,
          value: [list, list],
          test: ({ assetID, assetLocalID }) => ids.has(assetID) || ids.has(assetLocalID),
        },
      ],
    });
  }

  /** Which of the site's assets a cost centre has. */
  async getAssetIds(filters: Filters): Promise<AssetIds> {
    const rows = await this.dbService.select({ filters }, ['assetID', 'assetLocalID']);
    return assetIdsOf(
      rows.map(({ assetID, assetLocalID }) => ({ tarVEXId: Number(assetID) || null, id: String(assetLocalID) })),
    );
  }

  async updateAssetTestResults(assets: CostCenterAsset[]): Promise<void> {
    const tests = new Map(assets.map(asset => [asset.id, asset]));
    await this.changeStored({ findIn: { id: [...tests.keys()] } }, stored => {
      const { testResult, testReadings, failurePoints, notes, serviceLevelID } = tests.get(stored.id)!;
      // -1 stands for nobody: the new test isn't that of the last tester.
      const test = { testResult, testReadings, failurePoints, notes, serviceLevelID, testedEmployeeID: -1 };
      Object.assign(stored, test, { draft: 1 });
    });
  }

  /**
   * Replaces the assets of a cost centre by those that the server had when it was asked. The cost centre 0 stands for
   * the whole project.
   */
  updateLocalAssets(
    records: ServerRecord[],
    projectID: number,
    isQuote: boolean | number,
    costcenterID: number,
    askedAt?: number,
  ): Promise<void> {
    const assets = records.map(record => fromServer(CostCenterAsset, record));
    const filters = { projectID, isQuote, ...(costcenterID && { costcenterID }) };
    return this.replacePart(assets, { filters }, askedAt);
  }
}
