import { TEST_FAILED, TEST_NOTEST } from '../projects/test-result';
import { buildCostCenterAssetFilter } from './cost-center-asset-filter';

it.each([
  [-1, undefined, {}],
  [0, TEST_NOTEST, {}],
  [4, TEST_FAILED, { assetTypeID: 4, testResult: 0 }],
])('assets of type %s with the result %s', (type, result, chosen) =>
  expect(buildCostCenterAssetFilter(true, 12, type, result)).toEqual({ isQuote: true, costcenterID: 12, ...chosen }),
);
