import { FormControl } from '@angular/forms';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { AssetHistory } from './asset-history';
import { AssetTest, StoredTest } from './asset-test';
import { AssetType } from './asset-type';

const reading = (fieldID: number, type: number, serviceLevels: number[] = []) => ({
  fieldID,
  fieldName: `Reading ${fieldID}`,
  type,
  serviceLevels,
});
const point = (id: number, orderNum: number) => ({ id, orderNum, recommend: [{ id: 1 }, { id: 2 }] });
const type = fromServer(AssetType, { TestReadings: [reading(1, 5), reading(2, 2, [6]), reading(3, 0, [6, 7])] });
const levels = [
  { serviceLevelID: 0, serviceLevelName: 'None' },
  { serviceLevelID: 6, serviceLevelName: 'Yearly', failurePoints: [point(5, 2), point(4, 1)] },
  { serviceLevelID: 7, serviceLevelName: 'Monthly' },
];
const NOTHING: StoredTest = { testResult: null, serviceLevelID: 6, readings: [], failurePoints: [], notes: '' };
const open = (stored: Partial<StoredTest> = {}, areNumbersSigned = true) =>
  new AssetTest(type, levels, { ...NOTHING, ...stored }, { areNumbersSigned, validatorsOf: () => [] });
const enter = ({ testReadingFormGroup: { controls } }: AssetTest, id: number, value: string) =>
  (controls[id] as FormControl).setValue(value);
const valuesOf = (test: AssetTest) => test.testReadingFormGroup.value;
const ticksOf = ({ failurePoints }: AssetTest) =>
  failurePoints.map(({ id, ticked, recommend }) => [
    id,
    ticked,
    ...recommend.map((one: ServerRecord) => one['ticked']),
  ]);

it('readings that two service levels share stay, and what is stored of others is kept', () => {
  const test = open({ readings: [{ id: 2, name: 'Date', value: '2030-03-04' }] });
  expect(valuesOf(test)).toEqual({ 1: '', 2: '2030-03-04', 3: '' });
  enter(test, 3, 'Yes');
  test.useServiceLevel(7);
  expect(valuesOf(test)).toEqual({ 1: '', 3: 'Yes' });
  test.useServiceLevel(0);
  expect(valuesOf(test)).toEqual({ 1: '' });
  enter(test, 1, '12');
  expect(test.getReadings().map(({ id, value }) => [id, value])).toEqual([
    [2, '2030-03-04'],
    [1, '12'],
  ]);
});

it.each([
  ['007.50', '7.5'],
  ['5.', '5'],
  ['.5', '0.5'],
  ['100', '100'],
  ['-0', '0'],
  ['-3.10', '-3.1'],
  ['12345678901234567890', '12345678901234567890'],
  ['', ''],
])('the number %s is stored as %s, or with the first generation of pages as it was typed', (typed, stored) => {
  const read = (areNumbersSigned: boolean) => {
    const test = open({}, areNumbersSigned);
    enter(test, 1, typed);
    return test.getReadings()[0].value;
  };
  expect([read(true), read(false)]).toEqual([stored, typed]);
});

it('only a failed test has failure points, and they are never those of another asset', () => {
  const failurePoints = [{ id: '4', ticked: true, recommend: [{ id: 2, ticked: true }] }];
  const test = open({ testResult: 0, failurePoints });
  const stored = [
    [4, true, false, true],
    [5, false, false, false],
  ];
  const none = [4, 5].map(id => [id, false, false, false]);
  expect(ticksOf(test)).toEqual(stored);
  expect(ticksOf(open({ testResult: 0 }))).toEqual(none);
  test.chooseResult(0);
  expect(ticksOf(test)).toEqual(none);
  expect(ticksOf(open({ testResult: 1, failurePoints }))).toEqual(none);
});

it('the results of a past test replace those that were entered', () => {
  const test = open({ testResult: 0, failurePoints: [{ id: 5, ticked: true }] });
  enter(test, 1, '12');
  const past = { TestResult: 'Fail', Notes: 'Leaks', FailurePoints: [{ id: 4, recommend: [{ id: 2 }] }] };
  const readings = [
    { fieldID: '2', value: '2030-03-04 10:00' },
    { fieldID: 3, value: null },
  ];
  test.useHistory(fromServer(AssetHistory, { ...past, TestReadings: readings }));
  expect(valuesOf(test)).toEqual({ 1: '', 2: '2030-03-04', 3: null });
  expect(ticksOf(test)).toEqual([
    [4, true, false, true],
    [5, false, false, false],
  ]);
  expect([test.testResult, test.notes]).toEqual([0, 'Leaks']);
});

it.each<[string, Partial<StoredTest>, Partial<AssetTest>, boolean]>([
  ['nothing of an untested asset', {}, {}, false],
  ['its notes', {}, { notes: 'Locked' }, true],
  ['a result', {}, { testResult: 1 }, true],
  ['a stored result again, with today’s date', { testResult: 1 }, {}, true],
  ['that it is untested after all', { testResult: 0 }, { testResult: -1 }, true],
])('saves %s', (_, stored, changes, isSaved) =>
  expect(Object.assign(open(stored), changes).isWorthSaving()).toBe(isSaved),
);

it('a test that goes on after the app was restarted remembers the result that was shown when it began', () => {
  const { entered } = open({ testResult: 0, notes: 'Hose cracked' });
  const test = open({ testResult: 0, notes: 'Pin missing' });
  test.fill(entered);
  expect(test.entered.shown).toEqual({ testResult: 0, failurePoints: [], notes: 'Hose cracked' });
});
