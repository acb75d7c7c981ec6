import type { SQLInputValue } from 'node:sqlite';
import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { SqlitePlugin } from '../../../../dev/phone/sqlite';
import { withSqlite } from '../../../testing/local-store';
import { onPhone } from '../../../testing/phone';
import { LogService } from '../basics/log.service';
import { DBConnectionService } from './db-connection.service';
import { model, number, text, uuid } from './model';
import { ServerRecord } from './server-record';
import { Column } from './table-types';
import { TableService } from './table.service';

class Site extends model({ id: uuid(), tarVEXId: number('Id'), name: text('Name'), zoneId: number('ZoneId', null) }) {}

@Injectable({ providedIn: 'root' })
class Sites extends TableService<Site> {
  readonly DB_KEY = 'Sites';
  override readonly BLOCK_SIZE = 2;
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'zoneId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Site {
    return new Site(record);
  }
}

@Injectable({ providedIn: 'root' })
class Zones extends TableService<Site> {
  readonly DB_KEY = 'Zones-On/Off';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'name', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Site {
    return new Site(record);
  }
}

/** Failures as the plugin reports them on an Android phone. */
class AndroidSqlite extends SqlitePlugin {
  override query(options: Parameters<SqlitePlugin['query']>[0]) {
    return worded('Query: in selectSQL cursor ', options.statement, () => super.query(options));
  }

  override executeSet(options: Parameters<SqlitePlugin['executeSet']>[0]) {
    return worded('ExecuteSet: ', options.set[0].statement, () => super.executeSet(options));
  }
}

function worded<T>(prefix: string, statement: string, work: () => T): T {
  try {
    return work();
  } catch (error) {
    throw new Error(`${prefix}${(error as Error).message} (code 1 SQLITE_ERROR): , while compiling: ${statement}`);
  }
}

