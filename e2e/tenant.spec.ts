/*
 * Sends requests straight to the tenant server and checks both its answers and the state it keeps.
 * A hook gives each test a freshly reset tenant and an access token, held in module variables that
 * the helpers read at the moment of each call. Some helpers speak to the addresses the app uses,
 * others to development addresses that set up, script and inspect the tenant. A test that assigns
 * another tenant or token therefore redirects the calls that follow. Changes last until the next
 * reset, so the order of steps within a test matters.
 */
import { expect, test, type APIRequestContext } from '@playwright/test';
import { DAY, HARBOUR_CAFE, VALVE, VAN, harbourCafe } from './support/harbour-cafe.ts';

/** These tests send their requests to the tenant server themselves, as the app would. */
const CLIENT = { client_id: 'development', client_secret: 'development' };

/**
 * Playwright runs one test at a time in a worker process, so tests that run in parallel do not
 * overwrite each other's values.
 */
let request: APIRequestContext;
let tenant: string;
let accessToken: string;

test.beforeEach(async ({ request: context }, info) => {
  request = context;
  // The id differs for each test, which keeps tests in parallel workers from sharing a tenant.
  tenant = `server-${info.testId}`;
  await reset({});
  accessToken = (await (await logIn()).json()).access_token;
});

/**
 * Starts again from the sample data, so changes and settings from before are gone. Tokens outlast
 * it: tests go on with the one from the hook unless the overlay revokes it.
 */
const reset = (overlay: object) => request.put(`/dev/tenants/${tenant}`, { data: overlay });
const prepare = (answer: object) => request.post(`/dev/tenants/${tenant}/answers`, { data: answer });
const read = async (what: 'state' | 'requests') => (await request.get(`/dev/tenants/${tenant}/${what}`)).json();

/**
 * `body` is spread after the client's credentials, so a case can replace the secret with a wrong
 * one.
 */
const token = (body: object) => request.post(`/tenant/${tenant}/oauth2/token`, { data: { ...CLIENT, ...body } });
const logIn = (password = 'plumber') => token({ username: 'sam', password, grant_type: 'password' });

/**
 * Whatever the last argument holds besides `headers` goes into `X-Additional-Info`, which is how a
 * test passes `messageId` and `idempotencyKey`. The given headers come last and can replace the
 * standard ones.
 */
function ask(method: string, route: string, data?: object, { headers = {}, ...info }: any = {}) {
  return request.fetch(`/tenant/${tenant}/api/mobile/v1.0/companies/${route}`, {
    method,
    data,
    headers: {
      Authorization: `Bearer ${accessToken}`,
      'X-Additional-Info': JSON.stringify({ appVersion: '11.0.0', module: 'SA', ...info }),
      ...headers,
    },
  });
}
const get = (route: string, headers = {}) => ask('GET', route, undefined, { headers });

test('only the right user, password, client and refresh token get tokens', async () => {
  // "constructor" is a name that every plain JavaScript object inherits. A careless lookup would
  // find such a user, whose missing password equals the missing one in the request. The third case
  // offers an access token where a refresh token belongs.
  const cases = [
    [
      { username: 'sam', password: 'wrong', grant_type: 'password' },
      401,
      'invalid_grant',
      'Invalid username and password combination',
    ],
    [
      { username: 'constructor', grant_type: 'password' },
      401,
      'invalid_grant',
      'Invalid username and password combination',
    ],
    [{ refresh_token: accessToken, grant_type: 'refresh_token' }, 400, 'invalid_grant', 'Invalid refresh token'],
    [{ client_secret: 'wrong' }, 401, 'invalid_client', 'The client credentials are invalid'],
  ] as const;
  for (const [body, status, error, error_description] of cases) {
    const answer = await token(body);
    expect([answer.status(), await answer.json()]).toEqual([status, { error, error_description }]);
  }
});

test('a token serves its own tenant until it expires or is revoked', async () => {
  // The hook keeps only the access token, so a second login is needed to get a refresh token.
  const { refresh_token } = await (await logIn()).json();
  const refresh = () => token({ refresh_token, grant_type: 'refresh_token', state: '' });
  const user = '0/currentUser/?module=CM&appVersion=11.0.0';
  expect((await get(user)).status()).toBe(200);

  // Revokes the access tokens issued so far. The refresh token still works, and the access token
  // it brings is accepted.
  await reset({ settings: { revoked: ['access'] } });
  expect((await get(user)).status()).toBe(401);
  accessToken = (await (await refresh()).json()).access_token;
  expect((await get(user)).status()).toBe(200);

  const own = tenant;
  // The helpers build their addresses from `tenant`, so this sends the same valid token to another
  // tenant. The name must be put back before the next reset.
  tenant += '-other';
  expect((await get(user)).status()).toBe(401);
  tenant = own;

  // With a lifetime of zero even the token of a new login has expired by the time it is used.
  await reset({ settings: { revoked: ['refresh'], tokenLifetime: 0 } });
  expect((await refresh()).status()).toBe(400);
  accessToken = (await (await logIn()).json()).access_token;
  expect((await get(user)).status()).toBe(401);
});

