import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { MobileSecurityGroup } from '../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { ITEM_TYPE_CATALOGUE, ITEM_TYPE_PREBUILD, ITEM_TYPE_SERVICE_FEE, ITEM_TYPE_STOCK } from '../projects/item-type';
import { OnlineItems } from './online-items';

const get = vi.fn();
const ensureOnline = vi.fn();
const rights = new MobileSecurityGroup();

beforeEach(async () => {
  get.mockReset();
  ensureOnline.mockReset().mockResolvedValue(true);
  rights.serviceGeneral.storageDeviceAccess = 0;
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: APIService, useValue: { get } },
      { provide: NetworkService, useValue: { ensureOnline } },
      { provide: MobileSecurityGroupService, useValue: { getUserSecurityGroup: async () => rights } },
    ],
  });
  await TestBed.inject(UserService).update({ storageDevice: { id: 2 } });
});

const sourceOf = (type: number) => TestBed.runInInjectionContext(() => new OnlineItems({ type, companyId: 1 }));
const at = (level: number, term = '', from = 0) => ({ level, term, from, group: { tarVEXId: level, name: '' } });

it.each([
  [
    'the catalogue has groups and items at the top and in groups',
    ITEM_TYPE_CATALOGUE,
    ['groups', 'items'],
    ['groups', 'items'],
    ['items'],
  ],
  ['pre-builds lie in groups', ITEM_TYPE_PREBUILD, ['groups'], ['groups', 'items'], ['items']],
  ['stock lies in storage devices', ITEM_TYPE_STOCK, ['groups'], ['items'], ['items']],
  ['service fees have no groups', ITEM_TYPE_SERVICE_FEE, ['items'], [], []],
])('%s', async (_, type, ...levels) => {
  get.mockResolvedValue([]);
  const source = sourceOf(type);
  for (const [at_, expected] of [0, 1, 4].map((level, index) => [level, levels[index]] as const)) {
    get.mockClear();
    await source.getGroups(at(at_));
    await source.getItems(at(at_));
    const asked = get.mock.calls.map(([route]) => (/Groups|storageDevices/.test(route) ? 'groups' : 'items'));
    expect(asked).toEqual(expected);
  }
});

it.each([
  ['a number', 61, 60, true],
  ['a list', [61], 59, false],
])('a full page is followed by more; the number of all comes as %s', async (_, totalCount, count, hasMore) => {
  get.mockResolvedValue(Array.from({ length: count }, (_, Id) => ({ Id: Id + 1, totalCount })));
  const page = await sourceOf(ITEM_TYPE_CATALOGUE).getItems(at(0, 'gland', 60));
  expect(page).toMatchObject({ total: 61, hasMore });
  expect(get.mock.calls[0][0]).toContain('loadPage=2&search=gland');
});

it('technicians who may use only their own storage device see no other', async () => {
  get.mockResolvedValue([
    { ID: 1, Name: 'Depot' },
    { ID: 2, Name: 'Van 2' },
  ]);
  const devices = async () => sourceOf(ITEM_TYPE_STOCK).getGroups(at(0));
  expect(await devices()).toHaveLength(2);
  rights.serviceGeneral.storageDeviceAccess = 1;
  expect(await devices()).toEqual([{ tarVEXId: 2, name: 'Van 2' }]);
});

it('a search covers all service fees, and needs no network once they are loaded', async () => {
  const source = sourceOf(ITEM_TYPE_SERVICE_FEE);
  get.mockResolvedValue([
    { Id: 1, Name: 'Call-out' },
    { Id: 2, Name: 'After hours' },
  ]);
  ensureOnline.mockResolvedValueOnce(false);
  expect(await source.isReachable()).toBe(false);
  expect(await source.getItems(at(0, 'CALL'))).toMatchObject({ items: [{ tarVEXId: 1 }], total: 1 });
  ensureOnline.mockResolvedValue(false);
  expect(await source.isReachable()).toBe(true);
  expect(await source.getItems(at(0, 'hours'))).toMatchObject({ items: [{ tarVEXId: 2 }] });
});
