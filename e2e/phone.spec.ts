import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';

/** Calls a plugin as the app does, through the bridge that the phone gave the page. */
const call = (page: Page, plugin: string, method: string, options = {}): Promise<any> =>
  page.evaluate(
    ([plugin, method, options]) =>
      (window as any).Capacitor.nativePromise(plugin, method, options).catch(
        (error: Error) => `refused: ${error.message}`,
      ),
    [plugin, method, options] as const,
  );

const database = { database: 'MobileDB' };

async function openDatabase(page: Page): Promise<void> {
  await call(page, 'CapacitorSQLite', 'checkConnectionsConsistency', { dbNames: [], openModes: [] });
  await call(page, 'CapacitorSQLite', 'createConnection', database);
  await call(page, 'CapacitorSQLite', 'open', database);
}

test('a restarted app finds its database and its files, but not its listeners', async ({ page, phone, openApp }) => {
  await openApp();
  await openDatabase(page);
  const statements = 'CREATE TABLE "Jobs/Time-Sheet" (tarVEXId int, id text, record text)';
  await call(page, 'CapacitorSQLite', 'execute', { ...database, statements });
  const set = [{ statement: 'INSERT INTO "Jobs/Time-Sheet" VALUES (?, ?, ?)', values: [[7, 'a', '{"Id":7}']] }];
  await call(page, 'CapacitorSQLite', 'executeSet', { ...database, set });
  await call(page, 'CapacitorSQLite', 'beginTransaction', database);
  await call(page, 'CapacitorSQLite', 'run', {
    ...database,
    transaction: false,
    statement: 'DELETE FROM "Jobs/Time-Sheet"',
    values: [],
  });
  const file = { path: 'atts/note.txt', directory: 'DATA', encoding: 'utf8' };
  await call(page, 'Filesystem', 'writeFile', { ...file, data: 'Valve closed', recursive: true });

  await page.reload();

  expect(await phone.table('Jobs/Time-Sheet')).toEqual([{ tarVEXId: 7, id: 'a', record: { Id: 7 } }]);
  const statement = 'SELECT id FROM "Jobs/Time-Sheet"';
  expect(await call(page, 'CapacitorSQLite', 'query', { ...database, statement, values: [] })).toContain('refused');
  await openDatabase(page);
  expect(await call(page, 'CapacitorSQLite', 'query', { ...database, statement, values: [] })).toEqual({
    values: [{ id: 'a' }],
  });
  expect(await call(page, 'Filesystem', 'readFile', file)).toEqual({ data: 'Valve closed' });
});

test('without a network the phone reaches no tenant but still has the app', async ({ page, phone, openApp }) => {
  const reach = (path: string) =>
    page.evaluate(
      path =>
        fetch(path)
          .then(response => response.status > 0)
          .catch(() => false),
      path,
    );
  await openApp();
  await page.evaluate(() => {
    const changes: boolean[] = ((window as any).changes = []);
    (window as any).Capacitor.nativeCallback(
      'Network',
      'addListener',
      { eventName: 'networkStatusChange' },
      (status: any) => changes.push(status.connected),
    );
  });
  expect(await reach('/tenant/demo/oauth2/token')).toBe(true);

  await phone.set({ online: false });
  expect(await call(page, 'Network', 'getStatus')).toEqual({ connected: false, connectionType: 'none' });
  expect(await reach('/tenant/demo/oauth2/token')).toBe(false);
  await page.reload();
  await expect(page.getByText('Login').first()).toBeVisible();

  await phone.set({ online: true });
  expect(await reach('/tenant/demo/oauth2/token')).toBe(true);
});
