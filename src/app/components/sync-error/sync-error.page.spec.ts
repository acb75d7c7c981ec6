import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { withServer, withoutLoader } from '../../../testing/server';
import { Asset } from '../../areas/assets/asset';
import { AssetDBService } from '../../areas/assets/asset-db.service';
import { AssetDetailsUpdate } from '../../areas/assets/asset-details-update';
import { AssetType } from '../../areas/assets/asset-type';
import { AssetTypeDBService } from '../../areas/assets/asset-type-db.service';
import { CostCenterAssetResults } from '../../areas/assets/cost-center-asset-results';
import { InvoicePayment } from '../../areas/billing/invoice-payment';
import { TimesheetEmployee } from '../../areas/company/timesheet-employee';
import { TimesheetEmployeesService } from '../../areas/company/timesheet-employees.service';
import { Job } from '../../areas/projects/job';
import { MobileStatusLog } from '../../areas/projects/mobile-status-log';
import { JobMaterialsService } from '../../areas/stock/job-materials.service';
import { Task } from '../../areas/tasks/task';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { ClockOnOffRecord } from '../../areas/time/clock-on-off-record';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, Schedule } from '../../areas/time/schedule';
import { AlertOptions, AlertService } from '../../base/basics/alert.service';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { fromServer } from '../../base/store/from-server';
import { SyncErrorPage } from './sync-error.page';