test('a list comes page by page, then only what has changed since the local time the app names', async () => {
  // With five to a page, the twelve customers make pages of 5, 5 and 2.
  await reset({ settings: { pageSize: 5 } });
  const first = await get('0/customers/?module=SA');
  const third = await get('0/customers/?module=SA&page=3');
  expect(first.headers()['result-pages']).toBe('3');
  expect([(await first.json()).length, (await third.json()).length]).toEqual([5, 2]);

  // Turns "Wed Dec 30 2026 10:22:33 GMT+1000" into "Wed, 30 Dec 2026 10:22:33 GMT".
  const [day, month, date, year, time] = new Date().toString().split(' ');
  // The hour is local although the header says GMT. A server that took the label at its word would
  // be off by the whole time zone, ten hours in the example.
  const since = { 'If-Modified-Since': `${day}, ${date} ${month} ${year} ${time} GMT` };
  expect(await (await get('0/customers/?module=SA', since)).json()).toEqual([]);

  // The overlay names only the phone number, yet the family name is still there below: members are
  // merged into the sample record with this id, and the record then counts as changed.
  await reset({ customers: { 201: { Phone: '07 5550 0199' } } });
  const changed = await (await get('0/customers/?module=SA', since)).json();
  expect(changed).toMatchObject([{ Id: 201, FamilyName: 'Walsh', Phone: '07 5550 0199' }]);
});

test('companies get their own records and what they share', async () => {
  const ids = async (route: string) => (await (await get(route)).json()).map(({ Id }: { Id: number }) => Id);
  const unshared = { IsMultiCompany: true, SharedCustomers: false };
  await reset({ settings: { severalCompanies: true }, config: { Settings: { Company: unshared } } });

  const [plumbing, gas] = [await ids('1/customers/?module=SA'), await ids('2/customers/?module=SA')];
  // Both lists together must equal the full list, so no customer may be missing or appear in both
  // companies. `sort()` compares as text, which is right only for ids with the same number of
  // digits.
  expect([...plumbing, ...gas].sort()).toEqual((await read('state')).customers.map(({ Id }: { Id: number }) => Id));
  expect(gas).toHaveLength(3);
  expect(await ids('1/setup/securitygroup/?module=CM')).toEqual([5, 6]);
  // A company that does not exist is refused, not answered with an empty list.
  expect((await get('3/customers/?module=SA')).status()).toBe(403);
});

test('one address gives the whole catalogue, its images, or what a technician browses', async () => {
  // Images have no part number, so they show up by their id.
  const find = async (query: string) =>
    (await (await get(`0/catalogs/?module=SA${query}`)).json()).map(({ PartNo, Id }: any) => PartNo ?? Id);
  expect(await find('')).toHaveLength(26);
  expect(await find('&loadAttachments=true')).toEqual([3010, 3014]);
  expect(await find('&onlineCatalog=true&groupId=601&loadPage=1&search=')).toEqual(['CU-15', 'CU-20']);
  // PF-E15 is absent from the listing of group 601 above, yet a search within the group finds it,
  // so a search reaches further than the listing. Upper and lower case make no difference.
  expect(await find('&onlineCatalog=true&groupId=601&loadPage=1&search=ELBOW')).toEqual(['PF-E15']);
  expect(await find('&onlineCatalog=true&groupId=&loadPage=1&search=elbow')).toEqual(['PF-E15', 'PVC-B100']);
});

