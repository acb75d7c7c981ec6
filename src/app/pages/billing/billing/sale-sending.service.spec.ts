import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { Field } from '../../../../testing/field';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../../base/queue/api-message.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProjectDownloadService } from '../../../areas/sales/sales-project-download.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { AlertService } from '../../../base/basics/alert.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { ToastService } from '../../../base/basics/toast.service';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { QuoteSubmissionService } from './quote-submission.service';
import { SaleSendingService } from './sale-sending.service';

const SIGNATURE = 'data:image/png;base64,iVBOR';

let field: Field;
const opened = vi.fn(async () => true);
/** What the technician was asked, with what he could choose. */
const asked: [string, readonly string[]][] = [];

beforeEach(async () => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
  opened.mockClear();
  asked.length = 0;
  field = new Field();
  field.start();
  await field.logIn();
  vi.spyOn(TestBed.inject(LoadingService), 'present').mockResolvedValue();
  for (const method of ['navigateForward', 'navigateRoot'] as const)
    vi.spyOn(TestBed.inject(NavController), method).mockImplementation(opened);
  // The technician tries again once the line is back.
  vi.spyOn(TestBed.inject(NextStepsService), 'ask').mockImplementation(async (header, choices) => {
    asked.push([header, choices]);
    const isFailure = choices.includes('Try again' as never);
    field.isOnline$.next(true);
    return isFailure ? ('Try again' as never) : undefined;
  });
});

/** As the page does. */
const make = <T>(service: new () => T): T => TestBed.runInInjectionContext(() => new service());

async function open(id: number, isQuote = true): Promise<SalesProject> {
  const project = await TestBed.inject(SalesProjectDownloadService).getProject(
    Object.assign(new SalesProject(), { isQuote }),
    id,
  );
  Object.assign(project, { isQuote, draft: true });
  await TestBed.inject(ProjectsService).store(project);
  return project;
}

it('a second attempt after "Email quote" ends with the choice of what to do next', async () => {
  // Due the day after tomorrow, so that no refresh brings it.
  const quote = await open(2002);
  field.isOnline$.next(false);
  await make(SaleSendingService).sendToTarVEX(quote, false, true);
  expect(asked).toEqual([
    ['You need to be online', ['Try again', 'Go to schedule']],
    ['Quote {{quoteNo}} updated in tarVEX.', ['Convert to a job', 'Go to schedule']],
  ]);
  expect(opened).not.toHaveBeenCalled();
  // What is changed on the way back needs it.
  expect(await TestBed.inject(ProjectsService).getById(quote.id)).toMatchObject({ draft: false });
});

it('nobody has signed what the office asks for by now', async () => {
  const quote = await open(2002);
  quote.signature = SIGNATURE;
  quote.setSelectedCostCenters();
  const tell = vi.spyOn(TestBed.inject(AlertService), 'present').mockResolvedValue();
  const signatures = () =>
    field.tenant.requests.filter(({ body }) => Object.hasOwn(Object(body), 'AcceptanceSignature'));
  const mixer = field.tenant.state.prebuilds.find(({ Id }) => Id === 3501)!;
  mixer['RegularSellPrice'] *= 2;

  const sale = make(SaleSendingService);
  const before = quote.getProjectTotals(true).totalInc;
  await sale.sendToTarVEX(quote, false);
  expect(tell).toHaveBeenCalledOnce();
  expect(quote.getProjectTotals(true).totalInc).toBeCloseTo(before * 2, 0);
  expect([signatures(), asked]).toEqual([[], []]);

  await sale.sendToTarVEX(quote, false);
  expect(tell).toHaveBeenCalledOnce();
  expect(signatures()).toHaveLength(1);
});

it('a job is sent and leads back to the schedule', async () => {
  const job = await open(1004, false);
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast');
  await make(SaleSendingService).sendToTarVEX(job, true);
  expect(asked).toEqual([]);
  expect(tell).toHaveBeenCalledExactlyOnceWith('Job {{jobNo}} updated in tarVEX.', expect.anything());
  expect(opened).toHaveBeenCalledExactlyOnceWith('/tabs/agenda');
  const ofJob = { filters: { tarVEXId: 1004 } };
  expect(await TestBed.inject(ProjectsService).get(ofJob)).toMatchObject([{ draft: false }]);
});

it('what a customer accepts in Service arrives as a whole, or the technician hears of it', async () => {
  const quote = await open(2001);
  const [option] = quote.getProjectCostCenters();
  const entityObj = Object.assign(option, { moduleName: 'QS', name: 'Heat pump' });
  await TestBed.inject(ApiMessageService).createMessage({ entityObj, projectObj: quote });
  field.fates = [216, 500];
  expect(await make(QuoteSubmissionService).submitQuote(quote, { orderNo: 'PO-5', signature: SIGNATURE })).toBe(true);
  expect(asked.map(([header]) => header)).toEqual([
    'This job/quote is not found or does not exist in tarVEX.',
    'An unknown error has occurred.',
  ]);
  const stored = field.tenant.state.quotes.find(({ Id }) => Id === 2001)!;
  const [section] = Object.values<{ Departments: object }>(stored['Sections']);
  expect(stored['OrderNo']).toBe('PO-5');
  expect(Object.values(section.Departments)).toMatchObject([
    {
      DepartmentName: 'Heat pump',
      AcceptanceSignature: ['iVBOR', expect.anything(), expect.anything(), expect.anything()],
    },
  ]);
  expect(await TestBed.inject(ApiMessageDbService).getCount()).toBe(0);
});
