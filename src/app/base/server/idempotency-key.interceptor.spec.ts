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

it.each<[string, 'the same' | 'a new', (request: TestRequest) => void]>([
  ['whose connection broke', 'the same', request => request.error(new ProgressEvent('error'))],
  ['that a gateway gave up', 'the same', request => refuse(request, 504)],
  ['that was accepted', 'the same', request => request.flush({})],
  ['that was refused', 'a new', request => refuse(request, 422)],
  ['that the server failed at', 'a new', request => refuse(request, 500)],
])('a message %s goes out again with %s key', async (_, expected, answer) => {
  send();
  const first = await nextRequest('jobCards/');
  const { idempotencyKey } = information(first);
  answer(first);
  send();
  const second = information(await nextRequest('jobCards/')).idempotencyKey;
  expect(second === idempotencyKey).toBe(expected === 'the same');
});

it('a message whose first answer got lost keeps its key when the server fails at the next attempt', async () => {
  const keysOf = [];
  for (const status of [504, 500, 500]) {
    send();
    const request = await nextRequest('jobCards/');
    keysOf.push(information(request).idempotencyKey);
    refuse(request, status);
  }
  expect(new Set(keysOf).size).toBe(1);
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
