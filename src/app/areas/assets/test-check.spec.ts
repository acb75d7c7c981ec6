import { ServerRecord } from '../../base/store/server-record';
import { AssetType } from './asset-type';
import { describeFailure, findHiddenFailure, isOutdated, mayPass } from './test-check';

const ME = 7;
const SOMEBODY = 99;
const test = (testResult: number | null, testedEmployeeID: number | null = -1) => [
  { tarVEXId: 1, testResult, testedEmployeeID },
];
const shown = (testResult: number, notes = '', ticked?: number) => ({
  shown: { testResult, notes, failurePoints: ticked ? [{ id: ticked, ticked: true }, { id: 3 }] : [] },
});

it.each<[string, ServerRecord[], ServerRecord[], boolean]>([
  ['untested', test(-1), [], true],
  ['untested in older records', test(null), [], true],
  ['failed', test(0, SOMEBODY), [], false],
  ['failed from another phone of the same technician', test(0, ME), [], false],
  ['passed', test(1, SOMEBODY), [], false],
  ['no longer on the cost centre', [], [], false],
  ['tested by hand, which is still to be sent', test(-1), test(0), false],
])('what nobody has looked at passes only while it is untested: %s', (_, onServer, waiting, expected) => {
  expect(mayPass({ tarVEXId: 1, isUnseen: true, testResult: 1 }, onServer, waiting)).toBe(expected);
});

it.each<[string, ServerRecord, ServerRecord[], boolean]>([
  ['a pass over a colleague’s failure', { testResult: 1 }, test(0, SOMEBODY), true],
  ['a pass over a failure of nobody knows who', { testResult: 1 }, test(0), true],
  ['a pass over a failure of nobody that was shown', { testResult: 1, ...shown(0) }, test(0), false],
  ['the same if the server says 0', { testResult: 1, ...shown(0) }, test(0, 0), false],
  ['the same if it says nothing', { testResult: 1, ...shown(0) }, test(0, null), false],
  ['a pass over a failure that followed the shown pass', { testResult: 1, ...shown(1) }, test(0), true],
  ['a pass over a failure that followed another', { testResult: 1, ...shown(0, 'Hose') }, test(0), true],
  ['a pass over a failure with another point', { testResult: 1, ...shown(0, '', 5) }, test(0), true],
  ['a pass over a colleague’s failure like one’s own', { testResult: 1, ...shown(0) }, test(0, SOMEBODY), true],
  ['a pass over one’s own failure', { testResult: 1 }, test(0, ME), false],
  ['a pass over a colleague’s pass', { testResult: 1 }, test(1, SOMEBODY), false],
  ['a failure over a failure', { testResult: 0 }, test(0, SOMEBODY), false],
  ['a pass at the technician’s word', { testResult: 1, isFailureKnown: true }, test(0, SOMEBODY), false],
  ['details with the pass that they had', { testResult: 1, isRepeated: true }, test(0, SOMEBODY), false],
  ['a pass that would be left out', { testResult: 1, isUnseen: true }, test(0, SOMEBODY), false],
  ['a pass of what was taken off the job', { testResult: 1 }, [], false],
])('finds the failures that a message would hide: %s', (_, asset, onServer, expected) => {
  expect(!!findHiddenFailure({ tarVEXId: 1, ...asset }, onServer, ME)).toBe(expected);
});

it.each<[string, ServerRecord, ServerRecord[], boolean]>([
  ['a note over a colleague’s failure', { testResult: -1 }, test(0, SOMEBODY), true],
  ['a result taken back over a colleague’s pass', { testResult: null }, test(1, SOMEBODY), true],
  ['a shown result of nobody taken back', { testResult: -1, ...shown(1) }, test(1), false],
  ['a note over a failure of nobody that came later', { testResult: -1, ...shown(-1) }, test(0), true],
  ['an overtaken note over one’s own later test', { testResult: -1, isOvertaken: true }, test(1, ME), true],
  ['one’s own result taken back', { testResult: -1 }, test(0, ME), false],
  ['a note on what is untested', { testResult: -1 }, test(-1), false],
  ['a failure over a colleague’s pass', { testResult: 0 }, test(1, SOMEBODY), false],
  ['details without a test of their own', { testResult: -1, isRepeated: true }, test(0, SOMEBODY), false],
])('leaves no asset untested that somebody else has tested: %s', (_, asset, onServer, expected) => {
  expect(isOutdated({ tarVEXId: 1, ...asset }, onServer, ME)).toBe(expected);
});

it.each([
  [{ failurePoints: [{ name: 'Hose' }, { name: 'Pin' }], notes: 'Cracked. ' }, 'Hose, Pin, Cracked'],
  [{ failurePoints: null, notes: null }, '–'],
])('says within a sentence what somebody else has found', (failure, expected) => {
  expect(describeFailure(failure)).toBe(expected);
});

it('takes the names of failure points from the type of the asset', () => {
  const failurePoints = [{ id: 5, name: 'Hose' }];
  const type = Object.assign(new AssetType(), { serviceLevels: [{ serviceLevelID: 2 }, { failurePoints }] });
  expect(describeFailure({ failurePoints: [{ id: '5' }, { id: 9 }], notes: 'Cracked' }, type)).toBe('Hose, Cracked');
});
