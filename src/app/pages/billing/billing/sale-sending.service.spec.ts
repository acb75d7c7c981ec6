import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { Field } from '../../../../testing/field';
import { QuoteAcceptanceService } from '../../../areas/billing/quote-acceptance.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { SalesProjectDownloadService } from '../../../areas/sales/sales-project-download.service';
import { isAccepted, signatureOf, signedSaleOf, totalOf } from '../../../areas/sales/signed-sale';
import { AlertService } from '../../../base/basics/alert.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { ToastService } from '../../../base/basics/toast.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../../base/queue/api-message.service';
import { ChangedAmountService } from '../../../components/changed-amount/changed-amount.service';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { QuoteSubmissionService } from './quote-submission.service';
import { SaleSendingService } from './sale-sending.service';

const SIGNATURE = 'data:image/png;base64,iVBOR';
const ACCEPTED = { isAccepted: true };

let field: Field;
const opened = vi.fn(async () => true);
/** What the technician was asked, with what he could choose, and what he chose of it. */
const asked: [string, readonly string[]][] = [];
const answers: string[] = [];

beforeEach(async () => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
  opened.mockClear();
  asked.length = 0;
  field = new Field();
  field.start();
  await field.logIn();
  vi.spyOn(TestBed.inject(LoadingService), 'present').mockResolvedValue();
  for (const method of ['navigateBack', 'navigateForward', 'navigateRoot'] as const)
    vi.spyOn(TestBed.inject(NavController), method).mockImplementation(opened);
  // The technician tries again once the line is back.
  vi.spyOn(TestBed.inject(NextStepsService), 'ask').mockImplementation(async (header, choices) => {
    asked.push([header, choices]);
    const isFailure = choices.includes('Try again' as never);
    field.isOnline$.next(true);
    return (answers.shift() ?? (isFailure ? 'Try again' : undefined)) as never;
  });
});

/** Makes a service in the way the billing page does. */
const make = <T>(service: new () => T): T =>
  Injector.create({
    parent: TestBed.inject(Injector),
    providers: [service, ChangedAmountService].map(provide => ({ provide })),
  }).get(service);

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
    ['You need to be online', ['Try again', 'Cancel', 'Go to schedule']],
    ['Quote {{quoteNo}} updated in tarVEX.', ['Convert to a job', 'Go to schedule']],
  ]);
  expect(opened).not.toHaveBeenCalled();
  // The quote is still stored, because the technician may change it on his way back.
  expect(await TestBed.inject(ProjectsService).getById(quote.id)).toMatchObject({ draft: false });
});

const signatures = () => field.tenant.requests.filter(({ body }) => Object.hasOwn(Object(body), 'AcceptanceSignature'));
const sign = (quote: SalesProject) => Object.assign(quote, { signature: SIGNATURE, signed: signedSaleOf(quote) });
/** The office asks for twice as much. */
const raisePrice = () => (field.tenant.state.prebuilds.find(({ Id }) => Id === 3501)!['RegularSellPrice'] *= 2);

it('the customer sees the new total if the office has changed a price', async () => {
  const quote = await open(2002);
  const tell = vi.spyOn(TestBed.inject(AlertService), 'present').mockResolvedValue();
  raisePrice();
  const sale = make(SaleSendingService);
  const before = totalOf(quote);
  await sale.sendToTarVEX(quote, false);
  expect(tell).toHaveBeenCalledOnce();
  expect(totalOf(quote)).toBeCloseTo(before * 2, 0);
  expect(asked).toEqual([]);
  await sale.sendToTarVEX(quote, false);
  expect(tell).toHaveBeenCalledOnce();
  expect(asked).toHaveLength(1);
});

it.each([
  ['signed again', 'Have it signed again', 0],
  ['sent as it was given', 'Send the signature as it was given', 1],
])('a signature under another amount is %s', async (_, answer, sent) => {
  const quote = await open(2002);
  const stored = () => TestBed.inject(ProjectsService).getById(quote.id);
  sign(quote);
  raisePrice();
  const sale = make(SaleSendingService);
  const question = ['The customer has signed {{signed}}. In tarVEX the quote comes to {{total}}.', expect.anything()];
  answers.push(answer);
  await sale.sendToTarVEX(quote, false);
  expect(asked[0]).toEqual(question);
  expect([signatures().length, signatureOf(quote)]).toEqual([sent, sent ? SIGNATURE : '']);
  expect((await stored())?.draft).toBe(!sent);
  if (!sent) {
    // The old signature is not sent until the customer has signed again.
    answers.push(answer);
    await sale.sendToTarVEX(quote, false);
    expect([asked[1], signatures()]).toEqual([question, []]);
    await sale.sendToTarVEX(sign(quote), false);
  }
  expect(signatures()).toHaveLength(1);
  expect(signatureOf((await stored())!)).toBe(SIGNATURE);
  await sale.sendToTarVEX(quote, false);
  expect(signatures()).toHaveLength(1);
});

it('a discount that the office gives while the customer signs is another amount, too', async () => {
  const quote = sign(await open(2002));
  const before = totalOf(quote);
  field.tenant.state.quotes.find(({ Id }) => Id === 2002)!['Sections'][20020].Departments[20021].DiscountFee = 20;
  answers.push('Have it signed again');
  await make(SaleSendingService).sendToTarVEX(quote, false);
  expect(asked).toMatchObject([[expect.stringContaining('The customer has signed'), expect.anything()]]);
  expect(totalOf(quote)).toBeCloseTo(before * 0.8, 1);
  quote.updateCostCentersTotals();
  expect(quote.getProjectTotals().totalInc).toBe(totalOf(quote));
  expect(signatures()).toEqual([]);
});