test('a time card takes the place of the one before, until the payroll is locked', async () => {
  // Gives undefined once the job has no schedule left, which the end of this test relies on.
  const find = async () =>
    (await (await get('0/schedules/?module=TS')).json()).find(({ ProjectId }: any) => ProjectId === 1004);
  const { Id, Date, AssociatedId, Blocks } = await find();
  expect(Blocks).toMatchObject([{ IsJobCard: false }]);
  const card = { ProjectID: 1004, ScheduleType: 3, JobCardDepID: AssociatedId, AssociateID: AssociatedId };
  // Each end time becomes a block that starts at 08:00. `more` is spread last, so it can change
  // the project or the cost centre, or add a technician.
  const send = async (times: string[], more = {}) => {
    const cardBlocks = times.map(end => ({ StartTime: `${Date} 08:00`, EndTime: `${Date} ${end}`, LabourType: 31 }));
    return (
      await ask('POST', '0/jobCards/?module=TS', { ...card, JobCardDate: Date, Blocks: cardBlocks, ...more })
    ).json();
  };
  // Two blocks are sent, then one. Had the second card been added to the first, three recorded
  // blocks would remain instead of one.
  await send(['09:00', '10:00']);
  expect(await send(['11:30'])).toBe(Id);
  // The server sends the times of some schedules with seconds.
  const recorded = { EndTime: `${Date} 11:30:00`, Hours: 3.5, LabourTypeName: 'Normal time' };
  // The planned block takes over the recorded time, so both run from 08:00 to 11:30, which is 3.5
  // hours, and differ only in `IsJobCard`.
  expect((await find()).Blocks).toMatchObject([false, true].map(IsJobCard => ({ ...recorded, IsJobCard })));
  // Time for another technician goes to his own schedule.
  expect(await send(['09:00'], { DuplicateEmployeeID: 22 })).not.toBe(Id);

  // An unknown job and an unknown cost centre have their own codes. The error stands in the body,
  // so the status is not looked at.
  expect((await send([], { ProjectID: 9 })).errors[0].code).toBe(216);
  expect((await send([], { JobCardDepID: 9 })).errors[0].code).toBe(102);
  // A card without blocks takes away the recorded time and the plan it replaced, which leaves
  // nothing of this schedule.
  await send([]);
  expect(await find()).toBeUndefined();
  // The reset brings the schedule back and locks the payroll up to and including its day.
  await reset({ payrollLockedUntil: Date });
  const locked = Blocks.map((block: any) => ({ ...block, StartTime: `${Date} 07:30`, EndTime: `${Date} 09:30` }));
  // The refused card changes nothing: the answer names the existing schedule with 07:30 to 09:30,
  // not the 12:00 that was sent.
  expect(await send(['12:00'])).toMatchObject({ isPayRollLocked: true, scheduleID: Id, Schedule: { Blocks: locked } });
});

test('planned time stays until a time card overlaps it, or empties it', async () => {
  const find = async () =>
    (await (await get('0/schedules/?module=TS')).json()).find(({ ProjectId }: any) => ProjectId === 1006);
  const { Date: JobCardDate, AssociatedId } = await find();
  // Sends a card and sums up the blocks that the schedule has afterwards, such as "08:00
  // recorded". The slice takes hours and minutes out of "2026-03-02 08:00:00", so seconds do not
  // matter. Undefined means that the schedule is gone.
  const send = async (...times: [string, string][]) => {
    const Blocks = times.map(([from, to]) => ({
      StartTime: `${JobCardDate} ${from}`,
      EndTime: `${JobCardDate} ${to}`,
    }));
    const card = { ProjectID: 1006, ScheduleType: 3, JobCardDepID: AssociatedId, AssociateID: AssociatedId };
    await ask('POST', '0/jobCards/?module=TS', { ...card, JobCardDate, Blocks });
    return (await find())?.Blocks.map(
      ({ StartTime, IsJobCard }: any) => `${StartTime.slice(11, 16)}${IsJobCard ? ' recorded' : ''}`,
    );
  };
  // The plan has blocks at 08:00 and 13:30. The card overlaps the first and replaces it. It ends
  // exactly when the second begins, which is no overlap, so that one stays.
  expect(await send(['08:00', '13:30'])).toEqual(['08:00', '08:00 recorded', '13:30']);
  // The empty card removes the recorded time with its planned twin, but not the block at 13:30,
  // which no card has touched.
  expect(await send()).toEqual(['13:30']);
  expect(await send(['15:00', '16:00'])).toEqual(['15:00', '15:00 recorded', '13:30']);
  // Ending at 14:00, the card now overlaps the block at 13:30, which disappears.
  expect(await send(['08:00', '14:00'])).toEqual(['08:00', '08:00 recorded']);
  await reset({});
  // Here nothing was recorded before, and the empty card clears the whole plan.
  expect(await send()).toBeUndefined();
  // Some servers may delete the planned time that a card leaves out.
  await reset({ dropsPlans: true });
  // The block at 13:30 is dropped although the card ends at 09:00, long before it.
  expect(await send(['08:00', '09:00'])).toEqual(['08:00', '08:00 recorded']);
});

