import { ServerRecord } from '../../base/store/server-record';
import { testResultOf } from './test-result';

/** An asset to be tested on a cost centre, with its latest test there. */
export interface ProjectAsset {
  costcenterId: number;
  /** 0 until the server knows the asset; `id` names it meanwhile. */
  tarVEXId: number;
  id?: string;
  serviceLevelID: number;
  assetTypeID: number;
  testReading: ServerRecord[];
  failurePoints: ServerRecord[];
  notes: string;
  /** One of `test-result.ts`. */
  testResult: number | null;
  /** Changed and not yet sent. */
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
