import { formatDate, readDate } from '../../base/basics/dates';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { TEST_FAILED, TEST_PASSED } from '../projects/test-result';
import type { Asset } from './asset';
import { AssetType, BARCODE_TEXT, FIELD_DATE } from './asset-type';

/** A value that was read at a test, as it is stored. The asset's type says what kind of value it is. */
export interface StoredReading {
  id: number;
  name: string;
  value: string | null;
}

/** A custom field of an asset with its value, as it is stored. */
interface StoredField {
  fieldID: number;
  name: string;
  value: string;
  /** The value as people type it into a search. */
  searchValue: string;
}

/** The readings of a new test, still empty. */
export const mapTestReadings = ({ testReadings }: Pick<AssetType, 'testReadings'>): StoredReading[] =>
  testReadings.map(({ fieldID, fieldName }) => ({ id: fieldID, name: fieldName, value: '' }));

/** The custom fields of an asset with their values, in the form in which they are stored. */
export function getLocationAssetCustomFields(customFields?: ServerRecord[] | null): StoredField[] {
  return (customFields ?? []).map(({ fieldID, fieldName, fieldValue, type }) => {
    const value = fieldValue ?? '';
    const isDate = type === FIELD_DATE && value && readDate(value).isValid();
    const searchValue = String(isDate ? formatDate(value, 'DD/MM/YYYY') : value).toLowerCase();
    return { fieldID, name: fieldName, value, searchValue };
  });
}

/** How many assets have failed, passed and are untested. An asset whose new test was interrupted counts as untested. */
export function getAssetCountByTestResult(assets: { testResult: number | null; isInterrupted?: boolean }[]) {
  const tested = assets.filter(({ isInterrupted }) => !isInterrupted);
  const failed = tested.filter(({ testResult }) => testResult === TEST_FAILED).length;
  const passed = tested.filter(({ testResult }) => testResult === TEST_PASSED).length;
  return { failed, passed, untested: assets.length - failed - passed };
}

/** A reading that belongs to certain service levels is mandatory only there. */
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

/**
 * Ticks the failure points and recommendations that are stored as ticked. With `areListedTicked`, for the history of
 * tests, all that are stored count as ticked.
 */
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
  /**
   * Whether the assets have exactly this label. Otherwise their labels only contain the code, and the technician
   * chooses.
   */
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

/** Finds the assets with a barcode that contains the text. */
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

/** Adds the assets that the list doesn't have yet. */
export function mergeLocationAssets<T extends { tarVEXId: number | null }>(list: T[], more: T[]): void {
  const known = new Set(list.flatMap(({ tarVEXId }) => tarVEXId || []));
  list.push(...more.filter(({ tarVEXId }) => !known.has(tarVEXId!)));
}

/** The walk order of a new asset: after all others. The list may be in another order if one of them was just moved. */
export const walkOrderofLastAsset = (assets: { walkOrder: number | null }[]): number =>
  Math.max(0, ...assets.map(({ walkOrder }) => walkOrder ?? 0)) + 1;

/** Sorts the given list by `walkOrder`, in which the technician walks from one asset to the next. */
export function sortAssets(assets?: { walkOrder: number | null }[]): void {
  assets?.splice(0, assets.length, ...sortedBy(assets, ['walkOrder']));
}
