import { local, model } from '../../base/store/model';
import { Condition, Value } from '../../base/store/table-types';
import { AssetIds } from '../projects/project-asset';

export interface NamedValue<T = Value> {
  name: string;
  value: T;
}

/** What a list of assets shows, and in which order: always what belongs to it, of that what the technician chose. */
export class AssetListFilters extends model({
  /** Which assets belong to the list. */
  filterKey: local<NamedValue[]>([]),
  filters: local<NamedValue[]>([]),
  order: local<NamedValue<'ASC' | 'DESC'>[]>([]),
  companyID: local<number>(),
  locationID: local<number>(),
  projectID: local<number>(),
  costcenterID: local<number>(),
  isQuote: local<number>(),
}) {
  constructor(filterKey: NamedValue[] = []) {
    super({
      ...Object.fromEntries(filterKey.map(({ name, value }) => [name, value])),
      filterKey,
      filters: [],
      order: [],
    });
  }
}

/** What stands at a site. */
export class AssetSiteFilters extends AssetListFilters {
  readonly FilterType: string = 'AssetSiteFilters';
  readonly defaultSortBy = ['walkOrder'];

  /** By column. What comes later counts, and -1 stands for all. */
  convertToAssetFilter(): Record<string, Value> {
    const chosen = this.filters.filter(({ value }) => value !== -1);
    return Object.fromEntries([...this.filterKey, ...chosen].map(({ name, value }) => [name, value]));
  }

  /** What was never tested counts as tested in the far future: last, but first where the newest come first. */
  convertToAssetSortBy(): string[] {
    let tieBreak = '';
    const chosen = this.order.map(({ name, value }) => {
      if (!/.date$/i.test(name)) return `${name} ${value}`;
      tieBreak = value;
      return ` IIF(IFNULL(${name}, '') = '', '9999-12-31', ${name})  ${value}`;
    });
    return [...chosen, `${this.defaultSortBy} ${tieBreak}`];
  }

  convertToAssetOrderBy(): string {
    return ` Order By ${this.convertToAssetSortBy().join(', ')}`;
  }
}

/** What is to be tested on the cost centre of a job or quote. */
export class AssetCostCenterFilters extends AssetSiteFilters {
  override readonly FilterType = 'AssetCostCenterFilters';
}

/** The assets that are still at their site. */
export const NOT_REMOVED: Condition = {
  where: `IFNULL(json_extract(record, '$.removed'), 0) != 1`,
  value: [],
  test: ({ removed }) => Number(removed) !== 1,
};

/** The assets of a site that aren't on a cost centre yet. */
export const notAmong = ({ assetTarvexIds, assetIds }: AssetIds): Condition => ({
  // For an asset that the server doesn't know yet, NOT IN would be neither true nor false.
  where: `IFNULL(tarVEXId, 0) NOT IN (SELECT value FROM json_each(?)) AND id NOT IN (SELECT value FROM json_each(?))`,
  value: [JSON.stringify(assetTarvexIds), JSON.stringify(assetIds)],
  test: ({ tarVEXId, id }) => !assetTarvexIds.includes(tarVEXId) && !assetIds.includes(id),
});
