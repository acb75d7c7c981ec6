/*
 * Checks the API service through Angular's HTTP test controller, so no request leaves the machine.
 * A test starts a call and keeps its promise, takes the outgoing request, answers it by hand and
 * awaits the promise last; awaiting earlier would hang, because nothing else answers.
 */
import { HttpEventType } from '@angular/common/http';
import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { EventService } from '../basics/event.service';
import { FileSystemPluginService } from '../device/file-system-plugin.service';
import { NetworkService } from '../device/network.service';
import { UNANSWERED } from './api-message-error.service';
import { APIService } from './api.service';
import { UserService } from './user.service';

const UNREACHABLE = "Couldn't connect to the URL provided. Please check that the URL and domain are correct.";

let api: APIService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  api = TestBed.inject(APIService);
});
// Fails a test that leaves a request open, so one request too many is noticed even if no
// expectation mentions it.
afterEach(() => TestBed.inject(HttpTestingController).verify());

it('asks the tenant of the user, and gives status and headers on request', async () => {
  const answer = api.get('companies/0/jobs/?module=SE', { returnFullResponse: true, modifiedSinceDate: 'Monday' });
  const request = await nextRequest('jobs/?module=SE');
  expect(request.request.url).toBe('https://demo.example.com/api/mobile/v1.0/companies/0/jobs/?module=SE');
  expect(request.request.headers.get('If-Modified-Since')).toBe('Monday');
  // The name goes in as Result-Pages and comes out in lower case, which getAll relies on when it
  // looks up the page count.
  request.flush([1], { headers: { 'Result-Pages': '4' } });
  expect(await answer).toEqual({ data: [1], headers: { 'result-pages': '4' }, status: 200 });
});

it('fetches the other pages one after another, each asked for like the first', async () => {
  const counters: string[] = [];
  TestBed.inject(EventService).events.EVENT_PAGE_COUNTER.subscribe(({ counter }) => counters.push(counter));
  const options = { returnFullResponse: true, modifiedSinceDate: 'Monday' };
  // getByPages overrides returnFullResponse with false and keeps the date. Spreading a full
  // response into the records would fail, since it is an object and not a list.
  const records = api.getByPages('jobs/?module=SE', 3, 'jobs', options);
  for (const page of [2, 3]) {
    const request = await nextRequest(`jobs/?module=SE&page=${page}`);
    expect(request.request.headers.get('If-Modified-Since')).toBe('Monday');
    request.flush([page, page]);
  }
  expect(await records).toEqual([2, 2, 3, 3]);
  expect(counters).toEqual(['2 of 3', '3 of 3', 'saving']);
});

// The lost request has status 0 and is sent again after half a second; the refused one has status
// 500 and fails at once.
it('repeats a request that got no answer as often as it may, and none that was answered', async () => {
  const answers = ['lost', 'refused'].map(route => api.get(route, { retries: 1 }).catch(error => error));
  (await nextRequest('lost')).error(new ProgressEvent('error'));
  refuse(await nextRequest('refused'), 500);
  (await nextRequest('lost')).flush('found');
  expect(await Promise.all(answers)).toEqual(['found', expect.stringContaining('Server error')]);
});

it.each([
  ['a list after a minute', 'GET', 60_000],
  ['an upload after three', 'POST', 180_000],
] as const)('gives up %s without progress, and only once', async (_, method, longest) => {
  // The faked setInterval also holds the pause that rxjs makes before a repeat. If a timeout were
  // repeated, the answer would stay pending and the test would hang.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  const options = { retries: 2 };
  const answer = method === 'GET' ? api.get('slow', options) : api.post('slow', {}, options);
  const request = await nextRequest('slow');
  vi.advanceTimersByTime(longest - 1000);
  // Progress restarts the wait. The list runs 59 seconds, makes progress and runs 59 more, so it
  // is still alive after 118. One more second makes 60 without progress and ends it.
  request.event({ type: HttpEventType.DownloadProgress, loaded: 1 });
  vi.advanceTimersByTime(longest - 1000);
  expect(request.cancelled).toBe(false);
  vi.advanceTimersByTime(1000);
  await expect(answer).rejects.toBe(UNANSWERED);
  expect(request.cancelled).toBe(true);
});

it('keeps no login page of a foreign network in place of a picture', async () => {
  const write = vi.spyOn(TestBed.inject(FileSystemPluginService), 'writeBlob$').mockImplementation(path => of(path));
  const page = '<!DOCTYPE html><html><body>Welcome to our hotel</body></html>';
  const download = async (path: string, file: string) => {
    const answer = api.downloadFile(path, path).catch(() => 'failed');
    (await nextRequest(path)).flush(new Blob([file]));
    return answer;
  };
  // The same page is refused for a .jpg path and accepted for a .html path, so three downloads
  // lead to two writes.
  expect(await download('roof.jpg', page)).toBe('failed');
  expect(await download('manual.html', page)).toBe('manual.html');
  expect(await download('boiler.jpg', 'JFIF')).toBe('boiler.jpg');
  expect(write).toHaveBeenCalledTimes(2);
});

it('warns when offline and sends the request all the same', async () => {
  const network = TestBed.inject(NetworkService);
  Object.assign(network, { isOnline$: of(false) });
  const failures = [{}, { skipOfflineAlert: true }].map(options => api.get('a', options).catch(error => error));
  // The controller's match takes what it finds off its open list, so both requests have to turn up
  // in the same poll.
  const [first, second] = await vi.waitFor(() => {
    const requests = TestBed.inject(HttpTestingController).match(({ url }) => url.endsWith('/a'));
    expect(requests).toHaveLength(2);
    return requests;
  });
  expect(network.showOfflineToast).toHaveBeenCalledOnce();
  for (const request of [first, second]) request.error(new ProgressEvent('error'));
  expect(await Promise.all(failures)).toEqual([UNREACHABLE, UNREACHABLE]);
});

it('ignores a list that arrives after a logout, but not the answer to a message', async () => {
  const answers = [api.get('list'), api.post('message', {})].map(answer => answer.catch(error => error));
  // Both requests must be out before the counter changes, because request$ notes logouts when it
  // sends. It compares them again for GET alone.
  const requests = [await nextRequest('list'), await nextRequest('message')];
  Object.assign(TestBed.inject(UserService), { logouts: 1 });
  for (const request of requests) request.flush([{ Id: 1 }]);
  expect(await Promise.all(answers)).toEqual([
    'Sorry, your session has expired.  You will need to log in again to continue.',
    [{ Id: 1 }],
  ]);
});

it('fails without a user', async () => {
  // Without a user there is no host, so the call fails before anything is sent.
  vi.spyOn(TestBed.inject(UserService), 'get').mockResolvedValue(null);
  await expect(api.get('a')).rejects.toBe('Error connecting to tarVEX');
});
