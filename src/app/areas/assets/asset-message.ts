import { ApiMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { ServerRecord } from '../../base/store/server-record';
import { Asset } from './asset';
import { AssetDetailsUpdate } from './asset-details-update';
import { NewCostCenterAssets } from './new-cost-center-assets';

const query = ({ projectId, isQuote, costcenterID }: ServerRecord) =>
  `?module=AT&projectId=${projectId}&isQuote=${isQuote ? 1 : 0}&departmentId=${costcenterID}`;

class AssetPostEntity extends entityOf('asset', NewCostCenterAssets) {
  override getURL(): string {
    return `/assets/${query(this.entityObj)}`;
  }
}

/** A new asset, for servers from mobile API 19.0 on. */
export class AssetPostMessage extends PostMessage(AssetPostEntity) {
  override bodyOf({ assets: [asset] = [], autoAddServiceLevels }: NewCostCenterAssets): object {
    return {
      LocationID: asset?.locationID,
      AssetTypeID: asset?.assetTypeID,
      WalkOrder: asset?.walkOrder,
      ContractID: asset?.contractId,
      ServiceLevelID: asset?.serviceLevelsID,
      Fields: asset?.fields,
      AutoAddServiceLevels: autoAddServiceLevels,
    };
  }

  override takeIn(change: ApiMessage): boolean {
    if (!change.isPatchMessage() || !this.isSameRecord(change)) return false;
    const { customFileds = [], walkOrder, contractID } = change.entity!.entityObj as AssetDetailsUpdate;
    const [asset] = this.entity.entityObj['assets'] as Asset[];
    const others = asset.fields.filter(({ fieldID }) => !customFileds.some(field => field['fieldID'] === fieldID));
    asset.fields = [...others, ...customFileds] as Asset['fields'];
    asset.walkOrder = walkOrder === undefined ? asset.walkOrder : walkOrder;
    asset.contractId = contractID === undefined ? asset.contractId : contractID;
    this.remake();
    return true;
  }
}

class AssetPatchEntity extends entityOf('asset', AssetDetailsUpdate) {
  override getURL(): string {
    return `/assets/${this.entityObj['assetID'] ?? ''}${query(this.entityObj)}`;
  }
}

/** Changed details of an asset, for servers from mobile API 19.0 on. */
export class AssetPatchMessage extends PatchMessage(AssetPatchEntity) {
  override bodyOf({ customFileds, walkOrder, contractID }: AssetDetailsUpdate): object {
    return { Fields: customFileds, WalkOrder: walkOrder, ContractID: contractID };
  }

  /** Never true, because each of these messages says only what has changed. */
  override replaces(_waiting: ApiMessage): boolean {
    return false;
  }
}