test('what a technician reports as used is gone from the van', async () => {
  const { schedules } = await read('state');
  const today = schedules.find(({ ProjectId }: any) => ProjectId === 1004);
  const card = { ProjectID: 1004, JobCardDepID: 10041, JobCardDate: today.Date, ScheduleType: 3 };
  const report = (ItemID: number, Used: number) =>
    ask('POST', '0/updateJobCard/?module=SE', { ...card, Materials: [{ ItemID, StorageID: 3, Used }] });
  await report(3022, 1);
  // Reports add up. 1.1 + 2.2 is 3.3000000000000003 in floating point, and the exact comparison
  // with 3.3 below passes only if the server rounds the sum.
  await report(3001, 1.1);
  const { Project, Schedule } = await (await report(3001, 2.2)).json();
  const { Materials } = Project.Sections['10040'].Departments['10041'];
  // One was required and one is used, so 1 - 1 = 0 are still needed.
  expect(Materials[0]).toMatchObject({ Required: 1, UpdatedRequired: 0 });
  // Material that nobody had planned is listed, too.
  expect(Materials.at(-1)).toMatchObject({ ItemName: 'Copper tube 15 mm', Required: 0 });
  expect(Schedule.MaterialsUsed.at(-1)).toEqual({ StockItemID: 3001, StorageDeviceID: 3, Quantity: 3.3 });
  const stock = await (await get('0/stock/?module=SE')).json();
  // The item has two rows of stock, and the report names only one storage, number 3.
  const left = stock.filter(({ ID }: any) => ID === 3022).map(({ InStock }: any) => InStock);
  expect(left).toEqual([1, 15]);
});

test('the answer to a card that is finished for an invoice contains what the invoice needs', async () => {
  const card = { ProjectID: HARBOUR_CAFE, JobCardDepID: 501, JobCardDate: DAY, ScheduleType: 3 };
  const Materials = [{ ItemID: VALVE, StorageID: VAN, Used: 3 }];
  // Resets before each card, because material reported twice would be counted twice. The reset
  // also brings the settings that the case needs.
  const finish = async (settings: object, more = {}) => {
    await reset({ ...harbourCafe(), settings });
    return (await ask('POST', '0/updateJobCard/?module=SE', { ...card, Materials, isInvoicing: 1, ...more })).json();
  };
  const answer = await finish({});
  // Five of the ten are still required. This card used 3 of the other five, so 2 were gone before
  // it.
  expect(answer).toMatchObject({ IsJobFullyInvoiced: false, AccountingCategories: [{ Id: 1 }, { Id: 2 }] });
  expect(answer.Project.Sections[500].Departments[501].Materials).toMatchObject([
    { ItemID: VALVE, Required: 10, UpdatedRequired: 5 },
  ]);
  expect(answer.SalesJob).toBeUndefined();
  // `SalesJob` comes only with this version of the mobile API; the answer above, without the
  // setting, has none.
  expect((await finish({ mobileAPIVersion: '11.0' })).SalesJob).toMatchObject({ Id: HARBOUR_CAFE });
  expect(Object.keys(await finish({}, { isInvoicing: 0 }))).toEqual(['Project', 'Schedule']);
});

test('customers, their sites and contracts are found by a part of their name', async () => {
  // Appends with "&", so the route must already contain a "?".
  const find = async (route: string) => (await get(`0/${route}&loadPage=1&module=SE`)).json();
  const cafe = { id: 207, customerID: 207, customerFullName: 'Banksia Café', isCompany: true, isCustomer: true };
  const contract = { ...cafe, id: 306, customerFullName: 'Banksia Café - Yearly maintenance', isCustomer: false };
  // A contract is listed beside its customer, under both names joined, and is told apart by
  // `isCustomer`.
  expect(await find('searchCustomers/?search=banksia')).toEqual([cafe, contract]);
  // The escape is a capital É in UTF-8, so case is ignored for accented letters, too.
  expect(await find('searchSites/?clientID=207&search=CAF%C3%89')).toEqual([{ id: 507, name: 'Banksia Café' }]);
  expect(await find('searchSites/?clientID=201&search=caf')).toEqual([]);
  expect(await (await get('0/customers/companies/207?module=SE')).json()).toMatchObject({
    CompanyName: 'Banksia Café',
  });
  // Customer 207 is a company and is not found among the individuals.
  expect((await get('0/customers/individuals/207?module=SE')).status()).toBe(404);

  await reset({ settings: { mobileAPIVersion: '11.0' } });
  // With this version contracts are no longer among the results.
  expect(await find('searchCustomers/?search=banksia')).toEqual([cafe]);
  const [first, second] = [1, 2].map(page => get(`0/searchCustomers/?search=&loadPage=${page}&module=SE`));
  // Twelve customers fit on the first page, so the second is empty and tells the app to stop.
  expect([(await (await first).json()).length, await (await second).json()]).toEqual([12, []]);
});

