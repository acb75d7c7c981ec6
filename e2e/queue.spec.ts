import { randomUUID } from 'node:crypto';
import { inDays, SAM } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { button, logIn, startWork } from './support/login.ts';
import { openSettings } from './support/menu.ts';
import { publish, sentMessages, wakeQueue, type Change } from './support/queue.ts';

const TODAY = inDays(0);
const JOB = 1007;
const COST_CENTRE = 10071;
const SITE = 509;

const clockOn = (time: string): Change => ({
  type: 'clock-on-off',
  record: { id: randomUUID(), clockOnTime: `${TODAY} ${time}`, clockOffTime: null, defaultCompanyId: 0 },
});

/** Two hours on a job that nobody had planned for today. */
const schedule = {
  id: randomUUID(),
  date: TODAY,
  projectId: JOB,
  associatedId: COST_CENTRE,
  scheduleType: 3,
  projectInfo: { companyId: 0, customerName: 'Ellen Walsh' },
  jobcardBlocks: [{ startTime: `${TODAY} 07:30`, endTime: `${TODAY} 09:30`, labourTypeId: 31, isJobCard: true }],
  draft: true,
  server: [{ times: [], notes: ['', '', ''] }],
};
const time: Change = { type: 'schedule', record: schedule, table: 'Schedules-TimeSheet' };

/** One change of every kind that goes out in the background, with the request that it becomes. */
const everyKind = (): [Change, string][] => {
  const job = { companyId: 0, companyID: 0, projectId: JOB, projectID: JOB, isQuote: false };
  const place = { ...job, costcenterID: COST_CENTRE, assetCostCenterId: COST_CENTRE };
  const photo = { uuID: randomUUID(), id: JOB, type: 'jobs', name: 'leak.jpg', uploading: 1, moduleName: 'SE' };
  const boiler = { id: randomUUID(), locationID: SITE, assetTypeID: 1, walkOrder: 1, fields: [], draft: 1 };
  const status = { ...job, costCenterId: COST_CENTRE, statusId: 11, date: `${TODAY} 07:20:00`, jobCardDate: TODAY };
  const payment = { jobId: JOB, companyId: 0, invoiceNumber: 70, amount: 88, paymentType: 'Cash', date: TODAY };
  const answers = {
    Audit: 8110,
    AuditType: 2,
    BeforeAfter: 1,
    Date: TODAY,
    Categories: [8110],
    Status: 20,
    Results: [],
  };
  const tested = { tarVEXId: 901, serviceLevelID: 1, testResult: 1, notes: '', startDate: TODAY };
  return [
    [
      { type: 'attachments', record: { ...photo, url: 'data:image/jpeg;base64,TGVhaw==' }, table: 'Attachments' },
      'POST attachments/',
    ],
    [clockOn('07:00'), 'POST clockOnOff/'],
    [{ type: 'mobile-status-log', record: { id: randomUUID(), ...status } }, 'POST mobileStatusLogs/'],
    [time, 'POST jobCards/'],
    [{ type: 'stock-material', record: schedule, otherData: { companyId: 0 } }, 'POST updateJobCard/'],
    [{ type: 'project-logs', record: { ...job, employeeID: SAM, message: 'Called' } }, 'POST projectLogs/'],
    [
      { type: 'service-project', record: { tarVEXId: JOB, ...job, jobNotes: 'Done', hasNotesChanged: true } },
      `PATCH jobs/${JOB}`,
    ],
    [{ type: 'site', record: { id: `${SITE}`, tarVEXId: JOB, companyId: 0, siteNotes: 'Dog' } }, `PATCH sites/${SITE}`],
    [
      {
        type: 'audits',
        record: {
          id: randomUUID(),
          tarVEXId: JOB,
          companyId: 0,
          costCenterId: COST_CENTRE,
          auditComplitionData: [answers],
        },
      },
      'POST audits/',
    ],
    [{ type: 'payment', record: { id: randomUUID(), ...payment } }, 'POST payment/'],
    [
      { type: 'tasks', record: { id: randomUUID(), tarVEXId: 401, companyID: 0, statusID: 5, progress: 50 } },
      'PATCH tasks/401',
    ],
    [{ type: 'asset', record: { id: randomUUID(), ...place, assets: [boiler] } }, 'POST assets/'],
    [
      { type: 'costcenter-asset', record: { id: randomUUID(), ...place, assetID: 901 } },
      `POST jobs/${JOB}/sections/0/costCenters/${COST_CENTRE}/assets/`,
    ],
    [{ type: 'assets', record: { ...place, assets: [tested] } }, 'POST updateAssets/'],
    [
      { type: 'assets-test', record: { ...place, assets: [{ ...tested, tarVEXId: 9901 }] } },
      `PATCH jobs/${JOB}/sections/0/costCenters/${COST_CENTRE}/assets/multiple/`,
    ],
  ];
};

