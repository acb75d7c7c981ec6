import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { SAMPLE_LOGIN } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';

type Row = Record<string, string | number | object>;

/** What the technician has not sent yet, as an older version stored it: in fewer columns, and with flags as texts. */
const work: Record<string, Row> = {
  APIMessages: {
    isTimeSheet: 'true',
    record: {
      id: 'clock-on',
      isTimeSheet: true,
      backgroundSyncStatusTS: 'pending',
      url: '/clockOn/',
      body: { At: '07:02' },
    },
    id: 'clock-on',
  },
  'Schedules-TimeSheet': {
    tarVEXId: 0,
    record: { id: 'morning', tarVEXId: 0, date: '2026-03-02', draft: true, jobcardBlocks: [{ id: 'b', hours: 2.5 }] },
    draft: 'true',
  },
  // Only the column holds the photo, and only the column says that the task was changed.
  Attachments: { id: 17, record: { id: 17, name: 'leak.jpg' }, url: 'data:image/jpeg;base64,/9j/4AAQ' },
  Tasks: { id: 'call', record: { id: 'call', projectID: 5, uploadStatus: 'noChanges' }, uploadStatus: 'needUpload' },
};

const upgraded: Record<string, Row> = {
  APIMessages: { id: 'clock-on', isTimeSheet: 1, backgroundSyncStatusTS: 'pending' },
  'Schedules-TimeSheet': { id: 'morning', date: '2026-03-02', draft: 1 },
  Attachments: { id: 17, url: 'data:image/jpeg;base64,/9j/4AAQ' },
  Tasks: { id: 'call', projectID: 5, uploadStatus: 'needUpload' },
};

/** Writes the database of an older version, whose file has no suffix. */
function leaveOlderStore(folder: string, tables: Record<string, Row>): void {
  mkdirSync(folder, { recursive: true });
  const db = new DatabaseSync(join(folder, 'MobileDB'));
  for (const [name, row] of Object.entries(tables)) {
    const values = Object.values(row).map(value => (typeof value === 'object' ? JSON.stringify(value) : value));
    db.exec(`CREATE TABLE "${name}" (${Object.keys(row)})`);
    db.prepare(`INSERT INTO "${name}" VALUES (${values.map(() => '?')})`).run(...values);
  }
  db.close();
}

test('an update of the app keeps what an older version had not sent yet', async ({
  page,
  phone,
  tenant,
  openApp,
  request,
  baseURL,
}) => {
  const { username, password } = SAMPLE_LOGIN;
  const client = { client_id: 'development', client_secret: 'development' };
  const login = await request.post(`/tenant/${tenant.name}/oauth2/token`, {
    data: { grant_type: 'password', username, password, ...client },
  });
  const { access_token: accessToken, refresh_token: refreshToken } = await login.json();
  const user = {
    appVersion: '9.0.20',
    employeeId: 21,
    isDefaultService: true,
    defaultCompany: { id: 0 },
    assignedCompanies: [],
    loginDetails: {
      defaultDomain: '.localhost',
      login: { username, password: '', userDefinedDomain: '', buildIdentifier: tenant.name },
    },
  };
  leaveOlderStore(join('.dev', `journeys-${new URL(baseURL!).port}`, phone.name!), {
    ...work,
    User: { id: 0, record: user },
    OAuthToken: { id: 0, record: { accessToken, refreshToken, tokenType: 'Bearer', expiresAt: 3600 } },
    LastRefreshDate: { id: 0, record: { serviceRefreshDate: '2026-03-01 16:00:00.000+10' } },
  });
  const appVersion = async () => (await phone.table('User'))[0].record.appVersion;

  // The first start is in a cellar.
  await phone.set({ online: false });
  await openApp();
  await page.waitForURL('**/service-tabs**');
  for (const [table, row] of Object.entries(upgraded)) {
    expect(await phone.table(table)).toEqual([expect.objectContaining({ ...row, record: work[table]['record'] })]);
  }
  await expect(page.locator('ion-toast')).toHaveCount(0);
  expect(await appVersion()).toBe('9.0.20');

  // The app is closed before there is a signal. Otherwise it may ask for the user, too, before it starts again.
  await page.goto('about:blank');
  await phone.set({ online: true });
  await openApp();
  await page.waitForURL('**/service-tabs**');
  expect(await appVersion()).toBe('11.0.0');
  expect(await tenant.requests({ path: 'currentUser' })).toHaveLength(1);

  const upgrades = async () =>
    (await phone.calls('CapacitorSQLite', 'executeSet')).filter(call => JSON.stringify(call).includes('RENAME')).length;
  const before = await upgrades();
  await openApp();
  await page.waitForURL('**/service-tabs**');
  expect(await upgrades()).toBe(before);
});
