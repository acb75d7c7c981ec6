import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { APIService } from './api.service';
import { AuthService } from './auth.service';
import { IdempotencyKeysDbService } from './idempotency-keys-db.service';

const DAY = 24 * 60 * 60 * 1000;

let api: APIService;
let keys: IdempotencyKeysDbService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  api = TestBed.inject(APIService);
  keys = TestBed.inject(IdempotencyKeysDbService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

const information = ({ request }: TestRequest) => JSON.parse(request.headers.get('X-Additional-Info') ?? '');
const send = () => api.post$('jobCards/', {}, { apiMessageId: 'message-1' }).subscribe({ error: () => undefined });

const REPEATED = 'the same';
const ENDED = 'a new';

describe.each([
  ['the first attempt', []],
  ['a later attempt', [0]],
])('%s', (_, earlier) => {
  it.each<[number, string]>([
    [0, REPEATED],
    [201, REPEATED],
    [400, ENDED],
    [401, REPEATED],
    [403, ENDED],
    [404, ENDED],
    [408, REPEATED],
    [422, ENDED],
    [429, REPEATED],
    [500, REPEATED],
    [502, REPEATED],
    [503, REPEATED],
    [504, REPEATED],
  ])('that ends with %i is followed by one with %s key, days later, too', async (status, expected) => {
    const keysOf: string[] = [];
    for (const answer of [...earlier, status]) {
      send();
      const request = await nextRequest('jobCards/');
      keysOf.push(information(request).idempotencyKey);
      if (answer) refuse(request, answer);
      else request.error(new ProgressEvent('error'));
    }
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 5 * DAY);
    await firstValueFrom(keys.cleanUpOldRecords$(['message-1']));
    send();
    keysOf.push(information(await nextRequest('jobCards/')).idempotencyKey);
    expect(new Set(keysOf).size).toBe(expected === REPEATED ? 1 : 2);
  });
});

it('a full phone keeps the key of what may have been booked as long as the app runs', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(keys, 'store').mockRejectedValue(new Error('full'));
  const keysOf: string[] = [];
  for (const status of [500, 422, 500]) {
    send();
    const request = await nextRequest('jobCards/');
    keysOf.push(information(request).idempotencyKey);
    refuse(request, status);
  }
  expect(keysOf[1]).toBe(keysOf[0]);
  expect(keysOf[2]).not.toBe(keysOf[0]);
});

it('a message keeps its key when its request is cancelled, and through a new access token', async () => {
  await firstValueFrom(TestBed.inject(AuthService).setTokens$({ accessToken: 'old', refreshToken: 'first' }));
  const cancelled = send();
  const { idempotencyKey } = information(await nextRequest('jobCards/'));
  cancelled.unsubscribe();
  send();
  const refused = await nextRequest('jobCards/');
  refuse(refused, 401);
  (await nextRequest('/oauth2/token')).flush({ access_token: 'new' });
  const repeated = await nextRequest('jobCards/');
  expect([refused, repeated].map(request => information(request).idempotencyKey)).toEqual([
    idempotencyKey,
    idempotencyKey,
  ]);
});

it('the key is the last member of the information, and only queued writes have one', async () => {
  send();
  const { request } = await nextRequest('jobCards/');
  expect(request.headers.get('X-Additional-Info')).toMatch(
    /^{"appVersion":"1.0.0","module":"SE","messageId":"message-1","idempotencyKey":"[\da-f-]{36}[1-9]\d{3}"}$/,
  );
  api.post('plain', {});
  api.delete('deleted', { apiMessageId: 'message-2' });
  expect(information(await nextRequest('plain'))).toEqual({ appVersion: '1.0.0', module: 'SE' });
  expect(information(await nextRequest('deleted'))).not.toHaveProperty('idempotencyKey');
  expect(await keys.getIds()).toEqual(['message-1']);
});

it('keys older than four days are cleaned up, unless their message still waits', async () => {
  vi.spyOn(Date, 'now').mockReturnValue(10 * DAY);
  const key = (id: string, timestamp: number) => ({ id, idempotencyKey: `key of ${id}`, timestamp });
  await keys.store([
    key('old', 6 * DAY - 1),
    key('queued', 6 * DAY - 1),
    key('at the limit', 6 * DAY),
    key('new', 10 * DAY),
  ]);
  await firstValueFrom(keys.cleanUpOldRecords$(['queued']));
  expect(await keys.getIds()).toEqual(['queued', 'at the limit', 'new']);
});
