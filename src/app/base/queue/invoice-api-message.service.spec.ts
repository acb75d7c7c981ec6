import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { SCHEDULE_JOB_TYPE, Schedule } from '../../areas/time/schedule';
import { CommonService } from '../server/common.service';
import { UserService } from '../server/user.service';
import { ApiMessageDbService } from './api-message-db.service';
import { ApiMessageService } from './api-message.service';
import { InvoiceApiMessageService } from './invoice-api-message.service';
import { TimeSheetAPIMessageService } from './timesheet-api-message.service';

let invoices: InvoiceApiMessageService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  invoices = TestBed.inject(InvoiceApiMessageService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

const schedule = (technicianNotes: string, associatedId = 121) =>
  Object.assign(new Schedule(), { projectId: 12, associatedId, scheduleType: SCHEDULE_JOB_TYPE, technicianNotes });
const materials = (notes: string, costCentre?: number) => ({
  entityObj: schedule(notes, costCentre),
  entityType: 'stock-material' as const,
});

async function next(path: string, notes: string): Promise<TestRequest> {
  const request = await nextRequest(`/${path}/?module=${path === 'jobCards' ? 'TS' : 'SE'}&appVersion=`);
  expect(request.request.body.TechnicianNotes).toBe(notes);
  return request;
}

it('a card is sent after its earlier messages, and a second try goes on with the message that was refused', async () => {
  await TestBed.inject(ApiMessageService).createMessage(materials('earlier'));
  refuse(await next('updateJobCard', 'earlier'), 500);
  await invoices.createMessages([{ entityObj: schedule('time') }, materials('materials')]);
  const finish = invoices.invoiceForegroundSyncing();
  (await next('updateJobCard', 'earlier')).flush({});
  (await next('jobCards', 'time')).flush(77);
  refuse(await next('updateJobCard', 'materials'), 422, { errors: [{ code: 156 }] });
  const message = 'Stock item is not found or does not exist in tarVEX.';
  expect(await finish).toEqual({ success: false, message, data: null });
  // The refused message is still queued, so that it would survive the end of the app.
  expect(await TestBed.inject(ApiMessageDbService).getCount()).toBe(1);

  const again = invoices.invoiceForegroundSyncing();
  (await next('updateJobCard', 'materials')).flush({ IsJobFullyInvoiced: true });
  expect(await again).toEqual({ success: true, message: null, data: { IsJobFullyInvoiced: true } });
});

it('a finish that hangs keeps nobody waiting, and goes out once however often it is tried', async () => {
  await invoices.createMessages([materials('finish')]);
  const sleep = vi.spyOn(TestBed.inject(CommonService), 'sleep').mockResolvedValue();
  const finish = invoices.invoiceForegroundSyncing();
  const slow = await next('updateJobCard', 'finish');
  expect(await finish).toEqual({
    success: false,
    message: expect.stringContaining('No answer from tarVEX'),
    data: null,
  });
  sleep.mockRestore();
  const again = invoices.invoiceForegroundSyncing();
  slow.flush({ IsJobFullyInvoiced: true });
  expect(await again).toEqual({ success: true, message: null, data: { IsJobFullyInvoiced: true } });
});

it('the loop sends an awaited finish only after its first answer, and a second try then gets the answer of the loop', async () => {
  await invoices.createMessages([materials('finish')]);
  await TestBed.inject(ApiMessageService).createMessage(materials('other card', 122));
  (await next('updateJobCard', 'other card')).flush({});
  const finish = invoices.invoiceForegroundSyncing();
  refuse(await next('updateJobCard', 'finish'), 422, { errors: [{ code: 156 }] });
  expect(await finish).toMatchObject({ success: false, message: expect.stringContaining('Stock item is not found') });

  void TestBed.inject(TimeSheetAPIMessageService).checkIsMessagesAvailable();
  const byQueue = await next('updateJobCard', 'finish');
  const again = invoices.invoiceForegroundSyncing();
  byQueue.flush({ IsJobFullyInvoiced: true });
  expect(await again).toEqual({ success: true, message: null, data: { IsJobFullyInvoiced: true } });
});
