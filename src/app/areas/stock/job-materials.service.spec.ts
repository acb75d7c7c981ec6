import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { ConfigService } from '../../base/server/config.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogueItem } from '../prices/catalogue-item';
import { Job } from '../projects/job';
import { Schedule } from '../time/schedule';
import { JobMaterialsService } from './job-materials.service';
import { MaterialGroup, toGroups } from './material-lines';
import { StockItem } from './stock-item';
import { StorageDevice } from './storage-device';
import { StorageDevicesService } from './storage-devices.service';

const ELBOW = 3003;
const TAPE = 3024;
const COST_CENTRE = 10041;
const WAREHOUSE = 1;
const VAN = 3;

const jobNeeding = (...materials: ServerRecord[]) =>
  fromServer(Job, {
    Id: 1004,
    CompanyId: 2,
    Sections: { 10040: { Departments: { [COST_CENTRE]: { Materials: materials } } } },
  });
const elbows = (Required: number) => ({
  ItemID: ELBOW,
  ItemName: 'Elbow',
  Type: 1,
  Required,
  UpdatedRequired: Required,
});
const stockItem = (ID: number, StorageDeviceID: number) => fromServer(StockItem, { ID, Name: 'Item', StorageDeviceID });

let jobMaterials: JobMaterialsService;
let job: Job;
let schedule: Schedule;
let groups: MaterialGroup[];
let day = 0;

beforeEach(async () => {
  const sender = { setIsMessageAvailable: vi.fn(), autoRetryFailedMessages: async () => undefined };
  TestBed.configureTestingModule({
    providers: [withSqlite(), { provide: TimeSheetAPIMessageService, useValue: sender }],
  });
  jobMaterials = TestBed.inject(JobMaterialsService);
  await TestBed.inject(UserService).update({ storageDevice: { id: VAN } });
  const devices = [
    { ID: WAREHOUSE, Name: 'Warehouse', IsDefault: true, CompanyID: 2 },
    { ID: VAN, Name: 'Van 3', CompanyID: 2 },
  ];
  await TestBed.inject(StorageDevicesService).updateAPIData(devices, false, StorageDevice);
  await startDay(jobNeeding(elbows(10)));
});

const openCard = async () => (groups = toGroups(await jobMaterials.getStockMaterial(job, schedule)));
const add = (item: StockItem | CatalogueItem, quantity: number) =>
  jobMaterials.addItemToMaterials(item, quantity, schedule, groups, job.companyId);
const linesOf = ({ storageDevice }: MaterialGroup) =>
  storageDevice.map(({ storageName, materialUsed }) => [storageName, materialUsed]);
const reports = async () =>
  (await TestBed.inject(ApiMessageDbService).get()).map(({ body }) =>
    (body as ServerRecord)['Materials'].map(({ Used }: ServerRecord) => Used),
  );

async function startDay(on = job): Promise<void> {
  job = on;
  const Date = `day ${++day}`;
  schedule = fromServer(Schedule, { Date, ProjectId: job.tarVEXId, AssociatedId: COST_CENTRE, ScheduleType: 3 });
  await openCard();
}

async function submit(): Promise<void> {
  await jobMaterials.createStockMaterialMessage(schedule, { companyId: job.companyId });
  schedule = new Schedule(structuredClone({ ...schedule }));
  await jobMaterials.saveMaterials(job, schedule, { saveProject: async () => undefined });
  await openCard();
}

describe('what is still needed of ten elbows', () => {
  const actions: Record<string, (quantity: number) => unknown> = {
    van: quantity => jobMaterials.addOne(groups[0].itemOfGroup, quantity, schedule, groups[0]),
    warehouse: quantity => add(stockItem(ELBOW, WAREHOUSE), quantity),
    plus: () => jobMaterials.addOne(groups[0].itemOfGroup, undefined, schedule, groups[0]),
    minus: () => jobMaterials.subOne(groups[0].itemOfGroup, schedule, groups[0]),
    submit,
    nextDay: () => startDay(),
  };

  it.each([
    ['is less by what is counted', 'plus, plus, plus, minus', 8, []],
    ['is all again when none was used after all', 'van 3, van 0', 10, []],
    ['is nothing when more are used', 'van 12', 0, []],
    ['is less by what was used on earlier days', 'van 2, submit, nextDay, van 3, van 1, submit', 7, [[2], [1]]],
    ['is less once by what was submitted earlier that day', 'van 2, submit, van 5, submit', 5, [[2], [3]]],
    ['is less by what every device gave', 'van 3, warehouse 2', 5, []],
    [
      'is less by what every device gave after the next visit, too',
      'van 3, warehouse 2, submit, plus, submit',
      4,
      [
        [3, 2],
        [1, 0],
      ],
    ],
    ['does not grow when what is submitted is counted down', 'van 3, submit, van 1, minus, submit', 7, [[3], [0]]],
    ['does not grow by a negative count', 'van 3, van -4', 10, []],
    ['is exact in parts of a metre', 'van 1.1, submit, van 3.3, submit', 6.7, [[1.1], [2.2]]],
  ])('%s', async (_, deeds, needed, reported) => {
    for (const action of deeds.split(', ')) {
      const [name, quantity] = action.split(' ');
      await actions[name](Number(quantity));
    }
    expect(groups[0].materialRequiredByGroup).toBe(needed);
    await openCard();
    expect(groups[0].materialRequiredByGroup).toBe(needed);
    expect(await reports()).toEqual(reported);
  });
});

