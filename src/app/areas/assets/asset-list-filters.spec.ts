import { AssetCostCenterFilters, NamedValue } from './asset-list-filters';

const KEYS = [
  { name: 'projectID', value: 7 },
  { name: 'isQuote', value: 0 },
  { name: 'costcenterID', value: 71 },
];

it.each<[string, NamedValue<'ASC' | 'DESC'>[], string[]]>([
  ['nothing chosen', [], ['walkOrder ']],
  ['types', [{ name: 'assetTypeID', value: 'ASC' }], ['assetTypeID ASC', 'walkOrder ']],
  [
    'dates, and within a day the same way',
    [{ name: 'projectLastDate', value: 'DESC' }],
    [" IIF(IFNULL(projectLastDate, '') = '', '9999-12-31', projectLastDate)  DESC", 'walkOrder DESC'],
  ],
])('sorts by %s', (_, order, terms) => {
  const list = new AssetCostCenterFilters(KEYS);
  list.setOrder(order);
  expect(list.convertToAssetSortBy()).toEqual(terms);
  expect(list.convertToAssetOrderBy()).toBe(` Order By ${terms.join(', ')}`);
});

it('filters by the last value that was chosen, and not at all by -1', () => {
  const list = new AssetCostCenterFilters([
    ...KEYS,
    { name: 'testResult', value: -1 },
    { name: 'testResult', value: 1 },
  ]);
  list.setFilters([{ name: 'assetTypeID', value: -1 }]);
  expect(list.convertToAssetFilter()).toEqual({ projectID: 7, isQuote: 0, costcenterID: 71, testResult: 1 });
  list.setFilters([{ name: 'assetTypeID', value: 3 }]);
  expect(list.convertToAssetFilter()).toMatchObject({ assetTypeID: 3 });
  expect(list.getCostcenterID()).toBe(71);
});
