import { HttpErrorResponse } from '@angular/common/http';
import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular/platform';
import { Subject, TimeoutError, firstValueFrom } from 'rxjs';
import { nextQuestion, nextRequest, refuse, withServer } from '../../../testing/server';
import { ClockOnOffRecord } from '../../areas/time/clock-on-off-record';
import { SCHEDULE_JOB_TYPE, Schedule } from '../../areas/time/schedule';
import { EventService } from '../basics/event.service';
import { LoadingService } from '../basics/loading.service';
import { AuthService } from '../server/auth.service';
import { UserService } from '../server/user.service';
import { ApiMessage } from './api-message';
import { ApiMessageDbService } from './api-message-db.service';
import { ApiMessageService } from './api-message.service';
import { MessageHandler, MessageHandlersService } from './message-handlers.service';
import { TimeSheetAPIMessageService } from './timesheet-api-message.service';

const clockOn = (clockOnTime: string) => ({ entityObj: Object.assign(new ClockOnOffRecord(), { clockOnTime }) });
const clockOff = (clockOnTime: string, clockOffTime: string) => ({
  entityObj: Object.assign(new ClockOnOffRecord(), { clockOnTime, clockOffTime }),
});
const materials = (technicianNotes: string) => {
  const schedule = { projectId: 12, associatedId: 121, scheduleType: SCHEDULE_JOB_TYPE, technicianNotes };
  return { entityObj: Object.assign(new Schedule(), schedule), entityType: 'stock-material' as const };
};

/** Answers with a web page in place of JSON. */
const showPage = (request: TestRequest) =>
  request['observer'].error(new HttpErrorResponse({ status: 200, error: new SyntaxError('This is no JSON') }));