test('audits come whole or not at all, and what was answered stands on the job', async () => {
  const lists = await (await get('0/audits/?module=SE')).json();
  const ids = (list: string) => lists[list].map(({ Id }: { Id: number }) => Id);
  expect(ids('AuditsTree')).toEqual([8100, 8110, 8111, 8112, 8113, 8114, 8115, 8116, 8200, 8210, 8211]);
  // An option carries the id of the question it belongs to, which is why ids repeat: 8111 has two
  // options, 8114 has three.
  expect(ids('AuditQuestionOptions')).toEqual([8111, 8111, 8112, 8112, 8114, 8114, 8114, 8115, 8115, 8211, 8211]);
  expect(lists.AuditQuestionNodes[2]).toMatchObject({ Id: 8114, Subfolders: [8113] });
  // Nothing can have changed since a date so far ahead, so the lists come back empty.
  const later = { 'If-Modified-Since': 'Wed, 30 Dec 2099 10:22:33 GMT' };
  expect((await (await get('0/audits/?module=SE', later)).json()).AuditsTree).toEqual([]);

  const Results = [{ ResultType: 'node', NodeType: 'category', ID: 8110 }];
  const completion = { Audit: 8100, AuditType: 2, BeforeAfter: 1, Date: '2030-01-01', Status: 20, Results };
  const answer = { JobID: 1005, DepartmentSectionId: 10051, IsQuote: false };
  const post = (more: object) =>
    ask('POST', '0/audits/?module=SE', { ...answer, JSACompletions: [{ ...completion, Categories: [8110] }], ...more });
  expect((await post({})).ok()).toBe(true);
  // The job does not exist. Code 216 is the one that a time card for an unknown job gets as well.
  expect((await (await post({ JobID: 1 })).json()).errors[0].code).toBe(216);
  const job = (await read('state')).jobs.find(({ Id }: { Id: number }) => Id === 1005);
  // The audit is stored under its category, 8110, not under 8100. The request names no employee,
  // so 21 can only come from the user who is logged in.
  expect(job.Audits).toMatchObject([{ auditId: 8110, beforeAfter: 1, employeeId: 21, status: 20 }]);
});

test('what is done on assets stands wherever the app reads them', async () => {
  // Appends `module` directly, so the route has to end in "?" or "&".
  const list = async (route: string) => (await get(`0/${route}module=AT`)).json();
  const costCentre = 'jobs/1008/sections/0/costCenters/10081/assets/';
  const Fields = [{ fieldID: 31, name: 'Room', value: 'Roof', searchValue: 'roof' }];
  const boiler = { LocationID: 512, AssetTypeID: 3, WalkOrder: 14, Fields };

  const made = await ask('POST', '0/assets/?module=AT&projectId=1008&isQuote=0&departmentId=10081', boiler);
  // The new asset has two ids: its own, and one for its place in the cost centre, which the test
  // result below refers to.
  const { Id, DepartmentAssetID: DepartmentAssetId } = await made.json();
  const litres = { fieldID: 32, name: 'Litres', value: '400', searchValue: '400' };
  // The patch names only the new field. "Room" must survive it, as the custom fields checked below
  // contain both.
  await ask('PATCH', `0/assets/${Id}?module=AT`, { WalkOrder: 3, Fields: [litres] });
  const test = { DepartmentAssetId, ServiceLevelID: 2, TestResult: 0, TestReadings: [{ id: 5, value: '48' }] };
  await ask('PATCH', `0/${costCentre}multiple/?module=AT`, [test]);
  const TestResults = { Result: 1, Notes: '', TestReadings: [{ ID: 1, Result: '44' }], FailurePoints: [] };
  // An asset that the app has created itself has -1 as `AssetID` and a local `ID` for recognising
  // it in the answer.
  const details = { ID: 'local', AssetTypeID: 1, DisplayOrder: 15, Fields: [{ ID: 11, Value: 'Kitchen' }] };
  const Assets = [
    { AssetID: 901, TestResults },
    { AssetID: -1, TestResults, ...details },
  ];
  const update = { ProjectID: 1008, IsQuote: false, JobCardDepID: 10081, Assets };
  const answer = await ask('POST', '0/updateAssets/?module=AT', update);
  // The answer pairs the local id with the one the server has given, here the next after `Id`. An
  // asset that the server already knew has no local id to return.
  expect(await answer.json()).toEqual([
    { ID: '', tarVEXID: 901 },
    { ID: 'local', tarVEXID: Id + 1 },
  ]);

  const places = await list(`${costCentre}?`);
  expect(await list('departmentAssets/?isWeek=1&')).toEqual(expect.arrayContaining(places));
  // Leaves the three assets that have been tested; the others in the cost centre have no result
  // yet.
  expect(places.filter(({ TestResult }: any) => TestResult >= 0)).toMatchObject([
    { AssetID: 901, TestResult: 1, TestReadings: [{ value: '44' }, { value: '' }] },
    { AssetID: Id, TestResult: 0, WalkOrder: 3, CustomFields: [...Fields, litres], TestReadings: [{ value: '48' }] },
    { AssetID: Id + 1, TestResult: 1, CustomFields: [{ name: 'Room', value: 'Kitchen' }] },
  ]);
  expect(await list('assets/?locationIDs=512&useModifiedDate=0&')).toHaveLength(12);
  // The result 0 that was sent above reads "Fail" in the history.
  expect(await list(`assetHistory/${Id}?offset=1&`)).toMatchObject([
    { JobID: 1008, JobName: 'Thermostatic mixing valves, yearly test', TestResult: 'Fail' },
  ]);
  const job = (await read('state')).jobs.find(({ Id }: { Id: number }) => Id === 1008);
  expect(job.Sections['10080'].Departments['10081'].Assets).toHaveLength(places.length);
  // Asset 1 is unknown and cannot be added to the cost centre.
  expect((await ask('POST', `0/${costCentre}?module=AT`, { AssetID: 1 })).status()).toBe(422);
});

