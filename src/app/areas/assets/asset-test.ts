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

/** A service level for which an asset can be tested. The id 0 stands for none. */
export interface ServiceLevelChoice {
  serviceLevelID: number;
  serviceLevelName: string;
  failurePoints?: ServerRecord[];
  /** Whether the asset has this service level, but its type doesn't. It may stay, but can't be chosen. */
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
  /** The test that the page showed when this one began. Only a test that isn't saved yet has it. */
  shown?: Findings;
}

/**
 * How readings are checked and stored. With `areNumbersSigned` a number may be negative, and 007.50 is stored as 7.5.
 */
interface ReadingRules {
  areNumbersSigned: boolean;
  validatorsOf: (reading: ServerRecord) => ValidatorFn[];
}

/** The results as the history of an asset names them. */
const RESULTS = new Map([
  [translatable('Pass'), TEST_PASSED],
  [translatable('Fail'), TEST_FAILED],
  [translatable('No Test'), TEST_UNTESTED],
]);

export const isTested = (testResult?: number | null): boolean =>
  testResult === TEST_PASSED || testResult === TEST_FAILED;

/**
 * The keys by which an unsaved test may have been kept, the one for saving first. A new asset gets its server id later,
 * and a login gives an asset another local id.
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
  /** The values that were read, in the form in which they are stored, by the `fieldID` of the reading. */
  testReadingFormGroup = new FormRecord<FormControl<string | null>>({});

  constructor(
    private readonly type: AssetType,
    readonly serviceLevels: ServiceLevelChoice[],
    private readonly stored: StoredTest,
    readonly rules: ReadingRules,
  ) {
    this.fill(stored);
  }

  /** The test as it stands on the page. `fill` puts it back there. */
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

  /** Chooses a service level. Readings that the former level has as well keep their values. */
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

  /** Fills in the results of a past test. */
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

  /** Whether there is anything to save. If the asset was untested and stays so, only a changed note counts. */
  isWorthSaving(): boolean {
    const { testResult, notes } = this.stored;
    return isTested(testResult) || isTested(this.testResult) || this.notes !== (notes ?? '');
  }

  /** The readings in the form in which they are stored, including those of other service levels. */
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

/** Drops needless zeros. Works on the text, because a floating-point number would lose some of its digits. */
function toPlainNumber(text: string): string {
  const match = /^(-?)0*(\d*?)(?:\.(\d*?)0*)?$/.exec(String(text).trim());
  if (!match) return text;
  const [, sign, whole, fraction] = match;
  const number = (whole || '0') + (fraction ? `.${fraction}` : '');
  return number === '0' ? number : sign + number;
}
