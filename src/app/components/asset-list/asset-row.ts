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
  /** What the status button says. An asset with `elsewhere` is not on the cost centre yet. */
  status: AssetStatus;
  previousTest?: string | null;
  serviceLevelId?: number | null;
  /** The name of the service level. If it is missing, the list looks it up by `serviceLevelId`. */
  serviceLevelName?: string;
  /** How many readings the test still lacks. Set only in the list that follows "PASS ALL UNTESTED". */
  missing?: number;
}

export type AssetStatus = 'untested' | 'passed' | 'failed' | 'elsewhere';

const STATUSES: Record<number, AssetStatus> = { 0: 'failed', 1: 'passed' };

/**
 * For an untested asset, some servers send no result and others -1. An asset whose next test was interrupted counts as
 * untested, too.
 */
export const statusOf = ({ testResult, isInterrupted }: ServerRecord): AssetStatus =>
  (!isInterrupted && STATUSES[testResultOf(testResult) ?? -1]) || 'untested';

/** A stored value often comes without its type, so a date is recognised by its form. */
export const toField = (name: string, value?: unknown): { name: string; value: string } => {
  const stored = String(value ?? '');
  const text = /^\d{4}-\d\d-\d\d$/.test(stored) ? shownValue({ type: FIELD_DATE }, stored) : stored;
  return { name, value: !text || text.includes('Invalid date: ') ? ' - ' : text };
};

/** Neighbouring assets of one type form a group. The order stays as it is, so a type may have several groups. */
export function groupedByType<Asset>(rows: AssetRow<Asset>[]): AssetRow<Asset>[][] {
  const groups: AssetRow<Asset>[][] = [];
  for (const row of rows) {
    const last = groups.at(-1);
    if (last?.[0].typeId === row.typeId) last!.push(row);
    else groups.push([row]);
  }
  return groups;
}

/** The row of a stored asset, on a cost centre or only at its site. */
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

/** The row of an asset in the list of an open card. */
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
