import { Injectable, inject } from '@angular/core';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Column, QueryOptions, Row, Value } from '../../base/store/table-types';
import { AssetIds, assetIdsOf } from '../projects/project-asset';
import { SectionedProject } from '../projects/sectioned-project';
import { Asset } from './asset';
import { AssetTableService, inFields } from './asset-table.service';
import { AssetTypeDBService } from './asset-type-db.service';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';

/** The assets of the sites. */
@Injectable({ providedIn: 'root' })
export class AssetDBService extends AssetTableService<Asset> {
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  protected readonly assetTypeDBService = inject(AssetTypeDBService);

  readonly DB_KEY = 'Assets';
  override readonly SKIP_COL_UPDATE = ['id'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'locationID', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'assetTypeID', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'walkOrder', type: 'int', isIndex: false },
    { colName: 'lastTestDate', type: 'text', isIndex: false },
    { colName: 'fields', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Asset {
    return new Asset(record);
  }

  /** An asset without a server id is stored as a draft, whoever stores it. */
  protected override toRows(assets: ServerRecord[]): Row[] {
    return super.toRows(assets.map(asset => (asset['tarVEXId'] ? asset : { ...asset, draft: 1 })));
  }

  /** The assets that are to be tested on a project, as this table describes them. */
  async getProjectLocationAssets(
    project: SectionedProject,
    assets: Parameters<typeof assetIdsOf>[0] = project.getProjectAssets(),
  ): Promise<Asset[]> {
    const { assetTarvexIds, assetIds } = this.getAssetIDs(assets);
    return [...(await this.find('tarVEXId', assetTarvexIds)), ...(await this.find('id', assetIds))];
  }

  /** The assets of a site but for those with the given ids. */
  async getLocationAssets(locationID: number, { assetTarvexIds, assetIds }: AssetIds): Promise<Asset[]> {
    const assets = await this.find('locationID', [locationID]);
    return assets.filter(({ tarVEXId, id }) => !assetTarvexIds.includes(tarVEXId!) && !assetIds.includes(id));
  }

  getAssetIDs(assets: Parameters<typeof assetIdsOf>[0]): AssetIds {
    return assetIdsOf(assets);
  }

  getAssetIdsNotExists(tarVEXIds: number[]): Promise<number[]> {
    return this.getIdsNotExists(tarVEXIds);
  }

  async getNextWalkOrder(locationID: number): Promise<number> {
    const walkOrders = await this.getValues('walkOrder', { filters: { locationID } });
    return Math.max(0, ...walkOrders.map(Number)) + 1;
  }

  /** Replaces a site's assets by those that the server had there when it was asked. */
  updateLocalAssets(records: ServerRecord[], locationID: number, askedAt?: number): Promise<void> {
    const assets = records.map(record => fromServer(Asset, record));
    return this.replacePart(assets, { filters: { locationID } }, askedAt);
  }

  /** A page of a site's assets. Those that are on the cost centre come with their test there. */
  async getSiteCostcenterAssets(
    projectID: number,
    isQuote: boolean | number,
    costcenterID: number,
    options: QueryOptions<Asset>,
  ): Promise<ServerRecord[]> {
    const assets = await this.getNumbered(options);
    const placed = await this.costCenterAssetsDBService.getOfAssets(assets, { projectID, isQuote, costcenterID });
    return assets.map(asset => {
      const here = placed.find(
        ({ assetID, assetLocalID }) => (assetID && assetID === asset['tarVEXId']) || assetLocalID === asset['id'],
      );
      return here ? { ...asset, ...here, lastTestDate: here['projectLastDate'] ?? '', RowNum: asset['RowNum'] } : asset;
    });
  }

  getSiteCostcenterAssetCount({ filters, whereClauseCond }: QueryOptions<Asset>): Promise<number> {
    return this.getCount({ filters, whereClauseCond });
  }

  /** A page of the site's assets that a search finds, each as `getSiteCostcenterAssets` gives it. */
  searchAsset(
    text: string,
    costcenterID: number,
    projectID: number,
    isQuote: boolean | number,
    options: QueryOptions<Asset>,
    offSet = 0,
    limit?: number,
  ): Promise<ServerRecord[]> {
    const page = { ...withText(text, options), offSet, limit };
    return this.getSiteCostcenterAssets(projectID, isQuote, costcenterID, page);
  }

  searchAssetCount(text: string, options: QueryOptions<Asset>): Promise<number> {
    return this.getSiteCostcenterAssetCount(withText(text, options));
  }

  getAssetIdsAndAssetLocalIdsFromCostCenterAssets(
    projectID: number,
    isQuote: boolean | number,
    costcenterID: number,
  ): Promise<AssetIds> {
    return this.costCenterAssetsDBService.getAssetIds({ projectID, isQuote, costcenterID });
  }

  /** The assets that have one of the values in a column. None if the table can't be read. */
  private async find(column: string, values: Value[]): Promise<Asset[]> {
    try {
      return await this.get({ findIn: { [column]: values } });
    } catch (error) {
      this.logService.err(`Assets can't be read: ${values.length} by ${column}`, error);
      return [];
    }
  }
}

const withText = (text: string, options: QueryOptions<Asset>): QueryOptions<Asset> => ({
  ...options,
  whereClauseCond: [...(options.whereClauseCond ?? []), inFields(text, 'tarVEXId')],
});
