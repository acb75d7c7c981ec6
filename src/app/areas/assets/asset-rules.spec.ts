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
  ['an empty reading', [{ id: 1, value: '' }], 0, 1],
  ['one that is missing or null', [{ id: 2, value: null }], 5, 2],
  ['a reading of 0 is one', [{ id: 1, value: '0' }], 0, 0],
  ['a level of its own', [{ id: 1, value: '7' }], 5, 1],
])('%s holds a pass back', (_, values, level, count) => {
  const readings = values.map(value => ({ name: '', ...value }));
  expect(getMandatoryFieldsCount([pressure, weight], level, readings)).toBe(count);
});

it('fields are stored as people search for them', () => {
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

it('failure points are ticked as they are stored, or because the history lists them', () => {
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

it('what is neither passed nor failed is untested, and the walk goes on behind the last asset', () => {
  const results = [1, 0, -1, null].map(testResult => ({ testResult }));
  expect(getAssetCountByTestResult(results)).toEqual({ failed: 1, passed: 1, untested: 2 });
  expect([[], [{ walkOrder: 7 }, { walkOrder: null }]].map(walkOrderofLastAsset)).toEqual([1, 8]);
});
