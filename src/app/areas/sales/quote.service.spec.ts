import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage } from '../../../testing/local-store';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { APIService } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { fromServer } from '../../base/store/from-server';
import { QuoteService } from './quote.service';
import { SalesProject } from './sales-project';

const requests: unknown[][] = [];
let answers: unknown[];

const answer = async (...request: unknown[]) => {
  requests.push(request);
  const next = answers.shift();
  if (next instanceof Error) throw next.message;
  return next;
};

let waiting: { id: string }[];
const sendNow = vi.fn();

beforeEach(() => {
  requests.length = 0;
  waiting = [];
  sendNow.mockReset();
  vi.useFakeTimers({ now: new Date('2026-03-04T09:05'), toFake: ['Date'] });
  TestBed.configureTestingModule({
    providers: [
      withKeyValueStorage(),
      { provide: APIService, useValue: { post: answer, patch: answer } },
      {
        provide: ApiMessageDbService,
        useValue: { getTimesheetPendingMessages: async () => waiting },
      },
      { provide: TimeSheetAPIMessageService, useValue: { sendNow } },
    ],
  });
});
afterEach(() => vi.useRealTimers());

const quoteWith = (...types: string[]) =>
  Object.assign(
    fromServer(SalesProject, {
      Id: 9002,
      CompanyId: 2,
      Sections: types.map((Type, i) => ({
        Id: 10 + i,
        CostCenters: [{ Id: 20 + i, Type, IsMembership: Type === 'Primary' && i === 0 }],
      })),
    }),
    { isQuote: true, signature: 'data:image/png;base64,iVBOR' },
  );

it('a quote becomes a job once, and every outcome is told', async () => {
  const job = { Id: 4102 };
  answers = [new Error('No connection'), null, { Job: job, Schedule: [{ Id: 1 }] }, { Job: job, Schedule: null }, job];
  const quotes = TestBed.inject(QuoteService);
  const convert = () => quotes.processConvertQuoteToJob(quoteWith(), { PONumber: 'PO-77' });
  expect(await convert()).toEqual({ success: false, message: 'No connection' });
  expect(await convert()).toEqual({ success: false, message: 'No response from the server.' });
  expect(await convert()).toMatchObject({ success: true, job, Schedule: [{ Id: 1 }] });
  expect(await convert()).toMatchObject({ success: true, job });
  expect(await convert()).toMatchObject({ success: true, job });
  const url = 'companies/2/quotes/9002/convert/';
  expect(requests).toEqual(Array(5).fill([url, { PONumber: 'PO-77' }, { apiMessageId: url }]));
});

it('after a conversion its key is deleted, and the technician reads the order number that an earlier try has given the job', async () => {
  const presentToast = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
  const endKey = vi.spyOn(TestBed.inject(IdempotencyKeysDbService), 'deleteIdempotencyKey$');
  const quotes = TestBed.inject(QuoteService);
  for (const [typed, isTold] of [
    [{}, false],
    [{ PONumber: 'PO-77' }, false],
    [{ PONumber: 'PO-78' }, true],
  ] as const) {
    quotes.endConversion(quoteWith(), { Id: 4102, OrderNo: 'PO-77' }, typed);
    expect(presentToast.mock.lastCall![0].includes('{{orderNo}}')).toBe(isTold);
    expect(endKey).toHaveBeenLastCalledWith('companies/2/quotes/9002/convert/');
  }
});

it('a quote is not converted if this device could not tell a second try from a new conversion', async () => {
  vi.spyOn(TestBed.inject(IdempotencyKeysDbService), 'store').mockRejectedValue(new Error('full'));
  answers = [{ Id: 4102 }];
  const { success, message } = await TestBed.inject(QuoteService).processConvertQuoteToJob(quoteWith(), {});
  expect([success, message]).toEqual([false, expect.stringContaining('check its free space')]);
  expect(requests).toEqual([]);
});

it('the hours, photos and assets that wait go to the quote before it becomes a job', async () => {
  const photoOf = (type: string) => ({
    id: type,
    entityType: 'attachments',
    entity: { entityObj: { type, id: 9002 } },
  });
  const [hours, photo] = [{ id: 'hours', projectId: 9002, messageType: 'Quote' }, photoOf('quotes')];
  const assetOf = (isQuote: number) => ({
    id: `asset ${isQuote}`,
    entityType: 'costcenter-asset',
    entity: { entityObj: { projectID: 9002, isQuote } },
  });
  const others = [
    { ...hours, id: 'job', messageType: 'Job' },
    { ...hours, id: 'other', projectId: 9003 },
    photoOf('jobs'),
    assetOf(0),
  ];
  waiting = [hours, ...others, photo, assetOf(1)];
  const convert = () => TestBed.inject(QuoteService).processConvertQuoteToJob(quoteWith(), {});
  const reason = 'This job/quote is currently opened by another user. Please try again later.';
  sendNow.mockResolvedValueOnce(reason);
  expect(await convert()).toEqual({ success: false, message: reason });
  expect(requests).toEqual([]);
  answers = [{ Id: 4102 }];
  expect(await convert()).toMatchObject({ success: true });
  expect(sendNow.mock.calls).toEqual([['hours'], ['hours'], ['quotes'], ['asset 1']]);
});

it('the signature lands on the accepted option, in whatever section it stands, with the time of signing', async () => {
  answers = [{}, new Error('Closed')];
  const quotes = TestBed.inject(QuoteService);
  const signed = { signedAt: '2026-03-03 17:05' };
  const quote = Object.assign(quoteWith('Primary', 'Optional', 'Primary'), { signed });
  expect(await quotes.processQuoteSignature(quote)).toEqual({ success: true, message: '' });
  expect(await quotes.processQuoteSignature(quote)).toEqual({ success: false, message: 'Closed' });
  expect(requests[0]).toEqual([
    'companies/2/quotes/9002/sections/12/costCenters/22',
    { AcceptanceSignature: ['iVBOR', '2026-03-03', '17:05', '2026-03-03'] },
  ]);
  answers = [{}];
  await quotes.processQuoteSignature(quoteWith('Primary', 'Optional'));
  expect(requests.at(-1)?.[0], 'nothing but a membership was bought').toBe(
    'companies/2/quotes/9002/sections/10/costCenters/20',
  );
  for (const none of [quoteWith('Optional'), { signature: '' }, { isQuote: false }])
    expect(
      await quotes.processQuoteSignature(none instanceof SalesProject ? none : Object.assign(quote, none)),
    ).toBeUndefined();
});
