import { EntityType } from '../../base/basics/entity-type';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenterAssetResults } from './cost-center-asset-results';

/** The record in a message about the assets of a cost centre. The queue finds it by the id of the cost centre. */
export const assetResultsOf = (type: EntityType) =>
  class extends entityOf(type, CostCenterAssetResults) {
    override take(configuration: MessageConfiguration): void {
      super.take(configuration);
      this.id = String(this.entityObj['assetCostCenterId']);
    }

    override getProject(): ProjectOfMessage {
      const { projectId, isQuote } = this.entityObj;
      return { projectId, messageType: isQuote ? 'Quote' : 'Job' };
    }
  };

export const isSameAsset = (one: ServerRecord, other: ServerRecord): boolean =>
  (!!one['tarVEXId'] && one['tarVEXId'] === other['tarVEXId']) || (!!one['id'] && one['id'] === other['id']);

export const assetsOf = ({ entity }: ApiMessage): ServerRecord[] => entity?.entityObj['assets'] ?? [];

/** Whether two messages have an asset in common, in the same project. */
export const shareAsset = (message: ApiMessage, other: ApiMessage): boolean =>
  other.projectId === message.projectId &&
  other.messageType === message.messageType &&
  assetsOf(other).some(asset => assetsOf(message).some(own => isSameAsset(own, asset)));

/**
 * Whether a message passes assets that nobody has looked at. Such a message replaces no other, and none replaces it.
 */
export const isUnseen = (message: ApiMessage): boolean => assetsOf(message).some(asset => asset['isUnseen']);

/** Whether a message has newer results of all the assets that an earlier one is about. */
export const hasAllAssets = (message: ApiMessage, earlier: ApiMessage): boolean =>
  !isUnseen(message) &&
  !isUnseen(earlier) &&
  // If somebody else has tested an asset meanwhile, the earlier message still holds a note that the newer one lacks.
  assetsOf(earlier).every(asset => !asset['isOvertaken'] && assetsOf(message).some(own => isSameAsset(own, asset)));
