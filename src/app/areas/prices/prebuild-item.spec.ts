import { fromServer } from '../../base/store/from-server';
import { PrebuildItem } from './prebuild-item';

it('a pre-build comes back from the store with its parts in order', () => {
  const stored = fromServer(PrebuildItem, {
    Name: 'Hot water unit',
    PartNo: 'HW1',
    IsAddOnEnabled: true,
    MaterialsUsed: [3, 1, 2].map(DisplayOrder => ({ DisplayOrder })),
    PricingTiersPrice: [{ Id: 4, PriceExc: 10 }],
  });
  const restored = new PrebuildItem(JSON.parse(JSON.stringify(stored)));
  expect(restored).toEqual(stored);
  expect(restored.getParts().map(part => part.getDisplayOrder())).toEqual([1, 2, 3]);
  expect([restored.partName, restored.getAddonApplied()]).toEqual(['HW1 Hot water unit', false]);
});
