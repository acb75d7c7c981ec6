import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { ProjectTS } from '../projects/project-ts';
import { CreateInvoiceService } from './create-invoice.service';
import { InvoicePayment } from './invoice-payment';

const errors = (code?: number) => ({ errors: [{ code, message: 'SQLSTATE 40001' }] });

it.each<[string, number, object | null, string]>([
  ['a code by its text', 422, errors(213), 'This job is currently opened by another user. Please try again later.'],
  ['a code without a text', 422, errors(999), 'An unknown error has occurred.'],
  ['nothing without a code', 500, errors(), ''],
  ['nothing where the server only says no', 200, { success: false }, ''],
  ['a lost connection', 0, null, 'You need to be online'],
])('why there is no invoice: %s', async (_, status, body, message) => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ providers: withServer() });
  const creation = TestBed.inject(CreateInvoiceService).createInvoice(fromServer(Job, { Id: 7, CompanyId: 3 }), 1);
  const request = await nextRequest('companies/3/invoice/?module=IV&appVersion=1.0.0');
  expect(request.request.body).toEqual({ jobID: 7, categoryID: 1 });
  if (status) request.flush(body, { status, statusText: '' });
  else request.error(new ProgressEvent('error'));
  expect(await creation).toEqual({ success: false, message });
});

it('an invoice whose answer got lost isn’t made twice, also with another category', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ providers: withServer() });
  const keys: string[] = [];
  for (const category of [1, 2]) {
    const creation = TestBed.inject(CreateInvoiceService).createInvoice(
      fromServer(Job, { Id: 7, CompanyId: 3 }),
      category,
    );
    const request = await nextRequest('companies/3/invoice/?module=IV&appVersion=1.0.0');
    keys.push(JSON.parse(request.request.headers.get('X-Additional-Info')!).idempotencyKey);
    request.error(new ProgressEvent('error'));
    await creation;
  }
  expect(keys).toEqual([expect.any(String), keys[0]]);
});

it('an invoice is read once the server knows what was paid', async () => {
  TestBed.configureTestingModule({ providers: [withServer()] });
  const payment = Object.assign(new InvoicePayment(), { companyId: 0, jobId: 4, invoiceNumber: 70, amount: 50 });
  const messages = await TestBed.inject(ApiMessageService).makeMessages({ entityObj: payment });
  await TestBed.inject(ApiMessageDbService).storeMessages(messages);
  const job = Object.assign(new ProjectTS(), { companyId: 0, tarVEXId: 4 });
  const invoice = TestBed.inject(CreateInvoiceService).getInvoiceInfo(job, 70);
  (await nextRequest('/payment/?module=IV')).flush(null);
  (await nextRequest('&invoiceID=70&projectID=4')).flush({ invoiceID: 70 });
  expect(await invoice).toEqual({ invoiceID: 70 });
});
