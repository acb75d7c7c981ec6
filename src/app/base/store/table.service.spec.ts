import { Injectable, Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { LocalStoreService } from './local-store.service';
import { local, model, number, text } from './model';
import { ServerRecord } from './server-record';
import { StateManagementService } from './state-management.service';
import { Column, QueryOptions } from './table-types';
import { TableService } from './table.service';

class Job extends model(
  {
    tarVEXId: number('Id', null),
    id: local(''),
    name: text('Name'),
    companyId: number('CompanyId', null),
    draft: local(false),
    visit: local({ jobId: '' }),
  },
  'setId',
) {
  override mapAPIData(record: ServerRecord = {}): void {
    super.mapAPIData(record);
    this.setId(`new-${record['Id']}`);
  }

  setId(id: string): void {
    this.id = id;
    this.visit = { jobId: id };
  }
}

@Injectable({ providedIn: 'root' })
class Jobs extends TableService<Job> {
  readonly DB_KEY: string = 'Jobs-On/Off';
  override readonly BLOCK_SIZE = 3;
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'draft', type: 'text', isIndex: false },
    { colName: 'name', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];
  unsent: number[] | null = null;

  createObject(record: ServerRecord): Job {
    return new Job(record);
  }

  override getIsDraft(): boolean {
    return true;
  }

  override async getApiTarvexIds(): Promise<number[] | null> {
    return this.unsent;
  }
}

class AssetTest extends model({ tarVEXId: number('Id'), assetId: text('AssetId'), result: text('Result') }) {}

@Injectable({ providedIn: 'root' })
class AssetTests extends TableService<AssetTest> {
  readonly DB_KEY = 'Asset-Tests';
  override readonly SKIP_COL_UPDATE = ['assetId'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'assetId', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AssetTest {
    return new AssetTest(record);
  }
}

interface Key {
  id: string;
  timestamp: number;
}

@Injectable({ providedIn: 'root' })
class Keys extends TableService<Key> {
  readonly DB_KEY = 'Keys';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'timestamp', type: 'int', isIndex: false },
  ];

  createObject(record: ServerRecord): Key {
    return record as Key;
  }
}

const job = (fields: Partial<Job>) => Object.assign(new Job(), { id: '' }, fields);
const named = (names: string) => [...names].map((name, index) => job({ tarVEXId: index + 1, id: `id-${name}`, name }));
const names = (jobs: Job[]) => jobs.map(({ name }) => name).join('');

