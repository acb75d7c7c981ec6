import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { CreateInvoiceService } from './create-invoice.service';
import { InvoicePayment } from './invoice-payment';
import { PaymentsService, dueOf, missingIn } from './payments.service';

const errors = (code?: number) => ({ errors: [{ code, message: 'SQLSTATE 40001' }] });

it.each<[string, number, object | null, string]>([
  ['a code by its text', 422, errors(213), 'This job is currently opened by another user. Please try again later.'],
  ['a code without a text', 422, errors(999), 'An unknown error has occurred.'],
  ['nothing without a code', 500, errors(), ''],
  ['nothing if the server only says no', 200, { success: false }, ''],
  ['a lost connection', 0, null, 'You need to be online'],
])('why there is no invoice: %s', async (_, status, body, message) => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ providers: withServer() });
  const creation = TestBed.inject(CreateInvoiceService).createInvoice(fromServer(Job, { Id: 7, CompanyId: 3 }), 0, 1);
  const request = await nextRequest('companies/3/invoice/?module=IV&appVersion=1.0.0');
  expect(request.request.body).toEqual({ jobID: 7, categoryID: 1 });
  if (status) request.flush(body, { status, statusText: '' });
  else request.error(new ProgressEvent('error'));
  expect(await creation).toEqual({ success: false, message });
});

it('an invoice whose answer got lost isn’t made twice, and the next one of that afternoon is new', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ providers: withServer() });
  const service = TestBed.inject(CreateInvoiceService);
  const job = fromServer(Job, { Id: 7, CompanyId: 3 });
  const keys: string[] = [];
  const create = async (alreadyInvoiced: number, category: number, invoiceID?: number) => {
    const creation = service.createInvoice(job, alreadyInvoiced, category);
    const request = await nextRequest('companies/3/invoice/?module=IV&appVersion=1.0.0');
    keys.push(JSON.parse(request.request.headers.get('X-Additional-Info')!).idempotencyKey);
    if (invoiceID) request.flush({ success: true, invoiceInfo: { invoiceID, totals: { invoiceAmount: 330 } } });
    else request.error(new ProgressEvent('error'));
    return creation;
  };
  await create(0, 1);
  // The first invoice was paid in the meantime.
  const repeated = create(0, 2, 70);
  (await nextRequest('&invoiceID=70&projectID=7')).flush({ invoiceID: 70, totals: { invoiceAmount: 0 } });
  expect((await repeated).invoiceInfo!.totals.invoiceAmount).toBe(0);

  await create(330, 1);
  const isOpened = create(330, 1, 71);
  (await nextRequest('&invoiceID=71&projectID=7')).flush(errors(213), { status: 422, statusText: '' });
  expect((await isOpened).success, 'nobody knows whether it is gone').toBe(false);
  const deleted = create(330, 1, 71);
  (await nextRequest('&invoiceID=71&projectID=7')).flush(errors(503), { status: 422, statusText: '' });
  const another = await nextRequest('companies/3/invoice/?module=IV&appVersion=1.0.0');
  another.flush({ success: true, invoiceInfo: { invoiceID: 72, totals: { invoiceAmount: 330 } } });
  expect((await deleted).invoiceInfo!.invoiceID).toBe(72);

  await create(330, 1);
  // The invoice with the lost answer was made. The bill now counts it, and the next one is new.
  expect((await create(660, 1, 72)).invoiceInfo!.invoiceID).toBe(72);
  expect(keys[1]).toBe(keys[0]);
  expect(new Set(keys).size).toBe(4);
});

it.each([
  ['has arrived', 200, 60, { totals: { invoiceAmount: 60 } }],
  ['still waits', 500, 110, { totals: { invoiceAmount: 60 }, unsentPayments: 50 }],
  ['has arrived, though its answer got lost', 500, 60, { totals: { invoiceAmount: 60 } }],
  [
    'still waits while the office has booked another one',
    500,
    80,
    { totals: { invoiceAmount: 30 }, unsentPayments: 50 },
  ],
])('an invoice counts a payment that %s', async (_, status, invoiceAmount, expected) => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ providers: [withServer()] });
  const job = fromServer(Job, {
    Id: 4,
    CompanyId: 0,
    JobInvoices: [{ invoiceID: '70', amountApplied: '0', total: 110 }],
  });
  await TestBed.inject(JobsService).store(job);
  const payment = Object.assign(new InvoicePayment(), {
    companyId: 0,
    jobId: 4,
    invoiceNumber: 70,
    amount: 50,
    due: 110,
  });
  const messages = await TestBed.inject(ApiMessageService).makeMessages({ entityObj: payment });
  await TestBed.inject(ApiMessageDbService).storeMessages(messages);
  const invoice = TestBed.inject(CreateInvoiceService).getInvoiceInfo(job, 70);
  (await nextRequest('/payment/?module=IV')).flush(null, { status, statusText: '' });
  (await nextRequest('&invoiceID=70&projectID=4')).flush({ totals: { invoiceAmount } });
  expect(await invoice).toEqual(expected);
  // The stored job counts only payments that were sent. The job overview adds the waiting ones.
  const stored = await TestBed.inject(JobsService).getBytarVEXId(4);
  expect(Number(stored!.jobInvoices![0].amountApplied)).toBe(status === 200 ? 50 : 0);
});

it('a payment whose answer got lost counts once on its invoice, whether or not the server’s amount includes it', async () => {
  TestBed.configureTestingModule({ providers: [withServer()] });
  const service = TestBed.inject(PaymentsService);
  const pay = (amount: number, due: number) =>
    Object.assign(new InvoicePayment(), { companyId: 0, jobId: 4, invoiceNumber: 70, amount, due });
  const [first, second] = [pay(50, 110), pay(30, 60)];
  const messages = await TestBed.inject(ApiMessageService).makeMessages({ entityObj: second });
  await TestBed.inject(ApiMessageDbService).storeMessages(messages);
  // The second payment still waits.
  for (const [total, before, after, missing] of [
    [110, '0.00', 50, 30],
    [110, '50.00', 50, 30],
    [110, '80.00', 80, 0],
    [1344.5, '1,234.50', 1284.5, 30],
  ] as const) {
    const invoice = { invoiceID: 70, amountApplied: before as string, total };
    await service.count([invoice], first);
    expect(Number(invoice.amountApplied)).toBe(after);
    expect(missingIn(dueOf(invoice), await service.getWaiting('70'))).toBe(missing);
  }
});
