import { TestBed } from '@angular/core/testing';
import { SAM } from '../../../../../dev/tenant/sample/company';
import { Fate, Field } from '../../../../testing/field';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { TimesheetEmployee } from '../../../areas/company/timesheet-employee';
import { TimesheetEmployeesService } from '../../../areas/company/timesheet-employees.service';
import { Customer } from '../../../areas/customers/customer';
import { Site } from '../../../areas/customers/site';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PrebuildItemService } from '../../../areas/prices/prebuild-item.service';
import { Job } from '../../../areas/projects/job';
import { JobsService } from '../../../areas/projects/jobs.service';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { ToastService } from '../../../base/basics/toast.service';
import { Company } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { NewJobSender } from './new-job-sender.service';
import { NewJob } from './new-job.service';

const [MAINTENANCE, HOT_WATER, DRAINAGE] = [101, 102, 103];

let field: Field;
let job: NewJob;

const begin = async (customer: ServerRecord = {}, site: ServerRecord = {}) => {
  await job.start(false);
  job.customer = fromServer(Customer, { Id: 201, ...customer });
  await job.setSite(fromServer(Site, { Id: 501, ...site }));
};
const sent = () => field.tenant.requests.filter(({ method, path }) => method === 'POST' && path.endsWith('/jobs/'));

beforeEach(async () => {
  field = new Field();
  field.start();
  await field.logIn();
  vi.spyOn(TestBed.inject(LoadingService), 'present').mockResolvedValue();
  await TestBed.inject(UserService).update({
    name: 'Sam Taylor',
    assignedCostCenters: [MAINTENANCE, HOT_WATER],
    defaultCompany: { id: 0, serviceDefaultCostCentreId: MAINTENANCE },
    assignedCompanies: [{ id: 2, serviceDefaultCostCentreId: HOT_WATER } as Company],
  });
  const costCentres = [MAINTENANCE, HOT_WATER, DRAINAGE].map(Id =>
    fromServer(SetupCostCenter, { Id, Name: `No. ${Id}` }),
  );
  await TestBed.inject(SetupCostCentersService).store(costCentres);
  job = TestBed.runInInjectionContext(() => new NewJob());
});

it.each([
  ['the customer’s cost centre', HOT_WATER, HOT_WATER],
  ['the technician’s if the customer’s is not his', DRAINAGE, MAINTENANCE],
])('begins with %s', async (_, ServiceJobCostCenterId, expected) => {
  await begin({ ServiceJobCostCenterId });
  expect(job.costCenters).toMatchObject([{ setupCostCenterTarVEXId: expected, name: `No. ${expected}` }]);
});

it('taxes as the site says, or else the customer', async () => {
  await begin({ PartTaxCodeId: 3, LabourTaxCodeId: 4 }, { PartTaxCodeId: 5, LabourTaxCodeId: 0 });
  const taxed = { itemTaxCodeTarVEXId: 5, labourTaxCodeTarVEXId: 4 };
  expect([job.project, ...job.costCenters]).toMatchObject([taxed, taxed]);
});

it('lists the technician once, whether the employees name him or not', async () => {
  const employees = [
    { Id: SAM, Name: 'Sam Taylor', AssignedCompanies: [0] },
    { Id: 30, Name: 'ali', AssignedCompanies: [0] },
    { Id: 31, Name: 'Bo', AssignedCompanies: [9] },
  ].map(record => fromServer(TimesheetEmployee, record));
  const table = TestBed.inject(TimesheetEmployeesService);
  for (const stored of [employees, employees.slice(1)]) {
    await table.store(stored);
    await job.start(false);
    expect(job.employeeList.map(({ name }) => name)).toEqual(['ali', 'Sam Taylor']);
  }
});

it('starts the form anew for another company and site, but keeps the description and the notes', async () => {
  await begin();
  job.form!.patchValue({ jobName: 'Leak' });
  Object.assign(job.project!, { description: 'Drips', notes: 'Ring first' });
  await job.setCompany(2);
  expect([job.customer, job.site, job.form, job.costCenters]).toEqual([null, null, undefined, []]);
  job.customer = fromServer(Customer, { Id: 202 });
  await job.setSite(fromServer(Site, { Id: 502 }));
  expect(job.form!.value.jobName).toBe('');
  expect(job.costCenters).toHaveLength(1);
  expect(job.project).toMatchObject({ companyId: 2, description: 'Drips', notes: 'Ring first' });
});

it('offers the service fees that are not archived, and the customer’s own in any case', async () => {
  const fee = { IsServiceFee: true, CompanyId: 0 };
  const fees = [
    { ...fee, Id: 75, Name: 'Call-out' },
    { ...fee, Id: 76, Name: 'Old call-out', Archived: true },
    { ...fee, Id: 77, Name: 'At night', Archived: true },
  ];
  await TestBed.inject(PrebuildItemService).store(fees.map(record => fromServer(PrebuildItem, record)));
  await begin({ ServiceFeeID: 77 });
  expect(job.serviceFeeList.map(({ name }) => name)).toEqual(['Call-out', 'At night']);
});

it('charges the service fee on the first cost centre alone', async () => {
  await begin({ ServiceFeeID: 77 });
  const [first] = job.costCenters;
  const second = Object.assign(TestBed.inject(ProjectsService).createCostCenterObject(job.project!), {
    name: 'Second',
  });
  job.costCenters.push(second);
  const charged = async () => {
    const { sections } = await job.complete();
    return sections.map(({ costCenters }) => costCenters.map(({ serviceFeesApplied }) => serviceFeesApplied));
  };
  expect(await charged()).toEqual([[true, false]]);
  job.costCenters = job.costCenters.filter(each => each !== first);
  expect(await charged()).toEqual([[true]]);
  job.form!.patchValue({ serviceFee: 0 });
  expect(await charged()).toEqual([[false]]);
});

