import { FormControl, FormRecord, ValidatorFn } from '@angular/forms';
import { formatDate, readDate } from '../../base/basics/dates';
import { translatable } from '../../base/basics/translatable';
import { copyOf } from '../../base/store/copy-of';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { TEST_FAILED, TEST_PASSED, TEST_UNTESTED } from '../projects/test-result';
import { AssetHistory } from './asset-history';
import { StoredReading, mapFailurePoints } from './asset-rules';
import { AssetType, FIELD_DATE, FIELD_TYPE_NUMERIC } from './asset-type';

/** What an asset can be tested for. 0 is no service level. */
export interface ServiceLevelChoice {
  serviceLevelID: number;
  serviceLevelName: string;
  failurePoints?: ServerRecord[];
  /** The asset has it, but its type doesn't: it can stay, and not be chosen. */
  isNotAssetType?: boolean;
}

/** What was found at a test. */
export interface Findings {
  testResult: number | null;
  failurePoints: ServerRecord[];
  notes: string | null;
}

/** What is stored of an asset's latest test. */
export interface StoredTest extends Findings {
  serviceLevelID: number | null;
  readings: StoredReading[];
  /** The test that the technician had before him, where the end of the app has interrupted the next one. */
  shown?: Findings;
}

/** Makes the validators of a reading, and tells whether a number may be negative and is stored as one: 007.50 as 7.5. */
interface ReadingRules {
  areNumbersSigned: boolean;
  validatorsOf: (reading: ServerRecord) => ValidatorFn[];
}

/** The results of tests in the past. */
const RESULTS = new Map([
  [translatable('Pass'), TEST_PASSED],
  [translatable('Fail'), TEST_FAILED],
  [translatable('No Test'), TEST_UNTESTED],
]);

export const isTested = (testResult?: number | null): boolean =>
  testResult === TEST_PASSED || testResult === TEST_FAILED;

/**
 * What is kept of a test that isn't saved yet, by the ids of the asset on its cost centre, the first of them in use. The
 * server may come to know a new one meanwhile, and after a login its records have other local ids.
 */
export const unsavedTestsOf = ({ tarVEXId, id }: ServerRecord, ...place: unknown[]): string[] =>
  [tarVEXId, id].flatMap(key => (key ? ['asset-test', ...place, key].join(' ') : []));

/** The test of one asset while it is being recorded. It begins with what is stored of this asset and nothing else. */
export class AssetTest {
  /** The test that the page showed when this one began. */
  shown!: Findings;
  testResult = TEST_UNTESTED;
  notes = '';
  currentServiceLevelID = 0;
  selectedServiceLevel?: ServiceLevelChoice;
  failurePoints: ServerRecord[] = [];
  currentTestReadings: ServerRecord[] = [];
  /** What was read, by the reading's `fieldID` and as it is stored. */
  testReadingFormGroup = new FormRecord<FormControl<string | null>>({});

  constructor(
    private readonly type: AssetType,
    readonly serviceLevels: ServiceLevelChoice[],
    private readonly stored: StoredTest,
    readonly rules: ReadingRules,
  ) {
    this.fill(stored);
  }

  /** As it stands on the page, for `fill`. */
  get entered(): StoredTest {
    const { shown, testResult, currentServiceLevelID: serviceLevelID, failurePoints, notes } = this;
    return { shown, testResult, serviceLevelID, readings: this.getReadings(), failurePoints, notes };
  }

  fill({ testResult, serviceLevelID, readings, failurePoints, notes, shown }: StoredTest): void {
    this.shown = shown ?? { testResult, failurePoints, notes };
    this.notes = notes ?? '';
    this.useServiceLevel(serviceLevelID ?? 0, new Map(readings.map(({ id, value }) => [id, value])));
    mapFailurePoints(this.failurePoints, failurePoints);
    this.chooseResult(testResult, true);
  }