describe('TimeSheetAPIMessageService', () => {
  let messages: ApiMessageDbService;
  let queue: ApiMessageService;
  let sender: TimeSheetAPIMessageService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: withServer() });
    Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
    messages = TestBed.inject(ApiMessageDbService);
    queue = TestBed.inject(ApiMessageService);
    sender = TestBed.inject(TimeSheetAPIMessageService);
  });
  afterEach(() => TestBed.inject(HttpTestingController).verify());

  const register = (handler: MessageHandler) =>
    TestBed.inject(MessageHandlersService).register(['clock-on-off'], handler);
  /** Lets the timer look for messages again, as it does every six seconds. */
  async function tick(): Promise<void> {
    await new Promise(resolve => setTimeout(resolve));
    void sender.checkIsMessagesAvailable();
  }
  const states = async () =>
    (await messages.get()).map(
      ({ backgroundSyncStatusTS, syncAttempts }) => `${backgroundSyncStatusTS} ${syncAttempts}`,
    );

  /** Waits for the next request, which must have the expected time or notes. */
  async function next(expected: string): Promise<TestRequest> {
    const request = await nextRequest('');
    expect(Object.values(request.request.body)).toContain(expected);
    return request;
  }

  it('sends one after another in the order made, four before it takes a breath', async () => {
    const times = ['07:00', '09:00', '12:00', '13:00', '15:00'];
    await queue.createMessage(times.map(clockOn));
    for (const time of times.slice(0, 4)) (await next(time)).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual(['pending 0']));
    await tick();
    (await next('15:00')).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
    expect(sender.isTimesheetSyncFailed).toBe(false);
  });

  it.each<[string, (request: TestRequest) => void, string[], string]>([
    [
      'the server fails twice',
      request => refuse(request, 500),
      ['failed 1', 'ignore 2'],
      'Server error when trying to process your request. Please contact support.',
    ],
    [
      'the office keeps the job open',
      request => refuse(request, 422, { errors: [{ code: 215 }] }),
      ['failed 1', 'ignore 2'],
      'This job/quote is currently opened by another user. Please try again later.',
    ],
    [
      'the cost centre is of another job',
      request => refuse(request, 422, { errors: [{ code: 11 }] }),
      ['failed 1', 'ignore 2'],
      'Job Cost Center not found in tarvex',
    ],
    [
      'the job is gone',
      request => refuse(request, 422, { errors: [{ code: 216 }] }),
      ['ignore 1'],
      'This job/quote is not found or does not exist in tarVEX.',
    ],
  ])('stops trying when %s', async (_, answer, expected, reason) => {
    const refused = vi.fn();
    register({ finalCodes: [216], refused });
    await queue.createMessage(clockOn('07:00'));
    for (const state of expected) {
      await tick();
      answer(await next('07:00'));
      await vi.waitFor(async () => expect(await states()).toEqual([state]));
    }
    await tick();
    expect((await messages.get())[0].errMsg).toBe(reason);
    expect(refused).toHaveBeenCalledTimes(expected.length === 1 ? 1 : 0);
    await vi.waitFor(() => expect(sender.isTimesheetSyncFailed).toBe(true));

    await queue.createMessage(clockOn('12:00'));
    (await next('07:00')).flush(null);
    (await next('12:00')).flush(null);
    await vi.waitFor(() => expect(sender.isTimesheetSyncFailed).toBe(false));
  });

  it('lets no clock-off arrive after it was taken back, however often the server fails', async () => {
    const [monday, tuesday] = ['2026-03-02 07:00', '2026-03-03 07:00'];
    await queue.createMessage([clockOff(monday, '17:00'), clockOff(monday, 'undone'), clockOn(tuesday)]);
    refuse(await next('17:00'), 500);
    (await next(tuesday)).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual(['failed 1', 'pending 0']));
    await tick();
    refuse(await next('17:00'), 500);
    await vi.waitFor(async () => expect(await states()).toEqual(['ignore 2', 'pending 0']));
    await tick();
    TestBed.inject(Platform).resume.next();
    sender.unSubscribeTimer();
    (await next('17:00')).flush(null);
    (await next('undone')).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it.each<[string, (request: TestRequest) => void]>([
    ['a lost connection', request => request.error(new ProgressEvent('error'))],
    ['a gateway without a server', request => refuse(request, 503)],
    ['a server in a rush', request => refuse(request, 429)],
    ['the login page of a hotel', showPage],
  ])('blames no message for %s, and leaves the others for later', async (_, fail) => {
    await queue.createMessage([clockOn('07:00'), clockOn('12:00')]);
    for (let attempt = 0; attempt < 3; attempt++) {
      fail(await next('07:00'));
      fail(await nextQuestion());
      await vi.waitFor(() => expect(messages.inFlight.size).toBe(0));
      expect(await states()).toEqual(['pending 0', 'pending 0']);
      expect(sender.isTimesheetSyncFailed).toBe(false);
      await tick();
    }
    (await next('07:00')).flush(null);
    (await next('12:00')).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it.each<[string, (request: TestRequest) => unknown]>([
    ['breaks the connection', request => request.error(new ProgressEvent('error'))],
    ['lasts too long for a gateway', request => refuse(request, 504)],
    [
      'is denied whatever the token',
      async request => {
        refuse(request, 401);
        (await nextRequest('/oauth2/token')).flush({ access_token: 'new', refresh_token: 'next' });
        refuse(await next('stuck'), 401);
      },
    ],
  ])('puts aside what alone %s, and sends the others', async (_, fail) => {
    const logout = vi.fn();
    TestBed.inject(EventService).events.EVENT_LOGOUT.subscribe(logout);
    await firstValueFrom(TestBed.inject(AuthService).setTokens$({ accessToken: 'old', refreshToken: 'first' }));
    await queue.createMessage([materials('stuck'), materials('after it'), clockOn('07:00')]);
    for (const state of ['failed 1', 'failed 2', 'ignore 3']) {
      await fail(await next('stuck'));
      (await nextQuestion()).flush({});
      if (state === 'failed 1') (await next('07:00')).flush(null);
      await vi.waitFor(async () => expect(await states()).toEqual([state, 'pending 0']));
      if (state !== 'ignore 3') await tick();
    }
    await vi.waitFor(() => expect(sender.isTimesheetSyncFailed).toBe(true));
    expect(logout).not.toHaveBeenCalled();

    // The stuck message gets another chance with the next change, which doesn't wait for it.
    await queue.createMessage(clockOn('12:00'));
    (await next('12:00')).flush(null);
    (await next('stuck')).flush({});
    await vi.waitFor(async () => expect(await states()).toEqual(['pending 0']));
    await tick();
    (await next('after it')).flush({});
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('sends a corrected time card after the server has failed at the first one', async () => {
    const card = (technicianNotes: string) => ({ ...materials(technicianNotes), entityType: 'schedule' as const });
    await queue.createMessage(card('first'));
    const first = await next('first');
    await queue.createMessage(card('corrected'));
    refuse(first, 500);
    (await next('corrected')).flush(77);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('sends a message of a kind that only an older app had', async () => {
    const entity = { type: 'gone', entityObj: {} };
    const old = { ...new ApiMessage(), type: { type: 'post' }, isTimeSheet: true, body: { Note: 'old' }, entity };
    await messages.store(messages.createObject(old), true);
    void sender.setIsMessageAvailable(true);
    (await next('old')).flush({});
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('stops a message that the technician gives up, and no message when he gives up something else', async () => {
    const loading = TestBed.inject(LoadingService);
    const wait = () => {
      const givenUp$ = new Subject<never>();
      vi.spyOn(loading, 'givenUp$', 'get').mockReturnValue(givenUp$);
      return givenUp$;
    };
    const somethingElse = wait();
    await queue.createMessage([clockOn('07:00'), clockOn('12:00')]);
    const first = await next('07:00');
    somethingElse.error(new TimeoutError());
    expect(first.cancelled).toBe(false);
    first.flush(null);

    const second = await next('12:00');
    const it = wait();
    const [{ id }] = await messages.get();
    const reason = sender.sendNow(id);
    await vi.waitFor(() => expect(it.observed).toBe(true));
    it.error(new TimeoutError());
    expect(await reason).toMatch(/^No answer/);
    expect([second.cancelled, await states()]).toEqual([true, ['pending 0']]);
    await tick();
    (await next('12:00')).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('ends the wait for a message that has arrived, even if its answer is never written back', async () => {
    register({ succeeded: () => new Promise(() => {}) });
    await queue.createMessage([clockOn('07:00')]);
    (await next('07:00')).flush(null);
    const givenUp$ = new Subject<never>();
    vi.spyOn(TestBed.inject(LoadingService), 'givenUp$', 'get').mockReturnValue(givenUp$);
    const [{ id }] = await messages.get();
    const reason = sender.sendNow(id);
    await vi.waitFor(() => expect(givenUp$.observed).toBe(true));
    givenUp$.error(new TimeoutError());
    expect(await reason).toMatch(/^No answer/);
  });

  it('lets no later change of a record overtake one that failed', async () => {
    await queue.createMessage([materials('first'), materials('second'), clockOn('07:00')]);
    refuse(await next('first'), 500);
    (await next('07:00')).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual(['failed 1', 'pending 0']));
    await tick();
    (await next('first')).flush({});
    (await next('second')).flush({});
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('sends the others while a large photo takes minutes, and nothing twice', async () => {
    await queue.createMessage([materials('slow'), materials('after it'), clockOn('07:00')]);
    const slow = await next('slow');
    for (let period = 0; period < 11; period++) await tick();
    TestBed.inject(HttpTestingController).expectNone(() => true);
    await tick();
    (await next('07:00')).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual(['pending 0', 'pending 0']));
    await tick();
    slow.flush({});
    await vi.waitFor(async () => expect(await states()).toEqual(['pending 0']));
    await tick();
    (await next('after it')).flush({});
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });

  it('goes on in the background until all is sent, and again when the app is back', async () => {
    vi.useFakeTimers();
    const passes = vi.spyOn(sender, 'checkIsMessagesAvailable');
    const runs = async () => {
      passes.mockClear();
      await vi.advanceTimersByTimeAsync(5 * sender.delay);
      return passes.mock.calls.length;
    };
    const { pause, resume } = TestBed.inject(Platform);
    sender.runTimsheetDataService();
    expect(await runs()).toBe(5);
    pause.next();
    expect(await runs()).toBe(1);
    resume.next();
    // One pass begins at once, and five follow by the timer.
    expect(await runs()).toBe(6);
    sender.appLogout();
    expect(await runs()).toBe(0);
  });

  it('lets what lacks an id wait until another message may have brought it', async () => {
    let isKnown = false;
    register({ complete: async () => isKnown });
    await queue.createMessage([clockOn('07:00'), materials('other')]);
    const other = await next('other');
    expect(await states()).toEqual(['waitingInfo 0', 'pending 0']);
    isKnown = true;
    other.flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual(['pending 0']));
    await tick();
    (await next('07:00')).flush(null);
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });
});