describe.each<[string, () => Provider[]]>([
  ['SQLite', withSqlite],
  ['the key-value storage', withKeyValueStorage],
])('a table in %s', (_, store) => {
  let jobs: Jobs;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: store() });
    jobs = TestBed.inject(Jobs);
  });

  it('is empty before the first record and after it was deleted', async () => {
    expect(await jobs.get()).toEqual([]);
    await jobs.store(named('ab'));
    expect(names(await jobs.get())).toBe('ab');
    await jobs.delete();
    expect(await jobs.get()).toEqual([]);
    expect(await jobs.getById('id-a')).toBeUndefined();
  });

  it('replaces or adds, in blocks, in order', async () => {
    await jobs.store(named('abcdefgh'));
    await jobs.store(named('12345678'), true);
    expect(names(await jobs.get())).toBe('abcdefgh12345678');
    await jobs.store(job({ name: 'z' }));
    expect(names(await jobs.get())).toBe('z');
  });

  it.each<[string, QueryOptions<Job>, string]>([
    ['filters, false being 0', { filters: { companyId: 1, draft: false } }, 'ac'],
    ['null, which a company may be', { filters: { companyId: null } }, 'e'],
    ['a text if the column holds numbers', { filters: { tarVEXId: '2' } }, 'b'],
    ['a number if the column holds texts', { filters: { name: 7 } }, ''],
    ['lists together with filters', { filters: { companyId: 1 }, findIn: { name: ['a', 'b', 'e'], draft: 0 } }, 'a'],
    ['an empty list', { findIn: { name: [] } }, ''],
    [
      'conditions, whose OR stays inside',
      {
        filters: { companyId: 1 },
        whereClauseCond: [
          { where: 'name = ? OR name = ?', value: ['a', 'b'], test: ({ name }) => name === 'a' || name === 'b' },
          { where: 'name > ? OR draft', value: ['a'], test: ({ name, draft }) => name > 'a' || draft },
        ],
      },
      '',
    ],
    ['an order, null being a text', { orderBy: 'companyId, name DESC' }, 'cadbe'],
    ['an order as a whole clause', { orderBy: ' ORDER BY name desc ' }, 'edcba'],
    ['the first in order', { orderBy: 'name DESC', returnFirst: true }, 'e'],
    ['the first as sorted', { sortBy: ['companyId', ({ name }) => -name.charCodeAt(0)], returnFirst: true }, 'c'],
    ['sorted, what has no value last', { sortBy: ['companyId', 'name'] }, 'acbde'],
    ['the rest of a page', { offSet: 3 }, 'de'],
    ['a page within', { offSet: 1, limit: 2 }, 'bc'],
    ['numbered rows', { addRowNumColumn: true, sortBy: ['name DESC'], filters: { RowNum: 2 } }, 'd'],
    ['numbered rows of one company', { addRowNumColumn: true, sortBy: ['name'], filters: { companyId: 1 } }, 'ac'],
  ])('finds by %s', async (_, options, expected) => {
    const companies = [1, 2, 1, 2, null];
    await jobs.store(named('abcde').map((entry, i) => job({ ...entry, companyId: companies[i], draft: i === 3 })));
    const found: Job | Job[] | undefined = await jobs.get(options);
    expect(names([found ?? []].flat())).toBe(expected);
    const { returnFirst, limit, offSet, ...all } = options;
    if (!returnFirst && !limit && !offSet) expect(await jobs.getCount(all)).toBe(expected.length);
  });

  it('gives single columns, and the ids that it does not hold', async () => {
    await jobs.store([...named('abc'), job({ name: 'new' })]);
    expect(await jobs.getTarvexIds()).toEqual([1, 2, 3, null]);
    expect(await jobs.getIds({ filters: { name: 'b' } })).toEqual(['id-b']);
    expect(await jobs.getValues('name', { orderBy: 'name DESC', limit: 2 })).toEqual(['new', 'c']);
    expect(await jobs.getIdsNotExists([5, 2, 4])).toEqual([5, 4]);
    expect(await jobs.getIdsNotExists([])).toEqual([]);
    expect((await jobs.get({ addRowNumColumn: true, sortBy: ['name DESC'] }))[1]).toMatchObject({
      name: 'c',
      RowNum: 2,
    });
  });

  it('rewrites records by whatever they are known by', async () => {
    await jobs.store(named('abcdefg'));
    await jobs.updateRecordByUUID(job({ tarVEXId: 10, id: 'id-a', name: 'A' }));
    await jobs.updateRecordByTarvexId(job({ tarVEXId: 2, name: 'B' }));
    await jobs.updateBulkWithTarvexId([job({ tarVEXId: 3, name: '?' }), job({ tarVEXId: 3, name: 'C' })]);
    await jobs.updateBulkWithKeys([job({ tarVEXId: 4, name: 'd', draft: true })], ['tarVEXId', 'name']);
    await jobs.updateRecordByKey([job({ name: 'e', companyId: 9 }), job({ name: 'unknown' })], 'name');
    await jobs.save(job({ name: 'F' }), 'id-f');
    await jobs.updateOrInsertBulkWithTarvexId([job({ tarVEXId: 7, name: 'G' }), job({ tarVEXId: 8, name: 'H' })]);
    expect(names(await jobs.get())).toBe('ABCdeFGH');
    expect(await jobs.getTarvexIds({ filters: { draft: true } })).toEqual([4]);
    expect((await jobs.get({ filters: { companyId: 9 } })).length).toBe(1);
  });

  it('writes a record as it was at the call, not as it was changed since', async () => {
    const edited = job({ id: 'a', name: 'a' });
    const writes = [jobs.store(edited), jobs.updateRecordByUUID(edited), jobs.updateRecordByTarvexId(edited)];
    edited.name = 'cancelled';
    await Promise.all(writes);
    expect(names(await jobs.get())).toBe('a');
  });

  it('tells records apart that are not on the server yet', async () => {
    await jobs.store(['a', 'b', 'c'].map(id => job({ tarVEXId: id === 'a' ? 0 : null, id, name: id })));
    await jobs.updateRecordByTarvexId(job({ id: 'a', name: 'A' }));
    await jobs.updateOrInsertBulkWithTarvexId([job({ id: 'b', name: 'B' }), job({ id: 'd', name: 'd' })]);
    expect(names(await jobs.get())).toBe('ABcd');
  });

  it('changes only the fields that a record has', async () => {
    await jobs.store(named('ab'));
    await Promise.all([jobs.update({ name: 'A', other: 1 }, 'id-a'), jobs.update({ companyId: 5 }, 'id-a')]);
    await jobs.updateBytarVEXId({ name: 'B' }, 2);
    await jobs.update({ name: '!' }, 1);
    await jobs.update({ name: '!' }, '2', true);
    await jobs.update({ name: '!' }, 'unknown');
    expect(names(await jobs.get())).toBe('AB');
    expect(await jobs.getById('id-a')).toEqual(job({ tarVEXId: 1, id: 'id-a', name: 'A', companyId: 5 }));
  });

  it('sets columns of all that match, beside the records', async () => {
    await jobs.store(named('abc'));
    await jobs.updateOnCondition({ draft: true }, { findIn: { name: ['a', 'c'] } });
    const drafts = await jobs.get({ filters: { draft: true } });
    expect(names(drafts)).toBe('ac');
    expect(drafts[0].draft).toBe(false);
  });

  it('deletes what matches every option', async () => {
    await jobs.store(named('abcd'));
    await jobs.delete({ filters: { tarVEXId: 1 }, findIn: { name: ['a', 'b'] } });
    await jobs.deleteById('id-d');
    expect(names(await jobs.get())).toBe('bc');
    await jobs.deleteDBRecord({ filters: { name: 'b' } }, true);
    expect(await jobs.getCount()).toBe(0);
  });

  describe('takes over a download', () => {
    const download = (...ids: number[]) => ids.map(Id => ({ Id, Name: String(Id) }));

    beforeEach(async () => {
      await jobs.store([
        job({ tarVEXId: 1, id: 'one', name: 'a' }),
        job({ tarVEXId: 2, id: 'two', name: 'b', draft: true }),
        job({ tarVEXId: 3, id: 'three', name: 'c' }),
        job({ tarVEXId: 4, id: 'four', name: 'd', draft: true }),
        job({ id: 'new 1', name: 'e', draft: true }),
        job({ tarVEXId: 0, id: 'new 2', name: 'f', draft: true }),
      ]);
      jobs.unsent = [3, 9];
    });

    it.each([false, true])('unless it is empty (merge: %s)', async isMerge => {
      await jobs.updateAPIData([], isMerge, Job);
      expect(names(await jobs.get())).toBe('abcdef');
    });

    it('instead of the stored records, but for drafts and unsent changes', async () => {
      await jobs.updateAPIData(download(1, 2, 3, 5, 6, 7, 8, 9), false, Job);
      // Draft 4 is gone from the server; 9 has unsent changes and was deleted here.
      expect(names(await jobs.get())).toBe('bcef15678');
      expect((await jobs.getBytarVEXId(3))?.id).toBe('three');
    });

    it('beside the stored records, which keep their local ids', async () => {
      await jobs.updateAPIData(download(1, 2, 3, 5, 6, 7, 8, 9), true, Job);
      expect(names(await jobs.get())).toBe('1bcdef5678');
      expect(await jobs.getBytarVEXId(1)).toMatchObject({ id: 'one', visit: { jobId: 'one' } });
      expect((await jobs.getById('new-5'))?.name).toBe('5');
    });

    it.each([false, true])('with each record once, as it was listed last (merge: %s)', async isMerge => {
      await jobs.updateAPIData([...download(1, 5, 6), { Id: 5, Name: 'V' }, { Id: 1, Name: 'I' }], isMerge, Job);
      expect(names(await jobs.get())).toBe(isMerge ? 'IbcdefV6' : 'cefIV6');
    });

    it('for the part of the table that it stands for', async () => {
      const part = { findIn: { tarVEXId: [1, 2] } };
      await jobs.updateAPIData([], false, Job, undefined, part);
      await jobs.updateAPIData(download(5), false, Job, undefined, part);
      expect(names(await jobs.get())).toBe('bcdef5');
    });

    it('and forgets what was held in memory', async () => {
      jobs.isDataLoaded = true;
      await jobs.updateAPIData(download(1), true, Job);
      expect(jobs.isDataLoaded).toBe(false);
    });
  });

  it('keeps the columns that updates leave alone', async () => {
    const tests = TestBed.inject(AssetTests);
    await tests.store(new AssetTest({ tarVEXId: 1, assetId: 'a', result: 'failed' }));
    await tests.updateRecordByTarvexId(new AssetTest({ tarVEXId: 1, assetId: 'b', result: 'passed' }));
    expect(await tests.get()).toEqual([new AssetTest({ tarVEXId: 1, assetId: 'a', result: 'passed' })]);
    await tests.updateAPIData([{ Id: 1, AssetId: 'c', Result: 'untested' }], true, AssetTest);
    expect(await tests.get()).toEqual([new AssetTest({ tarVEXId: 1, assetId: 'a', result: 'untested' })]);
    await tests.updateOnCondition({ assetId: 'd' }, {});
    expect((await tests.get())[0].assetId).toBe('d');
  });

  it('gets no record back by a write while it is being emptied', async () => {
    for (let moment = 0; moment < 20; moment++) {
      await jobs.store(named('a'));
      const clearing = TestBed.inject(LocalStoreService).clear([]);
      for (let i = 0; i < moment; i++) await undefined;
      await Promise.all([clearing, jobs.store(named('b'), true)]);
      expect(names(await jobs.get())).not.toContain('a');
    }
  });

  it('may consist of columns, without whole records', async () => {
    const keys = TestBed.inject(Keys);
    await keys.store([{ id: 'a', timestamp: 5 }], true);
    expect(await keys.getById('a')).toEqual({ id: 'a', timestamp: 5 });
  });

  it('holds one object if its service is made for one', async () => {
    const state = TestBed.inject(StateManagementService);
    expect(await state.get()).toBeNull();
    await state.store({ lastPage: '/a', lastAction: '', navParams: {} });
    await state.store({ lastPage: '/b', lastAction: 'pay', navParams: { id: 1 } });
    expect(await state.get()).toEqual({ lastPage: '/b', lastAction: 'pay', navParams: { id: 1 } });
    await state.delete();
    expect(await state.get()).toBeNull();
  });

  it('is emptied with all others but the excepted ones', async () => {
    const state = TestBed.inject(StateManagementService);
    const keys = TestBed.inject(Keys);
    await state.store({ lastPage: '/a', lastAction: '', navParams: {} });
    await keys.store([{ id: 'a', timestamp: 5 }]);
    jobs.isDataLoaded = true;
    const writing = jobs.store(named('ab'));
    await TestBed.inject(LocalStoreService).clear(['State-Management']);
    await writing;
    expect([await jobs.get(), await keys.get()]).toEqual([[], []]);
    expect((await state.get())?.lastPage).toBe('/a');
    expect(jobs.isDataLoaded).toBe(false);
  });

  it('may keep its drafts when it is emptied', async () => {
    const keys = TestBed.inject(Keys);
    await keys.store([{ id: 'a', timestamp: 5 }]);
    await jobs.store(named('abc').map((entry, i) => job({ ...entry, draft: i === 1 })));
    await TestBed.inject(LocalStoreService).clear([], true);
    expect([names(await jobs.get()), await keys.get()]).toEqual(['b', []]);
  });
});
