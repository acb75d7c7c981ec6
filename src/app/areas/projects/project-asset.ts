import { ServerRecord } from '../../base/store/server-record';
import { testResultOf } from './test-result';

/** An asset to be tested on a cost centre, with its latest test there. */
export interface ProjectAsset {
  costcenterId: number;
  /** The server's id of the asset. As long as the server doesn't know the asset, this is 0 and `id` identifies it. */
  tarVEXId: number;
  id?: string;
  serviceLevelID: number;
  assetTypeID: number;
  testReading: ServerRecord[];
  failurePoints: ServerRecord[];
  notes: string;
  /** `TEST_PASSED` or another result of `test-result.ts`. */
  testResult: number | null;
  /** Whether the test was changed here and isn't sent yet. */
  hasEdit: boolean;
  testedEmployeeID: number;
  projectLastDate: string;
  departmentAssetID: number;
}

export const readAsset = (asset: ServerRecord, costcenterId: number): ProjectAsset => ({
  costcenterId,
  tarVEXId: asset.Id,
  serviceLevelID: asset.ServiceLevelID,
  assetTypeID: asset.AssetTypeID,
  testReading: asset.TestReadings,
  failurePoints: asset.FailurePoints,
  notes: asset.Notes,
  testResult: testResultOf(asset.TestResult),
  hasEdit: false,
  testedEmployeeID: asset.TestedEmployeeID,
  projectLastDate: asset.LastTestDate,
  departmentAssetID: asset.DepartmentAssetID,
});

/** The server ids of assets, and the local ids of those that the server doesn't know yet. */
export interface AssetIds {
  assetTarvexIds: number[];
  assetIds: string[];
}

export const assetIdsOf = (assets: { tarVEXId: number | null; id?: string }[]): AssetIds => ({
  assetTarvexIds: assets.flatMap(({ tarVEXId }) => tarVEXId || []),
  assetIds: assets.flatMap(({ tarVEXId, id = [] }) => (tarVEXId ? [] : id)),
});
