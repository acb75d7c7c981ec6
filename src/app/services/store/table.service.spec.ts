import { Injectable, Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { ServerRecord } from './server-record';
import { TableService } from './table.service';
import { Column } from './table-types';

class Job {
  tarVEXId = 0;
  id = '';
  name = '';
  companyId: number | null = 0;
  draft = false;

  constructor(stored?: ServerRecord) {
    Object.assign(this, stored);
  }

  mapAPIData(record: ServerRecord = {}): void {
    this.tarVEXId = record['Id'] ?? 0;
    this.id = `new-${record['Id']}`;
    this.name = record['Name'] ?? '';
    this.companyId = record['CompanyId'] ?? 0;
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
    { colName: 'draft', type: 'int', isIndex: false },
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

const job = (fields: Partial<Job>) => new Job(Object.assign(new Job(), fields));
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
    await jobs.store(named('xyz'));
    expect(names(await jobs.get())).toBe('xyz');
  });
});
