import { ApiMessage, PostMessage } from '../../base/queue/api-message';
import { ServerRecord } from '../../base/store/server-record';
import { assetResultsOf, assetsOf, hasAllAssets, isSameAsset, shareAsset } from './asset-results';
import { CostCenterAssetResults } from './cost-center-asset-results';
import { keepOrder, testOf } from './test-check';

class AssetsEntity extends assetResultsOf('assets') {
  override getURL(): string {
    return '/updateAssets/?module=AT';
  }
}

/** The assets that were tested, changed or made on a cost centre, for servers before mobile API 19.0. */
export class AssetsPostMessage extends PostMessage(AssetsEntity) {
  override bodyOf({ projectId, isQuote, assetCostCenterId, assets = [] }: CostCenterAssetResults): object {
    return { ProjectID: projectId, IsQuote: isQuote, JobCardDepID: assetCostCenterId, Assets: assets.map(readAsset) };
  }

  override isSameRecord(other: ApiMessage): boolean {
    return super.isSameRecord(other) && shareAsset(this, other);
  }

  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) && hasAllAssets(this, waiting);
  }

  override follows(earlier: ApiMessage): boolean {
    return keepOrder(this, earlier) && super.follows(earlier);
  }

  /**
   * Takes over the fields that make an asset or put it on the cost centre, because a later test doesn't repeat them.
   */
  override takeOver(replaced: ApiMessage): void {
    for (const asset of assetsOf(this)) {
      const earlier = assetsOf(replaced).find(other => isSameAsset(other, asset));
      if (!earlier) continue;
      for (const field of ['startDate', 'addToDep', 'autoAddServiceLevels'])
        asset[field] = earlier[field] || asset[field];
      asset['customFields'] ??= earlier['customFields'];
      // What the page showed later is the test of the replaced message, which the server doesn't have yet.
      asset['shown'] = earlier['shown'] ?? asset['shown'];
      // This message only changes details. The test that waited is newer than the server's, and goes out with them.
      if (asset['isRepeated'] && !earlier['isRepeated'])
        Object.assign(asset, testOf(earlier), { date: earlier['date'], isRepeated: false });
    }
    this.remake();
  }
}

const readAsset = (asset: ServerRecord) => ({
  AssetID: asset['tarVEXId'] || -1,
  ServiceLevelID: asset['serviceLevelID'],
  StartDate: asset['startDate'],
  AddToDep: !!asset['addToDep'],
  contractID: asset['contractId'],
  TestResults: {
    Result: asset['testResult'] ?? -1,
    Notes: asset['notes'],
    TestReadings: (asset['testReading'] ?? []).map(({ id, value }: ServerRecord) => ({ ID: id, Result: value })),
    FailurePoints: ticked(asset['failurePoints']).map(({ id, recommend }) => ({
      ID: id,
      Recommendations: ticked(recommend).map(({ id }) => ({ ID: id })),
    })),
    Date: asset['date'],
  },
  // The custom fields, and what the server needs with them. Sent only if the asset is new or its details were changed.
  ...(asset['customFields'] && {
    ID: asset['id'],
    AssetTypeID: asset['assetTypeID'],
    DisplayOrder: asset['displayOrder'],
    Fields: asset['customFields'].map(({ fieldID, fieldValue }: ServerRecord) => ({ ID: fieldID, Value: fieldValue })),
    AutoAddServiceLevels: asset['autoAddServiceLevels'] ? 1 : 0,
  }),
});

const ticked = (entries: ServerRecord[] | null = []): ServerRecord[] => (entries ?? []).filter(({ ticked }) => ticked);