describe('SyncErrorPage', () => {
  let messages: ApiMessageDbService;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        { provide: NetworkService, useValue: { isOnline$: of(false) } },
        withoutLoader,
        // The technician is sure.
        { provide: AlertService, useValue: { present: ({ proceedHandler }: AlertOptions) => proceedHandler?.({}) } },
      ],
    });
    messages = TestBed.inject(ApiMessageDbService);
  });

  const schedule = (changes: Partial<Schedule> = {}) =>
    Object.assign(new Schedule(), {
      date: '2030-03-04',
      projectId: 12,
      associatedId: 121,
      scheduleType: SCHEDULE_JOB_TYPE,
      projectInfo: { companyId: 0, customerName: 'Ann Lee' },
      ...changes,
    });

  const time = { startTime: '2030-03-04 07:30', endTime: '2030-03-04 12:05' };

  async function queue(configuration: MessageConfiguration, changes: Partial<ApiMessage> = {}): Promise<void> {
    const type = configuration.entityType ?? 'schedule';
    const message = messages.populateObject(type, 'post', configuration)!;
    Object.assign(message, { backgroundSyncStatusTS: 'ignore', syncAttempts: 2, errMsg: 'Refused', ...changes });
    await messages.store(message, true);
  }

  async function open() {
    const fixture = TestBed.createComponent(SyncErrorPage);
    fixture.autoDetectChanges();
    const page: HTMLElement = fixture.nativeElement;
    await vi.waitFor(() => expect(page.textContent).toMatch(/data errors\.|because of these problems/));
    const cards = () => [...page.querySelectorAll('ion-card')];
    const buttons = () => [...page.querySelectorAll<HTMLElement>('ion-card ion-button')];
    return {
      texts: () => cards().map(card => card.innerHTML.replace(/(<[^>]*>|\s)+/g, ' ').trim()),
      tap: (name: string) =>
        buttons()
          .find(button => button.textContent!.trim() === name)!
          .click(),
    };
  }

  it('tells whose time was refused, and retries or discards what belongs to it along with it', async () => {
    const blocks = { jobcardBlocks: [time] as never };
    await queue({ entityObj: schedule(blocks) }, { timestamp: '2030-03-04 15:00:00.000' });
    const materials = {
      newItem: [{ tarVEXId: 41, itemName: 'Ball valve' }] as never,
      materialUsed: [
        { tarVEXId: 41, usedQty: 3, enterpriseQty: 1, storageDeviceId: 3 },
        { tarVEXId: 42, usedQty: 1, enterpriseQty: 1, storageDeviceId: 3 },
      ],
    };
    await queue({ entityObj: schedule(materials), entityType: 'stock-material' });
    await queue({ entityObj: schedule({ associatedId: 122 }), entityType: 'stock-material' });
    const { texts, tap } = await open();
    const shown =
      'Ann Lee (Job #12-121) Time entry: Start 7:30 am - Stop 12:05 pm 2 x Ball valve Refused 04/03/2030 3:00 pm';
    const other = expect.stringMatching(/^Ann Lee \(Job #12-122\) Refused .* Retry Discard upload$/);
    expect(texts()).toEqual([`${shown} Retry Discard upload`, other]);

    tap('Retry');
    const states = async () => (await messages.get()).map(one => [one.backgroundSyncStatusTS, one.syncAttempts]);
    await vi.waitFor(async () =>
      expect(await states()).toEqual([
        ['failed', 0],
        ['failed', 0],
        ['ignore', 2],
      ]),
    );
    await vi.waitFor(() => expect(texts()).toEqual([shown, other]));

    await messages.changeStored({}, message => (message.backgroundSyncStatusTS = 'archive'));
    (await open()).tap('Discard upload');
    await vi.waitFor(async () => expect(await messages.getCount()).toBe(1));
  });

  it('keeps the technician’s own materials if he discards time for a colleague', async () => {
    await queue({ entityObj: schedule({ jobcardBlocks: [time] as never, duplicateEmployeeID: 23 }) });
    await queue({ entityObj: schedule(), entityType: 'stock-material' });
    const { texts, tap } = await open();
    expect(texts()).toHaveLength(2);
    tap('Discard upload');
    await vi.waitFor(async () =>
      expect((await messages.get()).map(({ entityType }) => entityType)).toEqual(['stock-material']),
    );
  });

  it('names the colleague whose time was refused', async () => {
    await TestBed.inject(TimesheetEmployeesService).store([fromServer(TimesheetEmployee, { Id: 23, Name: 'Jack' })]);
    await queue({ entityObj: schedule({ jobcardBlocks: [time] as never, duplicateEmployeeID: 23 }) });
    expect((await open()).texts()).toEqual([expect.stringMatching(/^Ann Lee .* Jack Time entry: Start 7:30 am/)]);
  });

  it.each<[string, Partial<ApiMessage>, RegExp]>([
    ['is tried again by itself', { backgroundSyncStatusTS: 'failed' }, /[ap]m$/],
    ['meets an open job in the office', { errorCode: 215 }, /Retry$/],
    ['has become too old', { backgroundSyncStatusTS: 'archive' }, /Retry Discard upload$/],
  ])('offers the right buttons for what %s', async (_, changes, end) => {
    await queue({ entityObj: schedule({ scheduleType: SCHEDULE_ACTIVITY }) }, changes);
    const [text] = (await open()).texts();
    expect(text).toMatch(/^Ann Lee Refused/);
    expect(text).toMatch(end);
  });

  it('says why something waits that was never sent', async () => {
    await queue({ entityObj: schedule() }, { backgroundSyncStatusTS: 'archive', errMsg: '' });
    expect((await open()).texts()).toEqual([expect.stringContaining('Not sent for more than a week.')]);
  });

  it('names payments, clock times and notes, which belong to no schedule', async () => {
    const payment = { jobId: 12, invoiceNumber: 70, amount: 50, financeCharge: 0.75 };
    await queue({ entityObj: Object.assign(new InvoicePayment(), payment), entityType: 'payment' });
    await queue({
      entityObj: Object.assign(new ClockOnOffRecord(), { clockOffTime: '17:00' }),
      entityType: 'clock-on-off',
    });
    await queue({ entityObj: Object.assign(new Job(), { tarVEXId: 12 }), entityType: 'service-project' });
    const headings = (await open()).texts().map(text => text.replace(/ Refused .*/, ''));
    expect(headings).toEqual(['Payment (Job #12) Invoice #70: $50.75', 'Clock off', 'Notes (Job #12)']);
  });

  it('names the assets whose test or details were refused', async () => {
    const type = Object.assign(new AssetType(), { tarVEXId: 3, name: 'Extinguisher' });
    await TestBed.inject(AssetTypeDBService).store(type);
    const about = { assetTypeID: 3, walkOrder: 12, fields: [{ value: '' }, { value: 'L1-040' }, { value: 'Hall' }] };
    await TestBed.inject(AssetDBService).store(Object.assign(new Asset(), { id: 'a', tarVEXId: 901, ...about }));
    const results = (assets: object[]) =>
      new CostCenterAssetResults({ projectId: 12, assetCostCenterId: 121, companyId: 0, assets });
    await queue({ entityObj: results([{ ...about, testResult: 0 }]), entityType: 'assets-test', isPatchMsg: true });
    await queue({ entityObj: results(Array(7).fill({ tarVEXId: 901, testResult: 1 })), entityType: 'assets' });
    await queue({
      entityObj: new AssetDetailsUpdate({ id: 'a', assetID: 901 }),
      entityType: 'asset',
      isPatchMsg: true,
    });
    const name = '12. Extinguisher, L1-040, Hall';
    expect((await open()).texts().map(text => text.replace(/ Refused .*/, ''))).toEqual([
      `Assets (Job #12) ${name}: Failed`,
      `Assets (Job #12) ${Array(5).fill(`${name}: Passed`).join(' ')} + 2`,
      `Assets ${name}`,
    ]);
  });

  it('shows failed tasks, and every error even if one can’t be described', async () => {
    expect((await open()).texts()).toEqual([]);
    await queue({
      entityObj: new AssetDetailsUpdate({ id: 'a', assetID: 901 }),
      entityType: 'asset',
      isPatchMsg: true,
    });
    const log = Object.assign(new MobileStatusLog(), { projectId: 12, isQuote: true });
    await queue({ entityObj: log, entityType: 'mobile-status-log' });
    await queue({ entityObj: schedule(), entityType: 'stock-material' });
    vi.spyOn(TestBed.inject(JobMaterialsService), 'describe').mockRejectedValue(new Error('locked'));
    vi.spyOn(console, 'error').mockReturnValue();
    const failed = {
      id: 'a',
      subject: 'Order tiles',
      errorMessage: 'Task not found.',
      uploadStatus: 'ignore' as const,
    };
    await TestBed.inject(TasksDBService).store(Object.assign(new Task(), failed));
    expect((await open()).texts()).toEqual([
      expect.stringMatching(/^Assets .*Refused/),
      expect.stringMatching(/^Mobile status \(Quote #12\) Refused/),
      expect.stringMatching(/^Ann Lee \(Job #12-121\) Refused/),
      'Task Task ID: a TarVEX ID: Task title: Order tiles Task not found. Retry Discard upload',
    ]);
  });

  it('offers to try again, and doesn’t say that there are no errors, if they can’t be read', async () => {
    await queue({ entityObj: schedule() });
    vi.spyOn(messages, 'getFailedMessages').mockRejectedValueOnce(new Error('The database is locked'));
    vi.spyOn(console, 'error').mockReturnValue();
    const fixture = TestBed.createComponent(SyncErrorPage);
    fixture.autoDetectChanges();
    const page = fixture.nativeElement;
    const tryAgain = () => page.querySelector('load-failure ion-button');
    await vi.waitFor(() => expect(tryAgain()).toBeTruthy());
    expect(page.textContent).not.toContain('data errors.');

    tryAgain().click();
    await vi.waitFor(() => expect(page.textContent).toContain('Ann Lee'));
    expect(tryAgain()).toBeNull();
  });
});
