import { statusOf, toField } from './asset-row';

it.each([
  ['2019-03-03', '03 Mar 2019'],
  ['2019-33-33', ' - '],
  ['Invalid date: last spring', ' - '],
  ['FX-10000', 'FX-10000'],
  [null, ' - '],
])('a list shows the stored value %s as %s', (value, shown) => expect(toField('', value).value).toBe(shown));

it.each([
  [{ testResult: 0 }, 'failed'],
  [{ testResult: true }, 'passed'],
  [{ testResult: null }, 'untested'],
  [{ testResult: -1 }, 'untested'],
  [{ testResult: 1, isInterrupted: true }, 'untested'],
])('a list shows %j as %s', (asset, status) => expect(statusOf(asset)).toBe(status));
