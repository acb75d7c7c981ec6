import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer } from '../../../testing/server';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { CreateInvoiceService } from './create-invoice.service';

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
