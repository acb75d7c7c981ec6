import { CostCenterAssetResults } from '../../assets/cost-center-asset-results';
import { ServerRecord } from '../../store/server-record';
import { ApiMessage, PostMessage } from '../api-message';
import { ProjectOfMessage, entityOf } from '../message-entity';

export class AssetsEntity extends entityOf('assets', CostCenterAssetResults) {
  override getProject(): ProjectOfMessage {
    const { projectId, isQuote } = this.entityObj;
    return { projectId, messageType: isQuote ? 'Quote' : 'Job' };
  }

  override getURL(): string {
    return '/updateAssets/?module=AT';
  }
}

/** The assets that were tested, changed or made on a cost centre. */
export class AssetsPostMessage extends PostMessage(AssetsEntity) {
  override bodyOf({ projectId, isQuote, assetCostCenterId, assets = [] }: CostCenterAssetResults): object {
    return { ProjectID: projectId, IsQuote: isQuote, JobCardDepID: assetCostCenterId, Assets: assets.map(readAsset) };
  }

  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) && waiting.projectId === this.projectId && waiting.messageType === this.messageType;
  }

  /** The other assets of the cost centre, and of the same ones how they are to be made. */
  override takeOver(replaced: ApiMessage): void {
    const assets: ServerRecord[] = replaced.entity?.entityObj['assets'] ?? [];
    const own: ServerRecord[] = this.entity.entityObj['assets'] ?? [];
    const isSame = (a: ServerRecord, b: ServerRecord) => (a['tarVEXId'] || a['id']) === (b['tarVEXId'] || b['id']);
    for (const asset of own) {
      const earlier = assets.find(other => isSame(asset, other));
      for (const field of ['startDate', 'addToDep', 'autoAddServiceLevels']) asset[field] ??= earlier?.[field];
    }
    this.entity.entityObj['assets'] = [...assets.filter(asset => !own.some(other => isSame(asset, other))), ...own];
    this.mapBody();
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
  // Of a new asset, or one whose details were changed.
  ...(asset['customFields'] && {
    ID: asset['id'],
    AssetTypeID: asset['assetTypeID'],
    DisplayOrder: asset['displayOrder'],
    Fields: asset['customFields'].map(({ fieldID, fieldValue }: ServerRecord) => ({ ID: fieldID, Value: fieldValue })),
    AutoAddServiceLevels: asset['autoAddServiceLevels'] ? 1 : 0,
  }),
});

const ticked = (entries: ServerRecord[] | null = []): ServerRecord[] => (entries ?? []).filter(({ ticked }) => ticked);