test('a photo of a job is listed, shown, renamed and deleted by its key', async () => {
  const list = async (query: string) => (await get(`0/attachments/?${query}&module=SE`)).json();
  const ofJob = 'quote=false&siteID=501&projectID=1004';
  const before = await list(ofJob);
  expect(before.AttachmentIds).toEqual({ jobs: [1004], sites: [501] });
  expect(before.Attachments.map(({ Type }: { Type: string }) => Type)).toEqual(['jobs', 'sites']);

  const photo = { ID: 1004, Type: 'jobs', FileName: 'leak.jpg', AttachmentFolderId: null };
  expect((await ask('POST', '0/attachments/?module=SE', { ...photo, Base64: '' })).status()).toBe(422);
  // `TmpName` is the key under which the photo is viewed, renamed and deleted from here on.
  const { TmpName } = await (await ask('POST', '0/attachments/?module=SE', { ...photo, Base64: 'TGVhaw==' })).json();
  expect(await (await get(`0/attachmentView/?module=CM&tempName=${TmpName}`)).text()).toBe('Leak');
  const changed = { ID: 1004, Type: 'jobs', FileName: 'tap.jpg', TmpName };
  expect(await (await ask('PATCH', '0/attachments/multiple/?module=SE', changed)).json()).toEqual({ TmpName });
  expect((await list('isweek=1')).Attachments.at(-1)).toMatchObject({ Name: 'tap.jpg', TempName: TmpName });
  const job = await (await get('0/projects/1004?module=SE')).json();
  // The job names the same file with other members than the list does: `FileName` and
  // `TmpFileName` instead of `Name` and `TempName`.
  expect(job.Attachments.at(-1)).toMatchObject({ FileName: 'tap.jpg', TmpFileName: TmpName, CanDelete: true });

  const older = `0/attachments/multiple/?ProjectId=1004&IsQuote=false&TmpName=${TmpName}&module=SE`;
  // The elements are awaited one after the other, so the second request finds the photo already
  // deleted.
  expect([(await ask('DELETE', older)).status(), (await ask('DELETE', older)).status()]).toEqual([204, 404]);
  expect(await list(ofJob)).toEqual(before);
});

test('a task that was made on a phone is listed for its job, and only for the technician who does it', async () => {
  const ids = async (query: string) =>
    (await (await get(`0/tasks/?${query}&module=SE`)).json()).map((task: { TaskID: number }) => task.TaskID);
  const mine = 'isweek=1&quote=0';
  expect(await ids(mine)).toEqual([401, 402, 403, 404]);
  const task = { ProjectType: 0, CategoryID: 1, ProjectNo: 1004, StatusID: 2, Subject: 'Order a valve' };
  const dates = { StartDate: '2030-01-01', DueDate: '2030-01-02' };
  const post = (more: object) =>
    ask('POST', '0/tasks/?module=SE', { ...task, ...dates, AssignedEmployeeIDs: [22], ...more });
  expect(await (await post({})).json()).toEqual({ TaskID: 405 });
  // Job 1004 exists, but with the other project type the number leads nowhere.
  expect((await (await post({ ProjectType: 1 })).json()).errors[0].code).toBe(216);
  // The list of a job contains tasks of other technicians, too. The new one is assigned to 22, so
  // it stays out of the user's own list.
  expect(await ids('jobID=1004&isweek=1&quote=false')).toEqual([401, 405]);
  expect(await ids(mine)).not.toContain(405);

  expect((await ask('PATCH', '0/tasks/405?module=SE', { StatusID: 8, Progress: 100 })).status()).toBe(204);
  const stored = (await read('state')).tasks.at(-1);
  // Only a `StatusID` was sent; the server derives the text "Closed" from it.
  expect(stored).toMatchObject({ CategoryId: 1, Status: 'Closed', Progress: 100, Subject: 'Order a valve' });
});

