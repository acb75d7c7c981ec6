import { FIELD_DATE } from '../../areas/assets/asset-type';
import { ListedAsset } from '../../areas/assets/listed-assets.service';
import { shownValue } from '../../areas/assets/shown-value';
import { testResultOf } from '../../areas/projects/test-result';
import { ServerRecord } from '../../base/store/server-record';

/** An asset as lists show it. */
export interface AssetRow<Asset = ServerRecord> {
  asset: Asset;
  /** The server id or the local one. */
  id: number | string;
  walkOrder?: number | null;
  typeId?: number | null;
  typeName?: string;
  fields: { name: string; value: string }[];
  /** What the status button says; `elsewhere` is not on the cost centre yet. */
  status: AssetStatus;
  previousTest?: string | null;
  serviceLevelId?: number | null;
  /** Where it is known already. */
  serviceLevelName?: string;
  /** How many readings a test still needs, in a list of such assets. */
  missing?: number;
}

export type AssetStatus = 'untested' | 'passed' | 'failed' | 'elsewhere';

const STATUSES: Record<number, AssetStatus> = { 0: 'failed', 1: 'passed' };

/** Some servers say nothing for an untested asset, others -1. One whose next test was cut short is to be tested, too. */
export const statusOf = ({ testResult, isInterrupted }: ServerRecord): AssetStatus =>
  (!isInterrupted && STATUSES[testResultOf(testResult) ?? -1]) || 'untested';

/** Many a stored value comes without its type: a date is known by its form. */
export const toField = (name: string, value?: unknown): { name: string; value: string } => {
  const stored = String(value ?? '');
  const text = /^\d{4}-\d\d-\d\d$/.test(stored) ? shownValue({ type: FIELD_DATE }, stored) : stored;
  return { name, value: !text || text.includes('Invalid date: ') ? ' - ' : text };
};

/** Neighbours of one type share a card, so that a type may have several. */
export function groupedByType<Asset>(rows: AssetRow<Asset>[]): AssetRow<Asset>[][] {
  const groups: AssetRow<Asset>[][] = [];
  for (const row of rows) {
    const last = groups.at(-1);
    if (last?.[0].typeId === row.typeId) last!.push(row);
    else groups.push([row]);
  }
  return groups;
}

/** Of an asset on a cost centre, or of one at a site, as the tables have them. */
export function toRow<Asset extends object>(asset: Asset): AssetRow<Asset> {
  const record: ServerRecord = asset;
  const isHere = !!record['costcenterID'];
  return {
    asset,
    id: record['id'],
    walkOrder: record['walkOrder'],
    typeId: record['assetTypeID'],
    typeName: record['assetTypeName'],
    fields: record['fields'].map(({ name, value }: ServerRecord) => toField(name, value)),
    status: isHere ? statusOf(record) : 'elsewhere',
    previousTest: record[isHere ? 'projectLastDate' : 'lastTestDate'],
    serviceLevelId: isHere ? record['serviceLevelID'] : null,
  };
}

/** Of an asset in the list of an open card. */
export function listedRow(asset: ListedAsset): AssetRow<ListedAsset> {
  const { costcenterId, walkOrder, assetTypeID: typeId, assetTypeName: typeName } = asset;
  return {
    asset,
    walkOrder,
    typeId,
    typeName,
    id: asset.tarVEXId || asset.id!,
    fields: (asset.assetType?.customFields ?? []).map(({ fieldName, fieldValue }) => toField(fieldName, fieldValue)),
    status: costcenterId ? statusOf(asset) : 'elsewhere',
    previousTest: costcenterId ? asset.projectLastDate : asset.lastTestDate,
    serviceLevelId: asset.serviceLevelID,
    serviceLevelName: asset.serviceLevelName,
  };
}
