import { ServerRecord } from '../../base/store/server-record';
import { TEST_FAILED, TEST_PASSED, TEST_UNTESTED } from '../projects/test-result';
import { isSameAsset } from './asset-results';
import { isTested } from './asset-test';

/** How a test came to be, where nobody has just recorded it by hand. Only the queue knows it. */
export interface TestOrigin {
  /** Passed along with all untested ones. */
  isUnseen?: boolean;
  /** Only details of the asset were changed, and the server wants its test with them. */
  isRepeated?: boolean;
}

const FIELDS = [
  ...['testResult', 'testReading', 'testReadings', 'failurePoints', 'notes', 'serviceLevelID'],
  ...['testedEmployeeID', 'projectLastDate'],
];

/** All that belongs to the test of an asset, wherever it comes from. */
export const testOf = (asset: ServerRecord): ServerRecord =>
  Object.fromEntries(FIELDS.filter(field => field in asset).map(field => [field, asset[field]]));

/** The same asset as if nobody had tested it. */
export function withoutTest(asset: ServerRecord): ServerRecord {
  const blank = (readings?: ServerRecord[]) => readings?.map(reading => ({ ...reading, value: '' }));
  return {
    ...asset,
    ...{ testResult: TEST_UNTESTED, failurePoints: [], notes: '', testedEmployeeID: -1 },
    ...('testReading' in asset && { testReading: blank(asset['testReading']) }),
    ...('testReadings' in asset && { testReadings: blank(asset['testReadings']) }),
  };
}

/** Whether it depends on what the server has by now. A failure that was seen goes out in any case. */
export const dependsOnServer = ({ isUnseen, isRepeated, testResult, tarVEXId }: ServerRecord): boolean =>
  isUnseen || (!!tarVEXId && (isRepeated || testResult !== TEST_FAILED));

/** Of what was passed without being looked at, only what is untested on the server and in all that waits. */
export function mayPass(asset: ServerRecord, onServer: ServerRecord[], waiting: ServerRecord[]): boolean {
  const isSame = (other: ServerRecord) => isSameAsset(other, asset);
  const current = onServer.find(isSame);
  return !!current && !isTested(current['testResult']) && !waiting.some(isSame);
}

/** Whether it leaves an asset untested that somebody else has tested meanwhile: a note, or a result that was taken back. */
export function isOutdated(asset: ServerRecord, onServer: ServerRecord[], employeeId?: number): boolean {
  const current = onServer.find(other => isSameAsset(other, asset));
  const isTestedByOther = isTested(current?.['testResult']) && Number(current!['testedEmployeeID']) !== employeeId;
  return isTestedByOther && !asset['isRepeated'] && !isTested(asset['testResult']);
}

/** The failure that somebody else has found and a pass would hide from everybody. */
export function findHiddenFailure(
  asset: ServerRecord,
  onServer: ServerRecord[],
  employeeId?: number,
): ServerRecord | undefined {
  const { testResult, isUnseen, isRepeated, isFailureKnown } = asset;
  if (testResult !== TEST_PASSED || isUnseen || isRepeated || isFailureKnown) return undefined;
  const current = onServer.find(other => isSameAsset(other, asset));
  const isHidden = current?.['testResult'] === TEST_FAILED && Number(current['testedEmployeeID']) !== employeeId;
  return isHidden ? current : undefined;
}

/** What is wrong with a failed asset, in the words of whoever tested it, to be put into a sentence. */
export function describeFailure({ failurePoints, notes }: ServerRecord): string {
  const points: ServerRecord[] = failurePoints ?? [];
  const words = [...points.map(({ name }) => name), notes?.trim().replace(/\.$/, '')].filter(Boolean);
  return words.join(', ') || '–';
}
