import { formatDate, readDate } from '../../base/basics/dates';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { TEST_FAILED, TEST_PASSED } from '../projects/test-result';
import type { Asset } from './asset';
import { AssetType, BARCODE_TEXT, FIELD_DATE } from './asset-type';

/** What is read at a test, as it is stored. Its name and kind stand in the asset's type. */
export interface StoredReading {
  id: number;
  name: string;
  value: string | null;
}

/** What describes an asset, as it is stored with it. */
interface StoredField {
  fieldID: number;
  name: string;
  value: string;
  /** As people type it into a search. */
  searchValue: string;
}

/** The readings that a test of this type begins with. */
export const mapTestReadings = ({ testReadings }: Pick<AssetType, 'testReadings'>): StoredReading[] =>
  testReadings.map(({ fieldID, fieldName }) => ({ id: fieldID, name: fieldName, value: '' }));

/** The fields of an asset's type, filled in, as they are stored. */
export function getLocationAssetCustomFields(customFields?: ServerRecord[] | null): StoredField[] {
  return (customFields ?? []).map(({ fieldID, fieldName, fieldValue, type }) => {
    const value = fieldValue ?? '';
    const isDate = type === FIELD_DATE && value && readDate(value).isValid();
    const searchValue = String(isDate ? formatDate(value, 'DD/MM/YYYY') : value).toLowerCase();
    return { fieldID, name: fieldName, value, searchValue };
  });
}

/** What has neither passed nor failed is untested, and so is what the technician was testing anew. */
export function getAssetCountByTestResult(assets: { testResult: number | null; isInterrupted?: boolean }[]) {
  const tested = assets.filter(({ isInterrupted }) => !isInterrupted);
  const failed = tested.filter(({ testResult }) => testResult === TEST_FAILED).length;
  const passed = tested.filter(({ testResult }) => testResult === TEST_PASSED).length;
  return { failed, passed, untested: assets.length - failed - passed };
}

/** A reading may be asked for at some service levels only, and then not at a test without one. */
export function isTestFieldMandatory(reading: ServerRecord, serviceLevelId?: number | null): boolean {
  const levels: number[] = reading['serviceLevels'] ?? [];
  return !!reading['mandatory'] && (!levels.length || levels.includes(Number(serviceLevelId)));
}

export function isTestFieldEmpty(fieldId: number, values: StoredReading[]): boolean {
  const { value } = values.find(({ id }) => id === fieldId) ?? {};
  return value === undefined || value === null || value === '';
}

/** How many readings are missing before the asset may pass. */
export const getMandatoryFieldsCount = (
  readings: ServerRecord[],
  serviceLevelId: number | null,
  values: StoredReading[],
): number =>
  readings.filter(
    reading => isTestFieldMandatory(reading, serviceLevelId) && isTestFieldEmpty(reading['fieldID'], values),
  ).length;

/** Puts the values of stored readings onto those of the type. */
export function mapTestReading(readings: ServerRecord[], values: StoredReading[]): void {
  for (const { id, value } of values) {
    const reading = readings.find(({ fieldID }) => fieldID === id);
    if (reading) reading['value'] = value;
  }
}

/** Ticks the failure points and recommendations that are stored as ticked. In the history all that are listed are. */
export function mapFailurePoints(points: ServerRecord[], saved: ServerRecord[], areListedTicked = false): void {
  for (const point of points) {
    const stored = saved.find(({ id }) => String(id) === String(point['id']));
    if (areListedTicked) point['ticked'] = !!stored;
    else if (stored) point['ticked'] = stored['ticked'];
    if (stored?.['recommend']) mapFailurePoints(point['recommend'] ?? [], stored['recommend'], areListedTicked);
  }
}

/** The assets that a scanned code may mean. */
export interface Scanned<T> {
  assets: T[];
  /** They have exactly this label. Others only contain the code, and none of them is tested by itself. */
  isExact: boolean;
}

export function preferLabelled<T>(found: T[], labelsOf: (asset: T) => unknown[], code: string): Scanned<T> {
  const toText = (label: unknown) =>
    String(label ?? '')
      .trim()
      .toLowerCase();
  const labelled = found.filter(asset => labelsOf(asset).some(label => toText(label) === toText(code)));
  return labelled.length ? { assets: labelled, isExact: true } : { assets: found, isExact: false };
}

/** By barcodes that contain the text. */
export function barcodeSearch<T extends Partial<Pick<Asset, 'removed' | 'assetType'>>>(
  assets: T[],
  text: string,
): Scanned<T> {
  const wanted = text.toLowerCase();
  const labelsOf = ({ assetType }: T) =>
    (assetType?.customFields ?? []).flatMap(({ type, fieldValue }) => (type === BARCODE_TEXT && fieldValue) || []);
  const found = assets.filter(
    asset => asset.removed !== 1 && labelsOf(asset).some(label => String(label).toLowerCase().includes(wanted)),
  );
  return preferLabelled(found, labelsOf, text);
}

/** Adds what the list doesn't have yet. */
export function mergeLocationAssets<T extends { tarVEXId: number | null }>(list: T[], more: T[]): void {
  const known = new Set(list.flatMap(({ tarVEXId }) => tarVEXId || []));
  list.push(...more.filter(({ tarVEXId }) => !known.has(tarVEXId!)));
}

export const walkOrderofLastAsset = (assets: { walkOrder: number | null }[]): number =>
  (assets.findLast(({ walkOrder }) => walkOrder)?.walkOrder ?? 0) + 1;

/** In the order in which the technician walks from one to the next. The list itself is put in order. */
export function sortAssets(assets?: { walkOrder: number | null }[]): void {
  assets?.splice(0, assets.length, ...sortedBy(assets, ['walkOrder']));
}