describe('the SQLite database', () => {
  let plugin: SqlitePlugin;
  let sites: Sites;
  let logged: string[];

  const execute = (statements: string) => plugin.execute({ database: 'MobileDB', statements });
  const rejectName = (name: string) =>
    execute(
      `CREATE TRIGGER full BEFORE INSERT ON Sites WHEN json_extract(new.record, '$.name') = '${name}' ` +
        `BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END`,
    );
  const download = (names: string) => [...names].map((Name, index) => ({ Id: index + 1, Name }));
  const names = async () => (await sites.get()).map(({ name }) => name).join('');

  beforeEach(() => {
    plugin = new AndroidSqlite();
    TestBed.configureTestingModule({ providers: withSqlite(plugin) });
    sites = TestBed.inject(Sites);
    logged = [];
    vi.spyOn(TestBed.inject(LogService), 'err').mockImplementation(text => void logged.push(text));
  });

  it('keeps the old records when one of the new ones fails', async () => {
    await sites.updateAPIData(download('abc'), false, Site);
    rejectName('!');
    await expect(sites.updateAPIData(download('vwxyz!'), false, Site)).rejects.toThrow('Error retrieving');
    await expect(sites.updateAPIData(download('vwxyz!'), true, Site)).rejects.toThrow('Error retrieving');
    await expect(
      sites.store([new Site({ name: 'd' }), new Site({ name: 'e' }), new Site({ name: '!' })]),
    ).rejects.toThrow();
    expect(await names()).toBe('abc');
    await sites.updateAPIData(download('xy'), false, Site);
    expect(await names()).toBe('xy');
  });

  it('never hands over many large records at once', async () => {
    const executeSet = vi.spyOn(plugin, 'executeSet');
    const photos = Array.from({ length: 6 }, () => new Site({ name: 'a'.repeat(150_000) }));
    await TestBed.inject(Zones).store(photos);
    expect(await TestBed.inject(Zones).getCount()).toBe(6);
    const sizes = executeSet.mock.calls.map(([{ set }]) => JSON.stringify(set).length);
    expect(Math.max(...sizes)).toBeLessThan(400_000);
  });

  it('reports a write that failed, and logs no values', async () => {
    await sites.store([new Site({ id: 'a', tarVEXId: 1, name: 'secret' })]);
    execute(`CREATE TRIGGER locked BEFORE UPDATE ON Sites BEGIN SELECT RAISE(ABORT, 'constraint failed'); END`);
    const [site] = await sites.get();
    for (const write of [
      () => sites.updateRecordByUUID(site),
      () => sites.updateRecordByTarvexId(site),
      () => sites.save(site, 'a'),
      () => sites.update({ name: 'b' }, 'a'),
      () => sites.updateOnCondition({ zoneId: 2 }, {}),
    ]) {
      logged = [];
      await expect(write()).rejects.toThrow('constraint failed');
      expect(logged).toHaveLength(1);
      expect(logged[0]).not.toContain('secret');
    }
  });

  it('rejects a read that cannot succeed, and leaves the table alone', async () => {
    await sites.updateAPIData(download('ab'), false, Site);
    await expect(sites.get({ filters: { unknown: 1 } })).rejects.toThrow('no such column');
    await expect(sites.get({ orderBy: 'name (' })).rejects.toThrow();
    expect(await names()).toBe('ab');
  });

  it('adds the columns that a table of an older version lacks', async () => {
    execute('CREATE TABLE Sites (tarVEXId int, id text, record text)');
    for (const zoneId of ['5', 'null']) execute(`INSERT INTO Sites VALUES (1, 'a', '{"name":"a","zoneId":${zoneId}}')`);
    const found = await Promise.all([5, null].map(zoneId => sites.get({ filters: { zoneId } })));
    expect(found.map(({ length }) => length)).toEqual([1, 1]);
    await sites.store(new Site({ name: 'b' }), true);
    expect(await names()).toBe('aab');
  });

  describe('a table of an older version', () => {
    const older = (column: string, value: SQLInputValue, record: string) => {
      execute(`CREATE TABLE Sites (record text, ${column})`);
      plugin.run({ database: 'MobileDB', statement: 'INSERT INTO Sites VALUES (?, ?)', values: [record, value] });
    };
    const rows = () => plugin.query({ database: 'MobileDB', statement: 'SELECT * FROM Sites', values: [] }).values;

    it.each([
      ['a column that it lacked', 'name text', '', { zoneId: 5 }, { zoneId: 5 }],
      ['a column that was never filled', 'zoneId int', null, { zoneId: 5 }, { zoneId: 5 }],
      ['an unknown value', 'zoneId int', 'null', { zoneId: null }, { zoneId: 'null' }],
      ['a flag that was written as a text', 'zoneId text', 'true', { zoneId: true }, { zoneId: 1 }],
      ['a text that its column took for a number', 'id int', '7e12', { id: '7e12' }, { id: '7e12' }],
      ['a column that was changed alone since', 'zoneId int', 6, { zoneId: 5 }, { zoneId: 6 }],
      ['a flag that was changed alone since', 'zoneId int', 'false', { zoneId: true }, { zoneId: 0 }],
    ])('gets its columns: %s', async (_, column, value, fields, expected) => {
      const record = JSON.stringify(fields);
      older(column, value, record);
      await sites.migrateData();
      expect(rows()).toEqual([{ tarVEXId: null, id: null, zoneId: null, record, ...expected }]);
    });

    it('gets its columns whatever an earlier attempt left behind', async () => {
      older('zoneId int', 5, '{}');
      execute('CREATE TABLE "Sites (rebuilt)" (id text)');
      await sites.migrateData();
      expect(rows()).toMatchObject([{ record: '{}', zoneId: 5 }]);
    });

    it('stays as it is when it can’t get them', async () => {
      older('name text', 'a', 'no JSON');
      await expect(sites.migrateData()).rejects.toThrow('malformed JSON');
      expect(rows()).toEqual([{ record: 'no JSON', name: 'a' }]);
    });
  });

  it('joins tables that are missing or of an older version', async () => {
    const zones = TestBed.inject(Zones);
    const joined = {
      sqlStatement:
        'SELECT site.*, zone.id AS zone, ROW_NUMBER() OVER (ORDER BY zone.name) AS RowNum ' +
        'FROM "Zones-On/Off" AS zone JOIN Sites AS site ON zone.tarVEXId = zoneId',
      addRowNumColumn: true,
      extraOutputParams: ['zone'],
    };
    expect(await sites.getRecordsBySqlQuery(joined)).toEqual([]);

    execute('DROP TABLE "Zones-On/Off"');
    execute('CREATE TABLE "Zones-On/Off" (tarVEXId int, id text, record text)');
    await zones.store([new Site({ id: 'b', tarVEXId: 2, name: 'B' }), new Site({ id: 'a', tarVEXId: 1, name: 'A' })]);
    await sites.store([1, 2, 2].map(zoneId => new Site({ zoneId })));
    execute('ALTER TABLE "Zones-On/Off" DROP COLUMN name');
    const rows = await sites.getRecordsBySqlQuery(joined);
    expect(rows.map(({ zone, RowNum }) => [zone, RowNum])).toEqual([
      ['a', 1],
      ['b', 2],
      ['b', 3],
    ]);
    expect(await sites.getRecordsCountBySqlQuery({ ...joined, groupBy: 'GROUP BY zone' })).toBe(2);
  });

  it.each([
    ['holds', true, 1],
    ["nothing when it can't be opened", false, 0],
  ])('lets a read at the start wait for what the database %s', async (_, opens, rows) => {
    onPhone();
    await sites.store([new Site()]);
    const connection = TestBed.inject(DBConnectionService);
    const { dbRef } = connection;
    const yes = async () => ({ result: true });
    const retrieveConnection = async () => (opens ? dbRef : Promise.reject(new Error('Locked')));
    Object.assign(connection, {
      dbRef: undefined,
      sqliteConnection: { checkConnectionsConsistency: yes, isConnection: yes, retrieveConnection },
    });
    await expect(sites.store([new Site()])).rejects.toThrow('No DB Connection');

    const read = sites.get();
    await firstValueFrom(connection.connectdb$()).catch(() => undefined);
    expect(await read).toHaveLength(rows);
  });
});