test('what is done without a signal outlasts a restart, and arrives once each and in order', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork();
  await phone.set({ online: false });
  const changes = everyKind();
  await publish(page, ...changes.map(([change]) => change));
  await expect.poll(async () => (await phone.table('APIMessages')).length).toBe(changes.length);
  expect(await sentMessages(tenant)).toEqual([]);

  await page.reload();
  await expect(page.locator('ion-menu-button:visible')).toBeVisible();
  const waiting = await phone.table('APIMessages');
  expect(waiting).toHaveLength(changes.length);
  await phone.set({ online: true });
  await expect(async () => {
    await wakeQueue(page);
    expect(await phone.table('APIMessages')).toEqual([]);
  }).toPass();

  const sent = await sentMessages(tenant);
  expect(sent.map(({ method, path }) => `${method} ${path.replace('/api/mobile/v1.0/companies/0/', '')}`)).toEqual(
    changes.map(([, request]) => request),
  );
  expect(sent.map(({ id }) => id)).toEqual(waiting.map(({ id }) => id));
  expect(new Set(sent.map(({ key }) => key)).size).toBe(changes.length);

  const { schedules, attachments } = await tenant.state();
  const [here] = (await phone.table('Schedules-TimeSheet')).filter(({ id }) => id === schedule.id);
  const there = schedules.find(({ ProjectId, Date }: any) => ProjectId === JOB && Date === TODAY);
  expect([here.tarVEXId, here.draft]).toEqual([there.Id, 0]);
  const photo = (await phone.table('Attachments')).find(({ record }) => record.name === 'leak.jpg');
  expect([photo?.tempName, photo?.uploading]).toEqual([attachments.at(-1).TempName, 0]);
});

test('what was booked though its answer got lost is booked once', async ({ page, phone, tenant, openAtWork }) => {
  await openAtWork();
  // The first refresh of the agenda sends failed messages again at once, so the test waits for it first.
  await expect.poll(async () => (await tenant.requests()).map(({ path }) => path).join()).toContain('serviceAgenda');
  await tenant.answer({ path: 'clockOnOff', drop: 'after' });
  await publish(page, clockOn('07:00'));
  await expect.poll(async () => (await sentMessages(tenant)).length).toBe(1);
  // The app tries again by itself.
  await expect.poll(async () => phone.table('APIMessages')).toEqual([]);

  const [first, second, ...others] = await sentMessages(tenant);
  expect([first.id, first.key]).toEqual([second.id, second.key]);
  expect(others).toEqual([]);
  expect((await tenant.state()).clockTimes).toHaveLength(1);
});

test('time that the office refused can be sent again or discarded', async ({ page, phone, tenant, openAtWork }) => {
  const card = (name: string) => page.locator('page-sync-error ion-card').filter({ hasText: name });
  const refuse = (code: number, times: number) =>
    tenant.answer({ path: 'jobCards', times, status: 422, body: { errors: [{ code }] } });
  await openAtWork();
  // The first refresh of the agenda sends failed messages again at once, so the test waits for it first.
  await expect.poll(async () => (await tenant.requests()).map(({ path }) => path).join()).toContain('serviceAgenda');
  await refuse(216, 1);
  await publish(page, time);
  await expect.poll(async () => (await phone.table('APIMessages'))[0]?.backgroundSyncStatusTS).toBe('ignore');
  await refuse(216, 1);
  await refuse(215, 2);
  const other = { ...schedule, id: randomUUID(), projectId: 1004, associatedId: 10041 };
  const projectInfo = { companyId: 0, customerName: 'The Old Wharf' };
  await publish(page, { ...time, record: { ...other, projectInfo } });

  const states = async () => (await phone.table('APIMessages')).map(one => one.backgroundSyncStatusTS);
  await expect.poll(states).toEqual(['ignore', 'ignore']);
  await openSettings(page);
  await page.getByText('View data errors').click();
  const gone = card('Ellen Walsh (Job #1007-10071)');
  await expect(gone).toContainText('Time entry: Start 7:30 am - Stop 9:30 am');
  await expect(gone).toContainText('This job/quote is not found or does not exist in tarVEX.');
  const locked = card('The Old Wharf');
  await expect(locked).toContainText('This job/quote is currently opened by another user. Please try again later.');
  await expect(locked.getByText('Discard upload')).toBeHidden();

  await gone.getByText('Discard upload').click();
  await button(page, 'Discard').click();
  await expect(gone).toHaveCount(0);
  await locked.getByText('Retry').click();
  await expect(page.getByText("You don't have any data errors.")).toBeVisible();
  const { schedules } = await tenant.state();
  const recorded = schedules.filter(
    ({ Date, Blocks }: any) => Date === TODAY && Blocks.some((one: any) => one.IsJobCard),
  );
  expect(recorded.map(({ ProjectId }: any) => ProjectId)).toEqual([1004]);
});