test('a quote that is posted comes back with its prices, in Service too, and becomes a job', async () => {
  const Address = { Address: '1 Creek Lane', City: 'Manly', State: 'QLD', PostalCode: '4179', Country: 'Australia' };
  const post = async (route: string, body: object) => (await ask('POST', `0/${route}?module=SA`, body)).json();
  const { Id: CustomerId } = await post('customers/individuals/', { GivenName: 'Ann', FamilyName: 'Lee', Address });
  const { Id: SiteId } = await post('sites/', { Name: 'Creek Lane', Address });
  const { schedules } = await read('state');
  // Uses the day of an existing visit, so that the run sheet can be asked for the same date later.
  const DueDate = schedules.find(({ ProjectId }: any) => ProjectId === 1004).Date;
  const option = {
    CostCenter: 102,
    Name: 'New tank',
    Type: 'Primary',
    Catalogs: [{ StockItem: 3020, Total: { Qty: 1 } }],
    OneOffs: [{ Type: 'Labour', Description: 'Old tank away', SellPrice: 60, SalesTaxCode: 1, Total: { Qty: 2 } }],
  };
  const quote = {
    CustomerId,
    SiteId,
    MembershipId: -1,
    Description: 'Hot water',
    DueDate,
    TechnicianId: 21,
    SalespersonId: 21,
  };
  const { Id, Sections } = await post('quotes/', { ...quote, Sections: [{ Description: '', CostCenters: [option] }] });

  const costCentre = `quotes/${Id}/sections/${Sections[0].Id}/costCenters/${Sections[0].CostCenters[0].Id}`;
  const { Id: line } = await post(`${costCentre}/labors/`, { LaborType: 71, Total: { Qty: 1 } });
  // Sets the quantity to 2 and does not add to the 1 from before; the total below counts two
  // units.
  await ask('PATCH', `0/${costCentre}/labors/${line}?module=SA`, { Total: { Qty: 2 } });
  const refused = await ask('POST', `0/${costCentre}/catalogs/?module=SA`, { StockItem: 1, Total: { Qty: 1 } });
  // The unknown stock item is refused and must not add to the price.
  expect((await refused.json()).errors[0].code).toBe(156);

  const { Quotes } = await (await get(`0/runsheet/?Date=${DueDate}&module=SA`)).json();
  const stored = Quotes.find((one: any) => one.Id === Id);
  expect(stored).toMatchObject({
    Description: 'Hot water',
    CustomerDetails: { Id: CustomerId, IsSitesAvailable: true },
  });
  // The tank for 1240, two one-offs at 60 and two units of labour at 118 make 1240 + 120 + 236 =
  // 1596.
  expect(stored.Sections[0].CostCenters[0].Totals.TaxExc).toBe(1240 + 2 * 60 + 2 * 118);
  const inService = await (await get(`0/projects/${Id}?quotes=true&module=SE`)).json();
  expect(inService).toMatchObject({
    Notes: 'Hot water',
    SiteName: 'Creek Lane',
    CustomerName: 'Ann Lee',
    SalespersonName: 'Sam Taylor',
  });
  // Service keeps sections and cost centres as objects with their ids as keys, where Sales has
  // arrays.
  expect(inService.Sections[Sections[0].Id].Departments[Sections[0].CostCenters[0].Id]).toMatchObject({
    Materials: [{ PartNo: 'EHW-250', Required: 1, UpdatedRequired: 1 }],
    Totals: { totals: 1240 + 2 * 60 + 2 * 118 },
  });

  await post('attachments/', { ID: Id, Type: 'quotes', FileName: 'tank.jpg', Base64: 'VGFuaw==' });
  // An option that the customer has declined.
  await post(`quotes/${Id}/sections/${Sections[0].Id}/costCenters/`, {
    CostCenter: 1,
    Name: 'Softener',
    Type: 'Optional',
  });
  const job = await post(`quotes/${Id}/convert/`, {});
  // Only the primary option goes into the job; the optional one stays behind.
  expect(job.Sections[0].CostCenters.map(({ Name }: any) => Name)).toEqual(['New tank']);
  const files = await (await get(`0/attachments/?quote=false&siteID=${SiteId}&projectID=${job.Id}&module=SE`)).json();
  // The file was attached to the quote and is now found under the job.
  expect(files.Attachments).toMatchObject([{ Name: 'tank.jpg' }]);
  const { Jobs, Quotes: others } = await (await get(`0/runsheet/?Date=${DueDate}&module=SA`)).json();
  expect(Jobs.map((one: any) => one.Id)).toContain(job.Id);
  // Once converted, the quote leaves the run sheet and the job stands there in its place.
  expect(others.map((one: any) => one.Id)).not.toContain(Id);
});

