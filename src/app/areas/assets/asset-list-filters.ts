import { local, model } from '../../base/store/model';
import { Condition, Value } from '../../base/store/table-types';
import { AssetIds } from '../projects/project-asset';

export interface NamedValue<T = Value> {
  name: string;
  value: T;
}

/** Which assets a list shows, and in which order. */
export class AssetListFilters extends model({
  /** Which assets belong to the list. */
  filterKey: local<NamedValue[]>([]),
  /** The filters that the technician has chosen. */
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

/** The list of a site's assets. */
export class AssetSiteFilters extends AssetListFilters {
  readonly FilterType: string = 'AssetSiteFilters';
  readonly defaultSortBy = ['walkOrder'];

  /** The filters by column. Of several for one column the last counts, and -1 stands for all. */
  convertToAssetFilter(): Record<string, Value> {
    const chosen = this.filters.filter(({ value }) => value !== -1);
    return Object.fromEntries([...this.filterKey, ...chosen].map(({ name, value }) => [name, value]));
  }

  /**
   * The order as SQL. An asset that was never tested counts as tested in the far future: it comes last, or first if the
   * newest come first.
   */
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

/** The list of the assets that are to be tested on a cost centre. */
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
  // An asset that is new to the server has no `tarVEXId`, and in SQL `NULL NOT IN (…)` isn't true.
  where: `IFNULL(tarVEXId, 0) NOT IN (SELECT value FROM json_each(?)) AND id NOT IN (SELECT value FROM json_each(?))`,
  value: [JSON.stringify(assetTarvexIds), JSON.stringify(assetIds)],
  test: ({ tarVEXId, id }) => !assetTarvexIds.includes(tarVEXId) && !assetIds.includes(id),
});