describe('an item that is added', () => {
  it('is counted on the line of its storage device, if there is one', async () => {
    await add(stockItem(ELBOW, WAREHOUSE), 2);
    await add(stockItem(ELBOW, VAN), 0.1);
    await jobMaterials.subOne(groups[0].storageDevice[0], schedule, groups[0]);
    await jobMaterials.subOne(groups[0].storageDevice[0], schedule, groups[0]);
    await add(stockItem(ELBOW, VAN), 0.2);
    expect(linesOf(groups[0])).toEqual([
      ['Warehouse', 0],
      ['Van 3', 0.3],
    ]);
  });

  it('takes over the line of a device that nothing was taken from', async () => {
    jobMaterials.addOne(groups[0].itemOfGroup, 0, schedule, groups[0]);
    await add(stockItem(ELBOW, WAREHOUSE), 4);
    await openCard();
    expect(linesOf(groups[0])).toEqual([['Warehouse', 4]]);
  });

  it('joins the materials of the cost centre once, though work past midnight submits it twice', async () => {
    await add(fromServer(CatalogueItem, { Id: TAPE, Name: 'Tape', PartNo: 'TST' }), 2);
    await add(stockItem(TAPE, WAREHOUSE), 1);
    expect(linesOf((await openCard())[1])).toEqual([
      ['Van 3', 2],
      ['Warehouse', 1],
    ]);
    const secondDay = Object.assign(new Schedule(structuredClone({ ...schedule })), { materialUsed: [] });
    await submit();
    schedule = secondDay;
    await submit();
    const materials = jobMaterials.getMaterials(job, COST_CENTRE);
    expect(materials.map(({ itemName, required }) => [itemName, required])).toEqual([
      ['Elbow', 10],
      ['Tape', 0],
    ]);
    expect(schedule.getNewItem()).toEqual([]);
  });
});

it('counting down tells an item that was never added from one that is already reported', async () => {
  const countDown = () => jobMaterials.subOne(groups[0].itemOfGroup, schedule, groups[0]);
  expect(countDown()).toBeUndefined();
  jobMaterials.addOne(groups[0].itemOfGroup, undefined, schedule, groups[0]);
  await submit();
  expect(countDown()).toBe(false);
});

it('materials are reported once, though the app was stopped before it stored the schedule', async () => {
  const report = () =>
    jobMaterials.createStockMaterialMessage(new Schedule(structuredClone({ ...schedule })), { companyId: 2 });
  jobMaterials.addOne(groups[0].itemOfGroup, 3, schedule, groups[0]);
  await report();
  jobMaterials.addOne(groups[0].itemOfGroup, 4, schedule, groups[0]);
  await report();
  expect(await reports()).toEqual([[3], [1]]);
});

it('materials that could not be queued are a failure', async () => {
  vi.spyOn(TestBed.inject(ApiMessageDbService), 'storeMessages').mockRejectedValue('The disk is full');
  await expect(jobMaterials.createStockMaterialMessage(schedule, {})).rejects.toBe('The disk is full');
});

it.each<[string, unknown, boolean, number, number | null]>([
  ['is the technician’s own', { id: VAN }, false, 2, VAN],
  ['is their own in whatever form it was stored', '3', false, 2, VAN],
  ['is otherwise that of the project’s company', {}, false, 2, WAREHOUSE],
  ['is missing if that company has none', {}, false, 4, null],
  ['is otherwise that of any company if they share their defaults', undefined, true, 4, WAREHOUSE],
])('the default device %s', async (_, own, sharedDefaults, companyId, device) => {
  await TestBed.inject(UserService).update({ storageDevice: own as User['storageDevice'] });
  const company = { isMultiCompany: true, sharedDefaults };
  await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
  expect(await jobMaterials.getDefaultStorageId(companyId)).toBe(device);
});

it('the scope of works lists what is billed, then what isn’t, without pre-builds and what is no material', () => {
  const material = { Type: 1, Billable: true, Required: 10 };
  job = jobNeeding(
    { ...material, ItemName: 'Free', Billable: false },
    { ...material, ItemName: 'Partly free', preBuildQTY: 0.1, NonBillable: 0.2 },
    { ...material, ItemName: 'In a pre-build', preBuildQTY: 10 },
    { ...material, ItemName: 'Labour', Type: 4 },
  );
  const rows = () => jobMaterials.getScopeOfWorkMaterials(job, COST_CENTRE);
  expect(rows().map(({ itemName, required, billable }) => [itemName, required, billable])).toEqual([
    ['Partly free', 9.7, true],
    ['Free', 10, false],
    ['Partly free', 0.2, false],
  ]);
  expect(rows()).toEqual(rows());
});
