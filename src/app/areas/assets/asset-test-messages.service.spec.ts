import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { EntityType } from '../../base/basics/entity-type';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { MobileStatusLog } from '../projects/mobile-status-log';
import { ProjectAsset } from '../projects/project-asset';
import { ProjectDraftsService } from '../projects/project-drafts.service';
import { AssetMessagesService } from './asset-messages.service';
import { AssetTestMessagesService } from './asset-test-messages.service';
import { unsavedTestsOf } from './asset-test';
import { AssetService, EditedAsset } from './asset.service';
import { CostCenterAssetResults } from './cost-center-asset-results';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { TestOrigin } from './test-check';

const JOB = 7;
const COST_CENTRE = 71;
const SOMEBODY = 99;
const FAILED = { TestResult: 0, Notes: 'Hose cracked', TestedEmployeeID: SOMEBODY };

let assets: AssetService;
let messages: ApiMessageDbService;
let sender: TimeSheetAPIMessageService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true, getAppVersion: async () => '1' });
  TestBed.inject(AssetMessagesService);
  TestBed.inject(AssetTestMessagesService);
  assets = TestBed.inject(AssetService);
  messages = TestBed.inject(ApiMessageDbService);
  sender = TestBed.inject(TimeSheetAPIMessageService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

const wake = () => void sender.setIsMessageAvailable(true);
const states = async () => (await messages.get()).map(({ backgroundSyncStatusTS }) => backgroundSyncStatusTS);

/** On the phone, assets 1 to 3 are untested. */
describe.each([
  {
    generation: 'from 19.0 on',
    start: async () => {
      const table = TestBed.inject(CostCenterAssetsDBService);
      const record = (id: number, more = {}) => ({
        DepartmentAssetId: id,
        AssetID: id,
        ProjectId: JOB,
        DepartmentId: COST_CENTRE,
        ...more,
      });
      await table.updateLocalAssets(
        [1, 2, 3].map(id => record(id)),
        JOB,
        false,
        COST_CENTRE,
      );
      const find = async (ids: number[]) => table.get({ findIn: { tarVEXId: ids }, sortBy: ['tarVEXId'] });
      return {
        test: async (ids: number[], testResult: number, origin?: TestOrigin, notes = '') =>
          assets.submitAssetTestResult(
            0,
            (await find(ids)).map(place => Object.assign(place, { testResult, notes })),
            origin,
          ),
        answer: async (tests: Record<number, object>) =>
          (await nextRequest('/jobs/7/sections/0/costCenters/71/assets/?module=SE')).flush(
            Object.entries(tests).map(([id, test]) => record(Number(id), test)),
          ),
        unsavedIdOf: async (id: number) => unsavedTestsOf((await find([id]))[0]).at(-1)!,
        stored: async () =>
          (await find([1, 2, 3])).map(({ tarVEXId, testResult, notes }) => `${tarVEXId}:${testResult}${notes}`),
      };
    },
    question: '71/assets/?module=SE',
    end: '/assets/multiple/?module=AT',
    sent: ({ request }: TestRequest) =>
      request.body.map((test: ServerRecord) => `${test['DepartmentAssetId']}:${test['TestResult']}`),
  },
  {
    generation: 'before 19.0',
    start: async () => {
      const table = TestBed.inject(JobsService);
      const record = (tests: Record<number, object>) => {
        const Assets = Object.entries(tests).map(([Id, test]) => ({ Id: Number(Id), ...test }));
        return { Id: JOB, CompanyId: 0, Sections: { 1: { Departments: { [COST_CENTRE]: { Assets } } } } };
      };
      const untested = { TestResult: null, Notes: '' };
      const job = fromServer(Job, record({ 1: untested, 2: untested, 3: untested }));
      await table.store(job);
      const entries = () => job.getCostCenterAssets(COST_CENTRE);
      table.projectInfo = job;
      return {
        test: async (ids: number[], testResult: number, origin?: TestOrigin, notes = '') => {
          const tested = entries().filter(({ tarVEXId }) => ids.includes(tarVEXId));
          for (const entry of tested) Object.assign(entry, { testResult, notes });
          return origin?.isUnseen
            ? assets.submitBulkAssets(job, COST_CENTRE, tested)
            : assets.submitSingleAsset(job, COST_CENTRE, tested[0], origin);
        },
        answer: async (tests: Record<number, object>) =>
          (await nextRequest('/projects/7?module=SE&appVersion=1')).flush(record(tests)),
        unsavedIdOf: async (id: number) => unsavedTestsOf({ tarVEXId: id }, 'job', JOB, COST_CENTRE)[0],
        stored: async () => {
          const toText = (list: ProjectAsset[]) =>
            list.map(({ tarVEXId, testResult, notes }) => `${tarVEXId}:${testResult ?? -1}${notes}`);
          const stored = toText((await table.getBytarVEXId(JOB))!.getCostCenterAssets(COST_CENTRE));
          expect(toText(entries())).toEqual(stored);
          return stored;
        },
      };
    },
    question: 'appVersion=1',
    end: '/updateAssets/?module=AT',
    sent: ({ request }: TestRequest) =>
      request.body.Assets.map((asset: ServerRecord) => `${asset['AssetID']}:${asset['TestResults'].Result}`),
  },
])('$generation', ({ start, question, end, sent }) => {
  it('a bulk pass leaves out what others have tested or taken off, and shows it', async () => {
    const { test, answer, stored } = await start();
    await test([1, 2, 3], 1, { isUnseen: true });
    await answer({ 1: {}, 2: FAILED });
    const request = await nextRequest(end);
    expect(sent(request)).toEqual(['1:1']);
    request.flush(end.startsWith('/update') ? [] : {});
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(await stored()).toEqual(['1:1', '2:0Hose cracked']);
  });

  it('a bulk pass waits until the server answers, and is not sent if it has no asset left to pass', async () => {
    const { test, answer, stored } = await start();
    await test([3], 1, { isUnseen: true });
    refuse(await nextRequest(question), 500);
    await vi.waitFor(async () => expect(await states()).toEqual(['failed']));
    wake();
    await answer({ 1: {}, 2: {}, 3: FAILED });
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(await stored()).toEqual(['1:-1', '2:-1', '3:0Hose cracked']);
  });

  it('a failure goes out as it is, and a pass unless it would hide somebody else’s failure', async () => {
    const { test, answer, stored } = await start();
    await test([1], 0);
    (await nextRequest(end)).flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual([]));

    await test([2], 1);
    await answer({ 1: { TestResult: 0, TestedEmployeeID: 7 }, 2: FAILED, 3: {} });
    await vi.waitFor(async () => expect(await states()).toEqual(['archive']));
    const [{ id, errMsg }] = await messages.get();
    expect(errMsg).toContain('Somebody else has failed this asset');
    // The message goes out only when the technician retries it.
    await sender.autoRetryFailedMessages();
    expect(await states()).toEqual(['archive']);
    await messages.retryFailedMessages([id]);
    wake();
    await answer({ 1: {}, 2: FAILED, 3: {} });
    const request = await nextRequest(end);
    expect(sent(request)).toEqual(['2:1']);
    request.flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(await stored()).toEqual(['1:0', '2:1', '3:-1']);
  });

  it('a note on an untested asset gives way to what others have found', async () => {
    const { test, answer, stored } = await start();
    await test([2], -1);
    await answer({ 1: {}, 2: FAILED, 3: {} });
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(await stored()).toEqual(['1:-1', '2:0Hose cracked', '3:-1']);
  });

  it('a typed note waits for the technician if others have tested the asset meanwhile, and their test stays', async () => {
    const { test, answer, stored } = await start();
    const translate = vi.spyOn(TestBed.inject(TranslateService), 'instant');
    const untested = { testResult: -1, failurePoints: [], notes: '' };
    await test([2], -1, { shown: untested }, 'Room locked');
    for (const tests of [{ 2: FAILED }, { 2: { ...FAILED, TestedEmployeeID: 7 } }]) {
      await answer({ 1: {}, ...tests, 3: {} });
      await vi.waitFor(async () => expect(await states()).toEqual(['archive']));
      const [{ id, errMsg }] = await messages.get();
      expect(errMsg).toContain('without your note');
      expect(translate).toHaveBeenLastCalledWith(errMsg, { note: 'Room locked' });
      expect(await stored()).toEqual(['1:-1', '2:0Hose cracked', '3:-1']);
      await messages.retryFailedMessages([id]);
      wake();
    }
    // The server is asked again at every retry, and may fail.
    refuse(await nextRequest(question), 500);
    await vi.waitFor(async () => expect(await states()).toEqual(['failed']));

    // A new test is sent for itself.
    vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
    await test([2], 0, { shown: { testResult: 0, failurePoints: [], notes: 'Hose cracked' } }, 'Hose still cracked');
    expect(await messages.getCount()).toBe(2);
    const [message] = await messages.get();
    await sender.discard(message);
    expect(await stored()).toEqual(['1:-1', '2:0Hose still cracked', '3:-1']);
  });

  const refuseTwice = async () => {
    for (const state of ['failed', 'ignore']) {
      wake();
      refuse(await nextRequest(question), 403);
      await vi.waitFor(async () => expect((await states())[0]).toBe(state));
    }
  };

  it('a waiting note holds back no later test of its asset if the server refuses to list the assets', async () => {
    const { test, answer, stored } = await start();
    await test([2], -1, { shown: { testResult: -1, failurePoints: [], notes: '' } }, 'Room locked');
    await answer({ 1: {}, 2: FAILED, 3: {} });
    await vi.waitFor(async () => expect(await states()).toEqual(['archive']));
    const waking = vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
    await messages.retryFailedMessages(await messages.getIds({}));
    await test([2], 0, undefined, 'Leaks');
    waking.mockRestore();
    await refuseTwice();
    const request = await nextRequest(end);
    expect(sent(request)).toEqual(['2:0']);
    request.flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual(['ignore']));
    expect(await stored()).toEqual(['1:-1', '2:0Leaks', '3:-1']);
    // No draft is left, so that what others find there later shows.
    expect(await TestBed.inject(CostCenterAssetsDBService).getCount({ filters: { draft: 1 } })).toBe(0);
  });

  it('a bulk pass that was refused holds back no later result, only one that takes its pass back', async () => {
    const { test } = await start();
    const waking = vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
    await test([1, 2], 1, { isUnseen: true });
    await test([1], -1);
    await test([2], 0);
    waking.mockRestore();
    await refuseTwice();
    const request = await nextRequest(end);
    expect(sent(request)).toEqual(['2:0']);
    request.flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual(['ignore', 'pending']));
  });

  it('the technician may change a result without a tester if a page has shown it to him', async () => {
    const { test, answer } = await start();
    const shown = { testResult: 0, failurePoints: [], notes: 'Hose cracked' };
    const ofNobody = { ...FAILED, TestedEmployeeID: -1 };
    for (const [id, testResult] of [
      [1, 1],
      [2, -1],
    ]) {
      // He changes his mind before anything is sent: both tests were recorded over the server's test.
      const waking = vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
      await test([id], 1, { shown });
      await test([id], testResult, { shown: { ...shown, testResult: 1, notes: '' } });
      waking.mockRestore();
      wake();
      await answer({ [id]: ofNobody });
      const request = await nextRequest(end);
      expect(sent(request)).toEqual([`${id}:${testResult}`]);
      request.flush([]);
      await vi.waitFor(async () => expect(await states()).toEqual([]));
    }
  });

  it.each([
    [403, -1, 'Room locked'],
    [404, 1, ''],
    [500, 1, ''],
  ])(
    'what was recorded by hand goes out if the server answers the question with %d',
    async (status, testResult, notes) => {
      const { test, stored } = await start();
      await test([1], testResult, { shown: { testResult: -1, failurePoints: [], notes: '' } }, notes);
      // Without an answer the message waits.
      (await nextRequest(question)).error(new ProgressEvent('error'));
      (await nextRequest('currentUser/?module=CM&appVersion=')).error(new ProgressEvent('error'));
      await vi.waitFor(async () => expect(messages.inFlight.size).toBe(0));
      expect(await states()).toEqual(['pending']);
      wake();
      refuse(await nextRequest(question), status);
      // After a failure of the server, the question is asked once more.
      if (status === 500) {
        await vi.waitFor(async () => expect(await states()).toEqual(['failed']));
        wake();
        refuse(await nextRequest(question), status);
      }
      const request = await nextRequest(end);
      expect(sent(request)).toEqual([`1:${testResult}`]);
      request.flush([]);
      await vi.waitFor(async () => expect(await states()).toEqual([]));
      expect(await stored()).toEqual([`1:${testResult}${notes}`, '2:-1', '3:-1']);
    },
  );

  it('a test that is given up shows as untested until the server says what it has', async () => {
    const { test, answer, stored } = await start();
    await test([2], 1);
    await answer({ 2: FAILED });
    await vi.waitFor(async () => expect(await states()).toEqual(['archive']));
    const [message] = await messages.get();
    await sender.discard(message);
    expect(await stored()).toEqual(['1:-1', '2:-1', '3:-1']);
    await answer({ 1: {}, 2: FAILED, 3: {} });
    await vi.waitFor(async () => expect(await stored()).toEqual(['1:-1', '2:0Hose cracked', '3:-1']));
  });

  it('a bulk pass leaves out what others have failed while the messages before it were sent', async () => {
    const { test, answer, stored } = await start();
    const waking = vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
    await test([1], 1);
    await test([2, 3], 1, { isUnseen: true });
    waking.mockRestore();
    wake();
    await answer({ 1: {}, 2: {}, 3: {} });
    (await nextRequest(end)).flush([]);
    await answer({ 1: { TestResult: 1 }, 2: FAILED, 3: {} });
    const pass = await nextRequest(end);
    expect(sent(pass)).toEqual(['3:1']);
    pass.flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(await stored()).toEqual(['1:1', '2:0Hose cracked', '3:1']);
  });

  it('a bulk pass leaves out what is being tested anew', async () => {
    const { test, answer, stored, unsavedIdOf } = await start();
    await TestBed.inject(UnsavedInputService).keep(await unsavedIdOf(2), { testResult: 0 });
    await test([1, 2], 1, { isUnseen: true });
    const untested = { TestResult: null, Notes: '' };
    await answer({ 1: untested, 2: untested, 3: untested });
    const pass = await nextRequest(end);
    expect(sent(pass)).toEqual(['1:1']);
    pass.flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(await stored()).toEqual(['1:1', '2:-1', '3:-1']);
  });

  it('the server is asked once for all passes and notes that wait, and again for an asset that its answer lacks', async () => {
    const { test, answer } = await start();
    const shown = { testResult: -1, failurePoints: [], notes: '' };
    const waking = vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
    await test([1], 1);
    await test([2], -1, { shown }, 'Room locked');
    await test([3], 1);
    waking.mockRestore();
    wake();
    await answer({ 1: {}, 2: {} });
    for (const expected of ['1:1', '2:-1', '3:1']) {
      if (expected === '3:1') await answer({ 1: {}, 2: {}, 3: {} });
      const request = await nextRequest(end);
      expect(sent(request)).toEqual([expected]);
      request.flush([]);
    }
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });
});

