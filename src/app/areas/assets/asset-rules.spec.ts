import {
  getAssetCountByTestResult,
  getLocationAssetCustomFields,
  getMandatoryFieldsCount,
  mapFailurePoints,
  walkOrderofLastAsset,
} from './asset-rules';
import { FIELD_DATE, FIELD_LIST } from './asset-type';

const pressure = { fieldID: 1, mandatory: true, serviceLevels: [] };
const weight = { fieldID: 2, mandatory: true, serviceLevels: [5] };

it.each([
  ['an empty one', [{ id: 1, value: '' }], 0, 1],
  ['one that is null, and one that is not there', [{ id: 2, value: null }], 5, 2],
  ['not a reading of 0', [{ id: 1, value: '0' }], 0, 0],
  ['one that only the chosen service level asks for', [{ id: 1, value: '7' }], 5, 1],
])('counts the mandatory readings that are missing: %s', (_, values, level, count) => {
  const readings = values.map(value => ({ name: '', ...value }));
  expect(getMandatoryFieldsCount([pressure, weight], level, readings)).toBe(count);
});

it('custom fields are stored with the text that people search for', () => {
  const fields = [
    { fieldID: 1, fieldName: 'Made', type: FIELD_DATE, fieldValue: '2026-03-04' },
    { fieldID: 2, fieldName: 'Checked', type: FIELD_DATE, fieldValue: 'last May' },
    { fieldID: 3, fieldName: 'Kind', type: FIELD_LIST, fieldValue: null },
  ];
  expect(getLocationAssetCustomFields(fields)).toEqual([
    { fieldID: 1, name: 'Made', value: '2026-03-04', searchValue: '04/03/2026' },
    { fieldID: 2, name: 'Checked', value: 'last May', searchValue: 'last may' },
    { fieldID: 3, name: 'Kind', value: '', searchValue: '' },
  ]);
});

it('failure points are ticked if they are stored as ticked, or if the history lists them', () => {
  const points = () => [
    { id: 7, ticked: false, recommend: [{ id: 1, ticked: false }] },
    { id: 8, ticked: true },
  ];
  const saved = [{ id: '7', ticked: true, recommend: [{ id: 1, ticked: true }] }];
  const ticks = (areListedTicked: boolean) => {
    const list = points();
    mapFailurePoints(list, saved, areListedTicked);
    return [list[0].ticked, list[0].recommend?.[0].ticked, list[1].ticked];
  };
  expect(ticks(false)).toEqual([true, true, true]);
  expect(ticks(true)).toEqual([true, true, false]);
});

it('an asset that has neither passed nor failed is untested, and a new one is walked to last', () => {
  const results = [1, 0, -1, null].map(testResult => ({ testResult }));
  expect(getAssetCountByTestResult(results)).toEqual({ failed: 1, passed: 1, untested: 2 });
  expect([[], [{ walkOrder: 7 }, { walkOrder: 2 }, { walkOrder: null }]].map(walkOrderofLastAsset)).toEqual([1, 8]);
});