it('who won’t sign another amount gets his quote without a signature', async () => {
  const quote = await open(2002);
  const sale = make(SaleSendingService);
  sign(quote);
  raisePrice();
  answers.push('Have it signed again', 'Send without a signature');
  await sale.sendToTarVEX(quote, false);
  await sale.sendToTarVEX(quote, false);
  await sale.sendToTarVEX(quote, false);
  expect(asked.map(([, choices]) => choices.length)).toEqual([3, 3, 2, 2]);
  expect([signatures(), await TestBed.inject(ProjectsService).getById(quote.id)]).toMatchObject([
    [],
    { draft: false, signature: '' },
  ]);
});

it.each([
  ['becomes a job all the same', 'Convert to a job', 1],
  ['stays a quote', 'Cancel', 0],
])('a quote whose price rises after it was sent %s', async (_, answer, converted) => {
  const quote = await open(2002);
  const sale = make(SaleSendingService);
  await sale.sendToTarVEX(quote, false);
  const before = totalOf(quote);
  raisePrice();
  answers.push(answer);
  await sale.convertQuoteToJob(quote);
  expect(asked.slice(1)).toEqual([
    ['The total was {{before}}. With the prices in tarVEX it is {{total}}.', ['Convert to a job', 'Cancel']],
  ]);
  expect(totalOf(quote)).toBeCloseTo(before * 2, 0);
  expect(field.tenant.requests.filter(({ path }) => path.endsWith('/convert/'))).toHaveLength(converted);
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
  const submission = make(QuoteSubmissionService);
  expect(await submission.submitQuote(sign(quote), { ...ACCEPTED, orderNo: 'PO-5' })).toBe(true);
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

it('a quote of Service that the office has changed is not signed for the amount from before', async () => {
  const quote = Object.assign(await open(2002), { moduleName: 'QS' });
  raisePrice();
  answers.push('Have it signed again', 'Send without a signature');
  const submission = make(QuoteSubmissionService);
  expect(await submission.submitQuote(sign(quote), ACCEPTED)).toBe(false);
  expect([asked.length, signatures(), signatureOf(quote)]).toEqual([1, [], '']);
  expect(await submission.submitQuote(quote, ACCEPTED)).toBe(true);
  expect([asked.length, signatures()]).toEqual([2, []]);
  expect(await submission.submitQuote(sign(quote), ACCEPTED)).toBe(true);
  expect(signatures()).toHaveLength(1);
});

it('an unsigned quote of Service is no longer accepted once its price has changed, also after a restart', async () => {
  const quote = Object.assign(await open(2002), { moduleName: 'QS', acceptance: {} });
  quote.acceptance!.sale = signedSaleOf(quote);
  const acceptances = TestBed.inject(QuoteAcceptanceService);
  await acceptances.keep(quote);
  const reopen = async () => {
    const opened = await open(2002);
    await acceptances.restore(opened);
    return isAccepted(opened);
  };
  expect(await reopen()).toBe(true);
  const tell = vi.spyOn(TestBed.inject(AlertService), 'present').mockResolvedValue();
  raisePrice();
  expect(await reopen()).toBe(false);
  const submission = make(QuoteSubmissionService);
  expect(await submission.submitQuote(quote, ACCEPTED)).toBe(false);
  expect(await submission.submitQuote(quote, ACCEPTED)).toBe(true);
  expect(tell).toHaveBeenCalledOnce();
  expect([asked, signatures()]).toEqual([[], []]);
});

it('a quote that the office has deleted can be deleted here, too', async () => {
  const quote = await open(2002);
  const { quotes } = field.tenant.state;
  quotes.splice(
    quotes.findIndex(({ Id }) => Id === 2002),
    1,
  );
  answers.push('Go to schedule');
  await make(SaleSendingService).sendToTarVEX(Object.assign(quote, { notes: 'Ring first' }), false);
  expect(asked[0][0]).toMatch(/^Quote not found.* delete it under "Drafts", too\.$/);
  expect(await TestBed.inject(ProjectsService).getById(quote.id)).toMatchObject({ isGone: true, draft: true });
});

it('a quote of which the office has deleted one line stays, and is sent without it', async () => {
  const quote = await open(2001);
  const [option] = quote.getProjectCostCenters();
  const [line] = option.catalogs;
  line.setQty(9);
  const { state } = field.tenant;
  state.salesLines = state.salesLines.filter(({ Id }) => Id !== line.tarVEXId);
  answers.push('Cancel');
  const sale = make(SaleSendingService);
  await sale.sendToTarVEX(quote, false);
  expect(asked[0][0]).toMatch(
    /^Hot water, Heat pump.*: .* If the office has deleted that line, delete it here, too\.$/,
  );
  expect(await TestBed.inject(ProjectsService).getById(quote.id)).toMatchObject({ isGone: false, draft: true });
  option.deleteItem(line);
  await sale.sendToTarVEX(quote, false);
  expect(asked[1][0]).toBe('Quote {{quoteNo}} updated in tarVEX.');
});
