import { ApiMessage, PatchMessage } from '../../base/queue/api-message';
import { ServerRecord } from '../../base/store/server-record';
import { TEST_FAILED } from '../projects/test-result';
import { assetResultsOf, assetsOf, hasAllAssets, isSameAsset, shareAsset } from './asset-results';
import { CostCenterAssetResults } from './cost-center-asset-results';
import { keepOrder } from './test-check';

class AssetsTestEntity extends assetResultsOf('assets-test') {
  override getURL(): string {
    const { isQuote, projectId, assetCostCenterId } = this.entityObj;
    const costCentre = `/${isQuote ? 'quotes' : 'jobs'}/${projectId}/sections/0/costCenters/${assetCostCenterId}`;
    return `${costCentre}/assets/multiple/?module=AT`;
  }
}

/** The results of tests, for servers from mobile API 19.0 on. They name each asset by its place on the cost centre. */
export class AssetsTestPatchMessage extends PatchMessage(AssetsTestEntity) {
  override bodyOf({ assets = [] }: CostCenterAssetResults): object[] {
    return assets.map(asset => ({
      DepartmentAssetId: asset['tarVEXId'],
      ServiceLevelID: asset['serviceLevelID'],
      TestResult: asset['testResult'],
      Notes: asset['notes'],
      TestReadings: asset['testReadings'],
      ...(asset['testResult'] === TEST_FAILED &&
        asset['failurePoints']?.length && {
          FailurePoints: asset['failurePoints'].filter(({ ticked }: ServerRecord) => ticked),
        }),
    }));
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
   * Takes over `shown` from the replaced message. What the page showed later is the test of that message, which the
   * server doesn't have yet.
   */
  override takeOver(replaced: ApiMessage): void {
    for (const asset of assetsOf(this)) {
      const earlier = assetsOf(replaced).find(other => isSameAsset(other, asset));
      asset['shown'] = earlier?.['shown'] ?? asset['shown'];
    }
  }
}