describe('changed details before 19.0', () => {
  const LAST_TEST = '2030-02-03';
  const details = { displayOrder: 4, customFields: [], date: '2030-05-06' };
  const test = {
    testResult: 1,
    notes: 'Fine',
    testReading: [],
    failurePoints: [],
    tarVEXId: 2,
    costcenterId: COST_CENTRE,
  };
  const job = fromServer(Job, { Id: JOB, CompanyId: 0 });
  const submit = (more: object, origin?: TestOrigin) =>
    assets.submitSingleAsset(job, COST_CENTRE, { ...test, ...more } as unknown as EditedAsset, origin);

  it('go with the test that the server has by then, and with its date', async () => {
    await submit(details, { isRepeated: true });
    const Assets = [{ Id: 2, ...FAILED, LastTestDate: LAST_TEST }];
    (await nextRequest('appVersion=1')).flush({
      Id: JOB,
      Sections: { 1: { Departments: { [COST_CENTRE]: { Assets } } } },
    });
    const request = await nextRequest('/updateAssets/?module=AT');
    expect(request.request.body.Assets).toMatchObject([
      { DisplayOrder: 4, TestResults: { Result: 0, Notes: 'Hose cracked', Date: LAST_TEST } },
    ]);
    request.flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('go out although others have tested the asset that they leave untested', async () => {
    await submit({ ...details, testResult: null });
    const Assets = [{ Id: 2, ...FAILED, LastTestDate: LAST_TEST }];
    (await nextRequest('appVersion=1')).flush({
      Id: JOB,
      Sections: { 1: { Departments: { [COST_CENTRE]: { Assets } } } },
    });
    const request = await nextRequest('/updateAssets/?module=AT');
    expect(request.request.body.Assets).toMatchObject([{ DisplayOrder: 4, TestResults: { Result: 0 } }]);
    request.flush([]);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('go with the test that still waits', async () => {
    vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
    await submit({ testResult: 0, date: '2030-05-05' });
    await submit({ ...details, testResult: 1 }, { isRepeated: true });
    const [{ body }, ...others] = await messages.get();
    expect(others).toEqual([]);
    expect(body).toMatchObject({ Assets: [{ DisplayOrder: 4, TestResults: { Result: 0, Date: '2030-05-05' } }] });
  });
});

it('before 19.0, a failure on another cost centre of the job leaves the passes of this one alone', async () => {
  const waking = vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
  const job = fromServer(Job, { Id: JOB, CompanyId: 0 });
  const asset = { tarVEXId: 1, testReading: [], failurePoints: [], notes: '' } as unknown as EditedAsset;
  await assets.submitBulkAssets(job, COST_CENTRE, [{ ...asset, testResult: 1 }]);
  await assets.submitSingleAsset(job, COST_CENTRE + 1, { ...asset, testResult: 0 });
  waking.mockRestore();
  wake();
  (await nextRequest('appVersion=1')).flush({
    Id: JOB,
    Sections: { 1: { Departments: { [COST_CENTRE]: { Assets: [{ Id: 1 }] } } } },
  });
  for (const expected of [1, 0]) {
    const request = await nextRequest('/updateAssets/?module=AT');
    expect(request.request.body.Assets).toMatchObject([{ AssetID: 1, TestResults: { Result: expected } }]);
    request.flush([]);
  }
  await vi.waitFor(async () => expect(await states()).toEqual([]));
});

it.each<[string, EntityType, string, boolean]>([
  ['arrive while a test waits', 'assets-test', 'Mixer tap', false],
  ['wait with the tests in its record before 19.0', 'assets', 'Tap', true],
])('the office’s changes of a job %s', async (_, entityType, jobName, draft) => {
  TestBed.inject(ProjectDraftsService);
  const jobs = TestBed.inject(JobsService);
  await jobs.store(Object.assign(fromServer(Job, { Id: JOB, RequestNo: 'Tap' }), { draft: true }));
  vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
  const place = { companyId: 0, projectId: JOB, isQuote: false, assetCostCenterId: COST_CENTRE };
  const entityObj = new CostCenterAssetResults({ ...place, assets: [{ tarVEXId: 1, testResult: 1 }] });
  const status = new MobileStatusLog({ id: 'log', projectId: JOB, isQuote: false });
  await TestBed.inject(ApiMessageService).createMessage([
    { entityObj, entityType },
    { entityObj: status, entityType: 'mobile-status-log' },
  ]);
  const [, log] = await messages.get();
  for (const handler of TestBed.inject(MessageHandlersService).of(log)) await handler.succeeded?.(log, {});
  await messages.deleteById(log.id);
  expect(await jobs.getBytarVEXId(JOB)).toMatchObject({ draft });
  await jobs.updateAPIData([{ Id: JOB, RequestNo: 'Mixer tap' }], false, Job);
  expect(await jobs.getBytarVEXId(JOB)).toMatchObject({ jobName });
});

it('an answer that is faster than the store leaves no draft behind, and what others have found shows', async () => {
  const table = TestBed.inject(CostCenterAssetsDBService);
  const record = { DepartmentAssetId: 1, AssetID: 1, ProjectId: JOB, DepartmentId: COST_CENTRE };
  await table.updateLocalAssets([record], JOB, false, COST_CENTRE);
  const store = table.updateAssetTestResults.bind(table);
  for (const [testResult, origin, end, answer] of [
    [1, { isUnseen: true }, '71/assets/?module=SE', [{ ...record, ...FAILED }]],
    [0, undefined, '/assets/multiple/?module=AT', {}],
  ] as const) {
    const [place] = await table.get();
    vi.spyOn(table, 'updateAssetTestResults').mockImplementation(async tests => {
      (await nextRequest(end)).flush(answer);
      await new Promise(resolve => setTimeout(resolve, 50));
      await store(tests);
    });
    await assets.submitAssetTestResult(0, [Object.assign(place, { testResult })], origin);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(await table.get()).toMatchObject([{ testResult: 0, draft: 0 }]);
  }
});

it('a message with several assets that does not say how they were tested leaves out what others have tested', async () => {
  const test = { testResult: 1, notes: '', testReading: [], failurePoints: [] };
  const entityObj = new CostCenterAssetResults({
    companyId: 0,
    projectId: JOB,
    isQuote: false,
    assetCostCenterId: COST_CENTRE,
    assets: [
      { ...test, tarVEXId: 1 },
      { ...test, tarVEXId: 2 },
      { ...test, tarVEXId: 3, testResult: 0 },
      { ...test, tarVEXId: 0, id: 'new' },
    ],
  });
  await TestBed.inject(ApiMessageService).createMessage({ entityObj, entityType: 'assets' });
  const Assets = [{ Id: 1 }, { Id: 2, ...FAILED }, { Id: 3 }];
  (await nextRequest('appVersion=1')).flush({
    Id: JOB,
    Sections: { 1: { Departments: { [COST_CENTRE]: { Assets } } } },
  });
  const request = await nextRequest('/updateAssets/?module=AT');
  expect(request.request.body.Assets.map((asset: ServerRecord) => asset['AssetID'])).toEqual([1, 3, -1]);
  request.flush([]);
  await vi.waitFor(async () => expect(await states()).toEqual([]));
});