test('an idempotency key does its work once, though its first answer was lost', async () => {
  const log = { action: 'create_job', module: 'SE' };
  const sent = (idempotencyKey: string) =>
    ask('POST', '0/mobileActivityLogs/', log, { messageId: 'm', idempotencyKey });

  await prepare({ method: 'POST', path: 'mobileActivityLogs', drop: 'before' });
  // Both plans fit the same path and are used up in the order in which they were made, one request
  // each.
  await prepare({ method: 'POST', path: 'mobileActivityLogs', drop: 'after' });
  await expect(sent('first')).rejects.toThrow();
  // The first connection broke before the request took effect, so nothing is logged.
  expect((await read('state')).activityLogs).toEqual([]);
  await expect(sent('first')).rejects.toThrow();
  // The second attempt did the work but lost its answer. The third has the same key, so it gets
  // its 204 without a second entry.
  expect((await sent('first')).status()).toBe(204);
  expect((await read('state')).activityLogs).toEqual([log]);

  await sent('second');
  expect((await read('state')).activityLogs).toEqual([log, log]);
  const posts = (await read('requests')).filter(({ path }: { path: string }) => path.includes('mobileActivityLogs'));
  // The request that was dropped before it took effect has no status. The one dropped afterwards
  // has 204, although the client never saw it.
  expect(posts.map(({ status }: { status: number }) => status)).toEqual([null, 204, 204, 204]);
  expect(posts[0]).toMatchObject({
    method: 'POST',
    path: '/api/mobile/v1.0/companies/0/mobileActivityLogs/',
    body: log,
  });
});

test('a browser learns of a dropped connection and does not repeat the request by itself', async ({ page }) => {
  // Opens a page of the server first, so that the script below sends its requests from the same
  // origin.
  await page.goto('/');
  // Empties the list of requests, which would otherwise still hold the login from the hook and
  // spoil the count at the end.
  await reset({});
  await prepare({ path: 'token', drop: 'after' });
  const statuses = await page.evaluate(async url => {
    const post = () =>
      new Promise<number>(resolve => {
        const call = new XMLHttpRequest();
        // `onloadend` fires after a failure as well as after an answer. A broken connection leaves
        // the status at 0.
        call.onloadend = () => resolve(call.status);
        call.open('POST', url);
        call.send('{}');
      });
    return [await post(), await post()];
  }, `/tenant/${tenant}/oauth2/token`);
  expect(statuses).toEqual([0, 401]);
  // A silent repeat by the browser would show up as a third request.
  expect(await read('requests')).toHaveLength(2);
});

test('prepared answers come as often as asked, then the real one', async () => {
  await prepare({ path: 'config', times: 2, status: 500, body: { message: 'down' }, delay: 50 });
  const answers = [];
  // Asks one at a time, so that the answers are counted off in a known order.
  for (let at = 0; at < 3; at++) answers.push((await get('0/config/?module=CM')).status());
  expect(answers).toEqual([500, 500, 200]);
});

test('a language, a device and a payment are stored, and a wrong language or payment is refused', async () => {
  const profile = (PreferredLanguage: string) => ({ UserProfile: { PreferredLanguage } });
  expect((await ask('PATCH', '0/employees/21', profile('de_DE'))).status()).toBe(204);
  expect(await (await get('0/currentUser/?module=CM')).json()).toMatchObject({ PreferredLanguage: 'de_DE' });

  const refused = await ask('PATCH', '0/employees/21', profile('xx_XX'));
  expect([refused.status(), await refused.json()]).toEqual([
    422,
    {
      errors: [{ code: 0, message: 'This language is unknown.' }],
      _metadata: { description: 'This language is unknown.' },
    },
  ]);

  await ask('POST', '0/registerDevice/?module=CM', { EmployeeID: 21, Token: 'one' });
  await ask('PATCH', '0/registerDevice/multiple/?module=CM', { EmployeeID: 21, OldToken: 'one', NewToken: 'two' });
  // The new token takes the place of the old one, so the employee still has a single device.
  expect((await read('state')).devices).toEqual([{ EmployeeID: 21, Token: 'two' }]);

  const payment = { InvoiceID: 70, Amount: 88.5, PaymentType: 'Cash', JobID: 1004, Date: '2026-03-02' };
  await ask('POST', '0/payment/?module=IV', payment);
  expect((await ask('POST', '0/payment/?module=IV', { ...payment, JobID: 9 })).status()).toBe(422);
  // The payment for the unknown job 9 was refused and has left no trace.
  expect((await read('state')).payments).toEqual([payment]);
});
