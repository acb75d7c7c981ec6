import { ApiMessage } from '../../base/queue/api-message';
import { ServerRecord } from '../../base/store/server-record';
import { TEST_FAILED, TEST_PASSED, TEST_UNTESTED } from '../projects/test-result';
import { assetsOf, isSameAsset, isUnseen } from './asset-results';
import { Findings, isTested } from './asset-test';
import { AssetType } from './asset-type';

/** How a test came about. Only the queued message says it, not the stored asset. */
export interface TestOrigin {
  /** The test that the page showed when this one was recorded by hand. */
  shown?: Findings;
  /** Whether the asset was passed together with all untested ones, without a look at it. */
  isUnseen?: boolean;
  /**
   * Whether only details of the asset were changed. The server wants the asset's test with them, so the message repeats
   * it.
   */
  isRepeated?: boolean;
}

const FIELDS = [
  'testResult',
  'testReading',
  'testReadings',
  'failurePoints',
  'notes',
  'serviceLevelID',
  'testedEmployeeID',
  'projectLastDate',
];

/** The fields of an asset that belong to its test, as older and newer servers name them. */
export const testOf = (asset: ServerRecord): ServerRecord =>
  Object.fromEntries(FIELDS.filter(field => field in asset).map(field => [field, asset[field]]));

/** The same asset as if nobody had tested it. */
export function withoutTest(asset: ServerRecord): ServerRecord {
  const blank = (readings?: ServerRecord[]) => readings?.map(reading => ({ ...reading, value: '' }));
  return {
    ...asset,
    testResult: TEST_UNTESTED,
    failurePoints: [],
    notes: '',
    testedEmployeeID: -1,
    ...('testReading' in asset && { testReading: blank(asset['testReading']) }),
    ...('testReadings' in asset && { testReadings: blank(asset['testReadings']) }),
  };
}

/**
 * Whether the server must be asked for its own test before this one goes out. A failure that was recorded by hand goes
 * out in any case.
 */
export const dependsOnServer = ({ isUnseen, isRepeated, testResult, tarVEXId }: ServerRecord): boolean =>
  isUnseen || (!!tarVEXId && (isRepeated || testResult !== TEST_FAILED));

/** Whether an asset that was passed without a look at it is still untested, on the server and in the queue. */
export function mayPass(asset: ServerRecord, onServer: ServerRecord[], waiting: ServerRecord[]): boolean {
  const isSame = (other: ServerRecord) => isSameAsset(other, asset);
  const current = onServer.find(isSame);
  return !!current && !isTested(current['testResult']) && !waiting.some(isSame);
}

/**
 * Whether a message has to wait for an earlier one about the same assets. One that passes assets unseen never does,
 * because it leaves out those with a result. A result doesn't wait for a refused message that only passes assets unseen
 * or adds a note to a replaced test.
 */
export function keepOrder(message: ApiMessage, earlier: ApiMessage): boolean {
  const isGivenUp = earlier.isRefused && !earlier.isPending();
  const givesWay = assetsOf(earlier).every(({ isUnseen, isOvertaken }) => isUnseen || isOvertaken);
  const hasResult = assetsOf(message).every(({ testResult }) => isTested(testResult));
  return !isUnseen(message) && !(isGivenUp && givesWay && hasResult);
}

/** Whether an employee id names a tester. Servers send -1, 0 or nothing if there is none. */
export const isSomebody = (employeeId?: number | null): boolean => !!employeeId && Number(employeeId) !== -1;

/**
 * Whether the server's test is news to the technician: it is a colleague's, or it names nobody and the page hadn't
 * shown it.
 */
function isNews(current: ServerRecord, { shown }: TestOrigin, employeeId?: number): boolean {
  const tester = current['testedEmployeeID'];
  if (isSomebody(tester)) return Number(tester) !== employeeId;
  return !shown || toText(shown) !== toText(current as Findings);
}

const toText = ({ testResult, failurePoints, notes }: Findings) => {
  const ids = (failurePoints ?? []).flatMap(({ id, ticked }) => (ticked ? Number(id) : []));
  return JSON.stringify([testResult, ids.sort(), notes?.trim() ?? '']);
};

/**
 * Whether this test leaves an asset untested that somebody else has tested meanwhile. Such a test only brings a note,
 * or takes a result back.
 */
export function isOutdated(asset: ServerRecord, onServer: ServerRecord[], employeeId?: number): boolean {
  const current = onServer.find(other => isSameAsset(other, asset));
  if (!isTested(current?.['testResult']) || asset['isRepeated'] || isTested(asset['testResult'])) return false;
  return !!asset['isOvertaken'] || isNews(current!, asset, employeeId);
}

/** The note, if it was typed or changed at this test. Otherwise an empty text. */
export function getTypedNote({ notes, shown }: ServerRecord): string {
  const note = notes?.trim() ?? '';
  return shown && note !== (shown.notes?.trim() ?? '') ? note : '';
}

/** The failure on the server that this pass would hide, if somebody else has found it. */
export function findHiddenFailure(
  asset: ServerRecord,
  onServer: ServerRecord[],
  employeeId?: number,
): ServerRecord | undefined {
  const { testResult, isUnseen, isRepeated, isFailureKnown } = asset;
  if (testResult !== TEST_PASSED || isUnseen || isRepeated || isFailureKnown) return undefined;
  const current = onServer.find(other => isSameAsset(other, asset));
  return current?.['testResult'] === TEST_FAILED && isNews(current, asset, employeeId) ? current : undefined;
}

/** What is wrong with a failed asset, in the words of whoever tested it, to be put into a sentence. */
export function describeFailure({ failurePoints, notes }: ServerRecord, type?: AssetType): string {
  const known = type?.serviceLevels.flatMap(({ failurePoints }) => failurePoints ?? []) ?? [];
  const nameOf = ({ id, name }: ServerRecord) => name || known.find(point => Number(point.id) === Number(id))?.name;
  const words = [...(failurePoints ?? []).map(nameOf), notes?.trim().replace(/\.$/, '')].filter(Boolean);
  return words.join(', ') || '–';
}
