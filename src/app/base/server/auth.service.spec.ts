import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { EventService } from '../basics/event.service';
import { LogService } from '../basics/log.service';
import { APIService } from './api.service';
import { AuthService } from './auth.service';
import { OAuthTokenRecord } from './oauth-token-record';
import { User } from './user';
import { UserService } from './user.service';

const TOKEN = '/oauth2/token';
const SESSION_EXPIRED = 'Sorry, your session has expired.  You will need to log in again to continue.';
const newTokens = { access_token: 'new', refresh_token: 'next', token_type: 'Bearer', expires_in: 3600 };
const refusedToken = { error: 'invalid_grant', error_description: 'Invalid refresh token' };

let api: APIService;
let auth: AuthService;
let logouts: string[];

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  api = TestBed.inject(APIService);
  auth = TestBed.inject(AuthService);
  logouts = [];
  TestBed.inject(EventService).events.EVENT_LOGOUT.subscribe(({ message }) => logouts.push(message));
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

const logIn = (tokens: OAuthTokenRecord = {}) =>
  firstValueFrom(auth.setTokens$({ accessToken: 'old', refreshToken: 'first', tokenType: 'Bearer', ...tokens }));
const authorization = async (end: string) => {
  const request = await nextRequest(end);
  return { request, header: request.request.headers.get('Authorization') };
};

describe('a refused access token', () => {
  it('is renewed once for all who meet it, and each request runs again', async () => {
    await logIn();
    const answers = Promise.all(['a', 'b', 'c'].map(route => api.get(route)));
    for (const route of ['a', 'b']) refuse(await nextRequest(route), 401);
    const refresh = await authorization(TOKEN);
    expect(refresh.header).toBeNull();
    expect(refresh.request.request.body).toMatchObject({
      refresh_token: 'first',
      grant_type: 'refresh_token',
      state: '',
    });
    refuse(await nextRequest('c'), 401);
    refresh.request.flush(newTokens);
    for (const route of ['a', 'b', 'c']) {
      const { request, header } = await authorization(route);
      expect(header).toBe('Bearer new');
      request.flush(route);
    }
    expect(await answers).toEqual(['a', 'b', 'c']);
  });

  it('is not renewed again for a refusal that arrives after the renewal', async () => {
    await logIn();
    const answers = Promise.all(['a', 'slow'].map(route => api.get(route)));
    const slow = await nextRequest('slow');
    refuse(await nextRequest('a'), 401);
    (await nextRequest(TOKEN)).flush(newTokens);
    (await nextRequest('a')).flush(1);
    refuse(slow, 401);
    (await nextRequest('slow')).flush(2);
    expect(await answers).toEqual([1, 2]);
  });

  it('is not replaced by the token of somebody else', async () => {
    await logIn();
    const answer = api.post('a', {}).catch(error => error);
    const request = await nextRequest('a');
    TestBed.inject(UserService).logouts = 1;
    await logIn({ accessToken: 'of another' });
    refuse(request, 401);
    expect([await answer, logouts]).toEqual([SESSION_EXPIRED, []]);
  });

  it('fails a request that is refused with the new one too', async () => {
    await logIn();
    const answer = api.get('a').catch(error => error);
    refuse(await nextRequest('a'), 401);
    (await nextRequest(TOKEN)).flush(newTokens);
    refuse(await nextRequest('a'), 401);
    expect(await answer).toBe('Access denied. Please try again.');
  });

  it('ends the session without a refresh token', async () => {
    await logIn({ refreshToken: '' });
    const answer = api.get('a').catch(error => error);
    refuse(await nextRequest('a'), 401);
    expect(await answer).toBe(SESSION_EXPIRED);
    expect(logouts).toEqual([SESSION_EXPIRED]);
  });

  it('ends nothing when nobody is logged in', async () => {
    vi.spyOn(TestBed.inject(UserService), 'get').mockResolvedValue({ employeeId: 0 } as User);
    const answer = api.get('a').catch(error => error);
    refuse(await nextRequest('a'), 401);
    expect(await answer).toBe('Error connecting to tarVEX');
    expect(logouts).toEqual([]);
  });

  it('ends the session when the refresh token is refused, and does not offer it again', async () => {
    await logIn();
    const answer = api.get('a').catch(error => error);
    refuse(await nextRequest('a'), 401);
    refuse(await nextRequest(TOKEN), 400, refusedToken);
    expect(await answer).toBe(SESSION_EXPIRED);
    expect(logouts).toEqual([SESSION_EXPIRED]);
    expect(await firstValueFrom(auth.refreshToken$)).toBe('');
  });

  it.each<[string, (refresh: TestRequest) => void, string]>([
    ['401', refresh => refuse(refresh, 401), 'Access denied. Please try again.'],
    ['without a token', refresh => refresh.flush({}), expect.stringMatching(/^Couldn't connect/)],
  ])('fails the request when the refresh is answered %s, and the next one tries again', async (_, answer, text) => {
    await logIn();
    for (const route of ['a', 'b']) {
      const failure = api.get(route).catch(error => error);
      refuse(await nextRequest(route), 401);
      const refresh = await nextRequest(TOKEN);
      expect(refresh.request.body).toMatchObject({ refresh_token: 'first' });
      answer(refresh);
      expect(await failure).toEqual(text);
    }
    expect(logouts).toEqual([]);
  });

  it('brings no tokens back after a logout', async () => {
    await logIn();
    const answer = api.get('a').catch(error => error);
    refuse(await nextRequest('a'), 401);
    const refresh = await nextRequest(TOKEN);
    await firstValueFrom(auth.clearTokens$());
    refresh.flush(newTokens);
    expect(await answer).toBe('Error connecting to tarVEX');
    expect(await firstValueFrom(auth.accessToken$)).toBe('');
  });
});

describe('a login', () => {
  it('stores the tokens', async () => {
    const login = firstValueFrom(auth.authWithUsernameAndPassword$('ann', 'secret', 'https://demo.example.com'));
    const { request, header } = await authorization(`https://demo.example.com${TOKEN}`);
    expect(Object.keys(request.request.body as object)).toEqual([
      'username',
      'password',
      'client_id',
      'client_secret',
      'grant_type',
    ]);
    expect(header).toBeNull();
    request.flush(newTokens);
    await login;
    expect(await firstValueFrom(auth.accessToken$)).toBe('new');
    expect(await firstValueFrom(auth.refreshToken$)).toBe('next');
  });

  it.each([
    [
      401,
      { error: 'invalid_grant', error_description: 'Invalid username and password combination' },
      "Sorry, we don't recognise that username/password. Please try again later.",
    ],
    [500, { text: '{"access_token":"secret' }, 'An unknown error has occurred.'],
  ])('answered %i fails with a text, and the log holds no secret', async (status, body, text) => {
    const log = vi.spyOn(TestBed.inject(LogService), 'err');
    const login = firstValueFrom(auth.authWithUsernameAndPassword$('ann', 'secret', 'https://demo.example.com'));
    const failure = login.catch(error => error);
    refuse(await nextRequest(TOKEN), status, body);
    expect(await failure).toBe(text);
    expect(log).toHaveBeenCalledOnce();
    expect(JSON.stringify(log.mock.calls)).not.toContain('secret');
  });
});