test('one photo that never gets through holds back nothing else, and can be given up', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  await openApp();
  await startWork(page, tenant);
  await tenant.answer({ path: 'attachments/', method: 'POST', times: 99, status: 504 });
  const photo = { uuID: randomUUID(), id: JOB, type: 'jobs', name: 'leak.jpg', uploading: 1, moduleName: 'SE' };
  const upload = { ...photo, url: 'data:image/jpeg;base64,TGVhaw==' };
  await publish(page, { type: 'attachments', record: upload, table: 'Attachments' }, clockOn('07:00'), time);
  const waiting = async () =>
    (await phone.table('APIMessages')).map(one => `${one.entityType} ${one.backgroundSyncStatusTS}`);
  await expect.poll(waiting, { timeout: 30_000 }).toEqual(['attachments ignore']);

  await openSettings(page);
  await page.getByText('View data errors').click();
  const card = page.locator('page-sync-error ion-card').filter({ hasText: 'leak.jpg' });
  await card.getByText('Discard upload').click();
  await button(page, 'Discard').click();
  await expect(page.getByText("You don't have any data errors.")).toBeVisible();
});

test('time that is refused because the payroll is closed is shown until the technician taps "OK"', async ({
  page,
  tenant,
  openApp,
}) => {
  await openApp();
  await startWork(page, tenant);
  await tenant.reset({ payrollLockedUntil: TODAY });
  await publish(page, time);
  const message = page.locator('ion-alert');
  await expect(message).toContainText('Time not accepted');
  await expect(message).toContainText('Ellen Walsh');
  await expect(message).toContainText('07:30 am - 09:30 am');
  await button(page, 'OK').click();
  await expect(message).toHaveCount(0);
});

test.describe('an expired session', () => {
  test.beforeEach(async ({ page, phone, tenant, openAtWork }) => {
    await openAtWork();
    await phone.set({ online: false });
    await publish(page, clockOn('07:00'), clockOn('12:00'));
    await expect.poll(async () => (await phone.table('APIMessages')).length).toBe(2);
    await tenant.reset({ settings: { revoked: ['access', 'refresh'] } });
    await phone.set({ online: true });
    await wakeQueue(page);
    await expect(page.getByText('Sorry, your session has expired.')).toBeVisible();
  });

  test('costs the technician none of his work', async ({ page, phone, tenant }) => {
    await logIn(page, tenant);
    await expect.poll(async () => phone.table('APIMessages'), { timeout: 25_000 }).toEqual([]);
    const { clockTimes } = await tenant.state();
    expect(clockTimes.map(({ ClockOnTime }: any) => ClockOnTime)).toEqual([`${TODAY} 07:00`, `${TODAY} 12:00`]);
  });

  test('never sends his work for somebody else, who is warned before a login deletes it', async ({
    page,
    phone,
    tenant,
  }) => {
    const question = page.locator('ion-alert');
    const logInAsPriya = () => logIn(page, tenant, { username: 'priya', password: 'apprentice' });
    await logInAsPriya();
    await expect(question).toContainText("This phone holds somebody else's work that was never sent.");
    await question.getByRole('button', { name: 'Cancel' }).click();
    await expect(question).toHaveCount(0);
    expect(await phone.table('APIMessages')).toHaveLength(2);

    await logInAsPriya();
    await question.getByRole('button', { name: 'Log in all the same' }).click();
    await expect(page).toHaveURL(/service-agenda/);
    expect(await phone.table('APIMessages')).toEqual([]);
    expect((await tenant.state()).clockTimes).toEqual([]);
  });
});
