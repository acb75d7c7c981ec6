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

/** What the database answers once the starting app has opened it. */
const query = (page: Page, statement: string) =>
  expect.poll(() => call(page, 'CapacitorSQLite', 'query', { ...database, statement, values: [] }));

test('a restarted app finds its database and files, and its unfinished transaction undone', async ({
  page,
  phone,
  openApp,
}) => {
  await openApp();
  await query(page, 'SELECT 1 AS one').toEqual({ values: [{ one: 1 }] });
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
  await query(page, 'SELECT id FROM "Jobs/Time-Sheet"').toEqual({ values: [{ id: 'a' }] });
  expect(await call(page, 'Filesystem', 'readFile', file)).toEqual({ data: 'Valve closed' });
});

test('without a network the phone reaches no tenant but still has the app', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  const reach = () =>
    page.evaluate(
      path =>
        fetch(path).then(
          () => 'answered',
          () => 'broken off',
        ),
      `/tenant/${tenant.name}/api/mobile/v1.0/companies/0/config/`,
    );
  await openApp();
  const changes = page.waitForEvent('console', message => message.text() === 'network none');
  await page.evaluate(() =>
    (window as any).Capacitor.nativeCallback(
      'Network',
      'addListener',
      { eventName: 'networkStatusChange' },
      (status: any) => console.log('network', status.connectionType),
    ),
  );
  expect(await reach()).toBe('answered');

  await tenant.answer({ path: 'config', delay: 20_000 });
  const underWay = reach();
  await expect.poll(() => tenant.requests({ path: 'config' })).toHaveLength(2);
  await phone.set({ online: false });
  expect(await underWay).toBe('broken off');
  await changes;
  expect(await call(page, 'Network', 'getStatus')).toEqual({ connected: false, connectionType: 'none' });
  expect(await reach()).toBe('broken off');
  expect(await tenant.requests({ path: 'config' })).toHaveLength(2);
  await page.reload();
  await expect(page.getByText('Login').first()).toBeVisible();

  await phone.set({ online: true });
  expect(await reach()).toBe('answered');
});

test('what the camera takes and the scanner sees reaches the app, if the user allows it', async ({
  page,
  phone,
  openApp,
}) => {
  await phone.set({ platform: 'ios', photos: ['meter.jpg'], permissions: { photos: 'denied' } });
  await openApp();
  const { path, webPath } = await call(page, 'Camera', 'getPhoto', { source: 'CAMERA', resultType: 'uri' });
  const shown = await page.evaluate(async src => {
    const image = Object.assign(new Image(), { src });
    await image.decode();
    return image.naturalWidth;
  }, webPath);
  expect(shown).toBe(800);
  const { data } = await call(page, 'Filesystem', 'readFile', { path });
  expect(await call(page, 'Camera', 'getPhoto', { source: 'CAMERA', resultType: 'base64' })).toEqual({
    format: 'jpeg',
    base64String: data,
  });
  expect(await call(page, 'Camera', 'checkPermissions')).toEqual({ camera: 'granted', photos: 'denied' });

  const scanned = page.waitForEvent('console', message => message.text() === 'scanned TAG-7');
  await page.evaluate(() =>
    (window as any).Capacitor.nativeCallback(
      'BarcodeScanner',
      'addListener',
      { eventName: 'barcodesScanned' },
      (seen: any) => console.log('scanned', seen.barcodes[0].rawValue),
    ),
  );
  await call(page, 'BarcodeScanner', 'startScan');
  await phone.set({ barcode: 'TAG-7' });
  await scanned;
  await call(page, 'BarcodeScanner', 'stopScan');
  await phone.set({ permissions: { camera: 'denied' } });
  expect(await call(page, 'BarcodeScanner', 'startScan')).toBe('refused: User denied access to camera.');
  expect(await phone.calls('BarcodeScanner', 'startScan')).toHaveLength(2);
});
