import { PostMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { CostCenterAsset } from './cost-center-asset';

class CostCenterAssetEntity extends entityOf('costcenter-asset', CostCenterAsset) {
  override getURL(): string {
    const { isQuote, projectID, costcenterID } = this.entityObj;
    return `/${isQuote ? 'quotes' : 'jobs'}/${projectID}/sections/0/costCenters/${costcenterID}/assets/?module=AT`;
  }
}

/** Puts an asset of the site on a cost centre, where it is to be tested. */
export class CostCenterAssetPostMessage extends PostMessage(CostCenterAssetEntity) {
  override bodyOf({ assetID }: CostCenterAsset): object {
    return { AssetID: assetID };
  }
}
