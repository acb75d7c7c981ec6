import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { CatalogueGroup } from './catalogue-group';
import { CatalogueGroupService } from './catalogue-group.service';
import { CatalogueItem } from './catalogue-item';
import { CatalogueItemService } from './catalogue-item.service';
import { PrebuildGroupService } from './prebuild-group.service';
import { PrebuildItem } from './prebuild-item';
import { NO_SERVICE_FEE, PrebuildItemService } from './prebuild-item.service';
import { StoredItems } from './stored-items';

const namesOf = (records: { name: string }[]) => records.map(({ name }) => name);

describe.each([
  ['on a phone', withSqlite],
  ['in a browser', withKeyValueStorage],
])('the price book %s', (_, withStore) => {
  beforeEach(async () => {
    TestBed.configureTestingModule({ providers: [withStore()] });
    const company = { isMultiCompany: true, sharedCatalog: false };
    await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
  });

  it('has the items of each group in their order, and finds those of all', async () => {
    const groups = TestBed.inject(CatalogueGroupService);
    const group = (Id: number, Name: string, more: object = {}) =>
      fromServer(CatalogueGroup, { Id, Name, CompanyId: 1, ...more });
    await groups.store([
      group(2, 'Valves', { DisplayOrder: 2 }),
      group(3, 'Tube'),
      group(4, 'Elbows', { ParentId: 3 }),
      group(5, 'Old', { Archived: true }),
      group(6, 'Others', { CompanyId: 2 }),
    ]);
    const items = TestBed.inject(CatalogueItemService);
    const item = (Id: number, Name: string, ParentGroupId: number, more: object = {}) =>
      fromServer(CatalogueItem, { Id, Name, ParentGroupId, CompanyId: 1, ...more });
    await items.store([
      item(1, 'Tube 20', 3, { DisplayOrder: 1 }),
      item(2, 'Tube 15', 3, { DisplayOrder: 1, SearchTerm: 'Pipe' }),
      item(3, 'Clip', 3, { PartNo: "P'1" }),
      item(4, 'Press elbow for pipe', 4),
      item(5, 'Tube 10', 3, { Archived: true }),
      ...Array.from({ length: 51 }, (_, at) => item(100 + at, `Valve ${at}`, 2, { DisplayOrder: at })),
    ]);
    const source = TestBed.runInInjectionContext(() => new StoredItems(groups, items, 1));
    const [tube, valves] = await source.getGroups({ level: 0, term: '', from: 0 });
    const find = async (term: string, group?: CatalogueGroup, from = 0) => {
      const page = await source.getItems({ term, group, from, level: 0 });
      return [namesOf(page.items), page.hasMore];
    };
    expect(namesOf([tube, valves])).toEqual(['Tube', 'Valves']);
    expect(namesOf(await source.getGroups({ group: tube, level: 1, term: '', from: 0 }))).toEqual(['Elbows']);
    expect(await find('', tube)).toEqual([['Clip', 'Tube 15', 'Tube 20'], false]);
    expect(await find('PIPE', tube)).toEqual([['Tube 15'], false]);
    expect(await find("p'1", tube)).toEqual([['Clip'], false]);
    expect(await find('pipe')).toEqual([['Tube 15', 'Press elbow for pipe'], false]);
    expect(await find('valve', undefined, 50)).toEqual([['Valve 50'], false]);
    expect((await find('valve'))[1]).toBe(true);
    expect((await find('', valves))[1]).toBe(true);
    expect(await find('', valves, 50)).toEqual([['Valve 50'], false]);
  });

  it('keeps service fees out of the pre-builds, but a search finds them', async () => {
    const items = TestBed.inject(PrebuildItemService);
    const record = { CompanyId: 1, ParentGroupId: 0 };
    await items.store([
      fromServer(PrebuildItem, { ...record, Id: 1, Name: 'Call-out kit' }),
      fromServer(PrebuildItem, { ...record, Id: 2, Name: 'Call-out', IsServiceFee: true }),
    ]);
    const source = TestBed.runInInjectionContext(
      () => new StoredItems(TestBed.inject(PrebuildGroupService), items, 1, [NO_SERVICE_FEE]),
    );
    const find = async (term: string) => namesOf((await source.getItems({ term, level: 0, from: 0 })).items);
    expect([await find(''), await find('call')]).toEqual([['Call-out kit'], ['Call-out kit', 'Call-out']]);
  });
});