it('a job that the server took but couldn’t read back is only read again', async () => {
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast');
  const sender = TestBed.inject(NewJobSender);
  await begin();
  field.listFates = [500];
  expect(await sender.create(await job.complete())).toBeUndefined();
  expect(tell).toHaveBeenCalledExactlyOnceWith('Something went wrong. Please try again later.', expect.anything());
  const created = await sender.create(await job.complete());
  expect(created?.getCostCenters()).toHaveLength(1);
  expect(sent()).toHaveLength(1);
  expect(await TestBed.inject(JobsService).getTarvexIds()).toEqual([created!.tarVEXId]);
  expect(await TestBed.inject(ProjectsService).getTarvexIds()).toEqual([created!.tarVEXId]);
});

it('a job is only read again if the app ended while it was being created', async () => {
  const sender = TestBed.inject(NewJobSender);
  await TestBed.inject(LabourRatesService).store([fromServer(LabourRate, { Id: 71, IsDefault: true })]);
  await begin();
  const kept = JSON.stringify(job.getInput());
  const created = await sender.create(await job.complete());
  job = TestBed.runInInjectionContext(() => new NewJob());
  await job.start(false);
  await job.restore(JSON.parse(kept));
  expect((await sender.create(await job.complete()))?.tarVEXId).toBe(created!.tarVEXId);
  expect(sent()).toHaveLength(1);
});

it('doesn’t speak of an earlier try if there was none', async () => {
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast');
  await begin();
  // A keyboard ends each word that it suggests with a blank, which a server may leave out.
  job.form!.patchValue({ jobName: 'Leak ' });
  vi.spyOn(TestBed.inject(JobsService), 'updateServiceJob').mockResolvedValue(fromServer(Job, { RequestNo: 'Leak' }));
  await TestBed.inject(NewJobSender).create(await job.complete());
  expect(tell).toHaveBeenLastCalledWith('Job created', expect.anything());
});

it('an answer that got lost doesn’t make a second job', async () => {
  const sender = TestBed.inject(NewJobSender);
  const before = field.tenant.state.jobs.length;
  await begin();
  field.fates = ['answer lost'];
  expect(await sender.create(await job.complete())).toBeUndefined();
  expect(await sender.create(await job.complete())).toBeDefined();
  expect(field.tenant.state.jobs).toHaveLength(before + 1);
});

it.each<[string, Fate, string, string]>([
  [
    'has arrived gets what can follow, and he reads the rest',
    'answer lost',
    'PO-1',
    'Ask the office to correct: Order number',
  ],
  ['never arrived is made as it is now', 'lost', 'PO-2', 'Job created'],
])('a job that %s', async (_, fate, OrderNo, text) => {
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast');
  const sender = TestBed.inject(NewJobSender);
  const before = field.tenant.state.jobs.length;
  await begin({ ActiveMembership: { Id: 1, ExpiryDate: '2999-12-31' } });
  job.form!.patchValue({ orderNumber: 'PO-1' });
  field.fates = [fate];
  expect(await sender.create(await job.complete())).toBeUndefined();

  // The app has ended meanwhile, and the form was kept.
  const input = JSON.parse(JSON.stringify(job.getInput()));
  job = TestBed.runInInjectionContext(() => new NewJob());
  await job.start(false);
  await job.restore(input);
  job.form!.patchValue({ orderNumber: 'PO-2' });
  job.project!.description = 'Leak';
  const second = TestBed.inject(ProjectsService).createCostCenterObject(job.project!);
  job.costCenters.push(Object.assign(second, { name: 'Second', setupCostCenterTarVEXId: HOT_WATER }));
  const created = await sender.create(await job.complete());
  expect(created!.getCostCenters().map(({ name }) => name)).toEqual([`No. ${MAINTENANCE}`, 'Second']);
  expect(field.tenant.state.jobs).toHaveLength(before + 1);
  expect(field.tenant.state.jobs.at(-1)).toMatchObject({ OrderNo, Notes: 'Leak', MembershipId: 1 });
  expect(tell).toHaveBeenLastCalledWith(expect.stringContaining(text), expect.anything());
});

it('a job that an earlier try has made for another customer is told, and the next try makes the right one', async () => {
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast');
  const sender = TestBed.inject(NewJobSender);
  await begin();
  field.fates = ['answer lost'];
  expect(await sender.create(await job.complete())).toBeUndefined();
  const [first] = field.tenant.state.jobs.slice(-1);
  job.customer = fromServer(Customer, { Id: 202 });
  await job.setSite(fromServer(Site, { Id: 502 }));
  expect(await sender.create(await job.complete())).toBeUndefined();
  expect(tell).toHaveBeenLastCalledWith(expect.stringContaining('for another customer'), expect.anything());
  expect(await sender.create(await job.complete())).toMatchObject({ customerId: 202, siteId: 502 });
  expect(field.tenant.state.jobs.slice(-2)).toEqual([first, expect.objectContaining({ CustomerID: 202 })]);
});

it.each<[string, Fate, string]>([
  ['a refusal', 154, 'Pre-build is not found or does not exist in tarVEX.'],
  ['a lost connection', 'lost', 'Your internet connection was lost.'],
])('tells of %s as what it is', async (_, fate, text) => {
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast');
  await begin();
  field.fates = [fate];
  expect(await TestBed.inject(NewJobSender).create(await job.complete())).toBeUndefined();
  expect(tell).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(text), expect.anything());
});