  /** Readings that are taken at both levels stay. */
  useServiceLevel(id: number, values = this.values): void {
    // Servers send some ids as texts.
    this.currentServiceLevelID = Number(id);
    this.selectedServiceLevel = this.serviceLevels.find(
      ({ serviceLevelID }) => Number(serviceLevelID) === this.currentServiceLevelID,
    );
    this.failurePoints = sortedBy(copyOf(this.selectedServiceLevel?.failurePoints ?? []), ['orderNum']);
    this.clearFailurePoints();
    this.currentTestReadings = this.type.testReadings.filter(
      ({ serviceLevels }) => !serviceLevels?.length || serviceLevels.includes(this.currentServiceLevelID),
    );
    this.testReadingFormGroup = new FormRecord(
      Object.fromEntries(
        this.currentTestReadings.map(reading => [
          reading['fieldID'],
          new FormControl(values.get(reading['fieldID']) ?? '', this.rules.validatorsOf(reading)),
        ]),
      ),
    );
  }

  /** Only a failed test has failure points, and a failure that is chosen anew begins without any. */
  chooseResult(testResult?: number | null, keepFailurePoints = false): void {
    this.testResult = isTested(testResult) ? testResult! : TEST_UNTESTED;
    if (!keepFailurePoints || this.testResult !== TEST_FAILED) this.clearFailurePoints();
  }

  clearRecommendations({ ticked, recommend }: ServerRecord): void {
    if (!ticked) for (const recommendation of recommend ?? []) recommendation.ticked = false;
  }

  /** Takes over a test of another day. */
  useHistory({ testResult, testReadings, failurePoints, notes }: AssetHistory): void {
    this.chooseResult(RESULTS.get(testResult));
    mapFailurePoints(this.failurePoints, failurePoints, true);
    for (const { fieldID, type } of this.currentTestReadings) {
      const { value = '' } = testReadings.find(past => String(past['fieldID']) === String(fieldID)) ?? {};
      const isDate = type === FIELD_DATE && value && readDate(value).isValid();
      this.testReadingFormGroup.controls[fieldID].setValue(isDate ? formatDate(value) : value);
    }
    this.notes = notes;
  }

  isTestReadingsEntered(): boolean {
    return [...this.values.values()].some(value => value !== null && value !== '');
  }

  clearTestReadings(): void {
    for (const control of Object.values(this.testReadingFormGroup.controls)) control.setValue('');
  }

  /** Of an asset that stays untested only the notes are kept. */
  isWorthSaving(): boolean {
    const { testResult, notes } = this.stored;
    return isTested(testResult) || isTested(this.testResult) || this.notes !== (notes ?? '');
  }

  /** As they are to be stored, with those of other service levels. */
  getReadings(): StoredReading[] {
    const readings = this.currentTestReadings.map(({ fieldID: id, fieldName: name, type }) => {
      const value = this.values.get(id)!;
      const isNumber = this.rules.areNumbersSigned && type === FIELD_TYPE_NUMERIC;
      return { id, name, value: isNumber && value ? toPlainNumber(value) : value };
    });
    const entered = new Map(readings.map(reading => [reading.id, reading]));
    const known = this.stored.readings.map(reading => {
      const { value = reading.value } = entered.get(reading.id) ?? {};
      entered.delete(reading.id);
      return { ...reading, value };
    });
    return [...known, ...entered.values()];
  }

  private get values(): Map<number, string | null> {
    const { controls } = this.testReadingFormGroup;
    return new Map(this.currentTestReadings.map(({ fieldID }) => [fieldID, controls[fieldID].value]));
  }

  private clearFailurePoints(): void {
    for (const point of this.failurePoints) {
      point['ticked'] = false;
      this.clearRecommendations(point);
    }
  }
}

/** By its digits, of which a floating-point number would lose some. */
function toPlainNumber(text: string): string {
  const match = /^(-?)0*(\d*?)(?:\.(\d*?)0*)?$/.exec(String(text).trim());
  if (!match) return text;
  const [, sign, whole, fraction] = match;
  const number = (whole || '0') + (fraction ? `.${fraction}` : '');
  return number === '0' ? number : sign + number;
}
