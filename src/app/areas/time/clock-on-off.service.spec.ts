import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { withServer } from '../../../testing/server';
import { EventService } from '../../base/basics/event.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { ConfigService } from '../../base/server/config.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { DBConnectionService } from '../../base/store/db-connection.service';
import { fromServer } from '../../base/store/from-server';
import { GEOSTAMPING_FORCE, TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ClockOnOffService } from './clock-on-off.service';
import { CLOCK_OFF, CLOCK_OFF_ANYWAY, CLOCK_ON, UNDO_CLOCK_OFF } from './clock-record';
import { Schedule } from './schedule';
import { ScheduleBlockTSService } from './schedule-block-ts.service';
import { SchedulesDbService } from './schedules-db.service';
import { StoppedRecordingsService } from './stopped-recordings.service';

const TODAY = '2026-03-05';
const PAGE = '/timesheet-tabs/agenda-ts';

describe('ClockOnOffService', () => {
  let clock: ClockOnOffService;
  let navParams: Record<string, unknown>;
  const navigateForward = vi.fn();

  const at = (time: string) => vi.setSystemTime(new Date(`${time.length > 8 ? '' : `${TODAY}T`}${time}`));
  const login = (user: Partial<User>) => TestBed.inject(UserService).update(user);
  const configure = (settings: object) =>
    TestBed.inject(TimesheetConfigService).store(
      fromServer(TimesheetConfig, { CompanyId: 0, ScheduleFormat: 15, TimeBlockThreshold: 7, ...settings }),
    );
  /** `periods` are texts such as `08:00-12:00`. */
  const record = (date: string, ...periods: string[]) => {
    const Blocks = periods.flatMap(period => {
      const [StartTime, EndTime] = period.split('-').map(time => `${date} ${time}`);
      // The server lists recorded time twice.
      return [false, true].map(IsJobCard => ({ StartTime, EndTime, Hours: 1, IsJobCard }));
    });
    const schedule = { Date: date, ProjectId: 4, AssociatedId: 41, ScheduleType: 3, Blocks };
    return TestBed.inject(SchedulesDbService).updateMultiple([fromServer(Schedule, schedule)]);
  };
  const queued = async () => (await TestBed.inject(ApiMessageDbService).get()).map(({ body }) => body);
  const choose = (choice: object) => {
    Object.assign(navParams, choice);
    return clock.processServiceData();
  };

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    at('08:04:10');
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        UserService,
        { provide: NetworkService, useValue: { isOnline$: of(false) } },
        { provide: NavController, useValue: { navigateForward } },
      ],
    });
    navigateForward.mockClear();
    onPhone();
    navParams = TestBed.inject(NavParamsService).navParams;
    await login({ name: 'Ann', defaultCompany: { id: 0 }, currentModule: 'TS', isTime24: true });
    await configure({});
    clock = TestBed.inject(ClockOnOffService);
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });

  it('goes back to the server’s state when clock messages are discarded', async () => {
    const discard = async () => {
      const [message] = await TestBed.inject(ApiMessageDbService).get();
      await TestBed.inject(TimeSheetAPIMessageService).discard(message);
    };
    await clock.clockOn();
    await discard();
    expect(await clock.setupClock(TODAY)).toBe(CLOCK_ON);

    await login({ clockOnOff: { ClockOnTime: `${TODAY} 08:04:10`, ClockOffTime: '-' } });
    expect(await clock.setupClock(TODAY)).toBe(CLOCK_OFF);
    await record(TODAY, '08:00-17:00');
    at('17:00:00');
    await clock.presentClockOffWarning(PAGE);
    expect(await queued()).toHaveLength(2);
    await discard();
    expect(await clock.setupClock(TODAY)).toBe(UNDO_CLOCK_OFF);
    await discard();
    expect(await clock.setupClock(TODAY)).toBe(CLOCK_OFF);
  });

  it('clocks off after a day without gaps, and is clocked on again when that is undone', async () => {
    const refreshed = vi.fn();
    TestBed.inject(EventService).events.EVENT_TIMESHEET_REFRESH_AGENDA.subscribe(refreshed);
    expect(await clock.setupClock(TODAY)).toBe(CLOCK_ON);
    // The technician taps twice, here and at the clock-off below.
    await Promise.all([clock.clockOn(), clock.clockOn()]);
    expect(await clock.setupClock(TODAY)).toBe(CLOCK_OFF);
    expect(await clock.setupClock('2026-03-06')).toBe(0);

    await record(TODAY, '08:00-12:00', '12:00-17:00');
    at('16:55:00');
    await Promise.all([clock.presentClockOffWarning(PAGE), clock.presentClockOffWarning(PAGE)]);
    expect(navigateForward).not.toHaveBeenCalled();
    expect(await clock.get()).toEqual([
      {
        userName: 'Ann',
        startTimeClockOn: `${TODAY} 08:04:10`,
        endTimeClockOff: `${TODAY} 16:55:00`,
        clockStatus: UNDO_CLOCK_OFF,
        recordedHrs: 2,
        totalWorkDay: '0:00:00',
      },
    ]);
    expect(await clock.getFormattedTime(await clock.getstartTimeClockOn())).toBe('08:00');

    await clock.undoClockOff();
    await clock.undoClockOff();
    expect(await clock.get()).toMatchObject([{ clockStatus: CLOCK_OFF, endTimeClockOff: '' }]);
    expect(await queued()).toEqual([
      { ClockOnTime: `${TODAY} 08:04:10` },
      { ClockOffTime: `${TODAY} 16:55:00` },
      { ClockOffTime: `${TODAY} 16:55:00` },
      { ClockOffTime: TODAY },
    ]);
    expect(refreshed).toHaveBeenCalledTimes(3);
  });

  it.each([
    ['the only company is company 0', false, 0],
    ['one of several has its number', true, 3],
  ])('clocks for his company: %s', async (_, isMultiCompany, companyId) => {
    await TestBed.inject(ConfigService).update({ settings: { company: { isMultiCompany }, incTax: true } });
    await login({ defaultCompany: { id: 3 } });
    await clock.clockOn();
    expect(await TestBed.inject(ApiMessageDbService).get()).toMatchObject([{ entity: { companyId } }]);
  });

  it('knows the times of a technician whose session expires meanwhile', async () => {
    const expire = async () => TestBed.inject(UserService).clearData();
    const comeBack = () => login({ name: 'Ann', defaultCompany: { id: 0 } });
    const queueing = vi.spyOn(TestBed.inject(ApiMessageIntakeService), 'updateAndProcessApiMessageConfs');
    queueing.mockImplementationOnce(expire);
    await clock.clockOn();
    await comeBack();
    expect(await clock.setupClock(TODAY)).toBe(CLOCK_OFF);

    queueing.mockImplementationOnce(expire);
    await clock.clockOff();
    await comeBack();
    expect(await clock.setupClock(TODAY)).toBe(UNDO_CLOCK_OFF);
  });

  it('clocks off in spite of a gap, and undoes that, without asking for the position that the company insists on', async () => {
    await configure({ GeoStamping: GEOSTAMPING_FORCE });
    await clock.clockOn();
    await record(TODAY, '08:00-12:00', '12:30-17:00');
    at('17:01:00');
    await clock.presentClockOffWarning(PAGE);
    // The technician records a part of the gap while the warning is open.
    await record(TODAY, '12:00-12:15');
    at('17:05:00');
    await choose({ isClockContinue: true, workDay: '8:56:50' });
    // A second tap, and a later return to the page, must change nothing.
    at('17:20:00');
    await choose({ isClockContinue: true, workDay: '8:56:50' });
    expect(await clock.get()).toMatchObject([
      {
        clockStatus: CLOCK_OFF_ANYWAY,
        endTimeClockOff: `${TODAY} 17:01:00`,
        recordedHrs: 3,
        totalWorkDay: '8:56:50',
      },
    ]);
    await clock.undoClockOff();
    expect(await clock.get()).toMatchObject([{ clockStatus: CLOCK_OFF, endTimeClockOff: '' }]);
    expect(await queued()).toEqual([
      { ClockOnTime: `${TODAY} 08:04:10` },
      { ClockOffTime: `${TODAY} 17:01:00` },
      { ClockOffTime: `${TODAY} 17:01:00` },
      { ClockOffTime: TODAY },
    ]);
  });

  describe('with a gap in the day', () => {
    beforeEach(async () => {
      await clock.clockOn();
      await record(TODAY, '08:00-12:00', '12:30-17:00');
      at('17:01:00');
      await clock.presentClockOffWarning(PAGE);
    });

    it('queues the clock-off before it shows the gap', async () => {
      expect(navigateForward).toHaveBeenCalledWith('/clock-off-warning');
      expect(clock.unanswered).toMatchObject({
        scd: { gapTime: [{ startTime: '12:00', endTime: '12:30', duration: '0:30:00' }], recordedHrs: 2 },
        clockOnOffData: { startTimeClockOn: `${TODAY} 08:04:10`, endTimeClockOff: `${TODAY} 17:01:00` },
        tClockData: { startTimeClockOn: `${TODAY} 08:00`, endTimeClockOff: `${TODAY} 17:00` },
        page: PAGE,
      });
      expect((await queued()).at(-1)).toEqual({ ClockOffTime: `${TODAY} 17:01:00` });
      expect(await clock.setupClock(TODAY)).toBe(CLOCK_OFF);
    });

    it.each([
      ['as he says', { isClockContinue: false }],
      ['where he leaves without a word', {}],
    ])('stays clocked on %s', async (_, choice) => {
      await choose(choice);
      expect(await clock.get()).toMatchObject([{ clockStatus: CLOCK_OFF, endTimeClockOff: '' }]);
      expect((await queued()).slice(2)).toEqual([{ ClockOffTime: TODAY }]);
    });

    it.each([
      ['clocks off anyway', { isClockContinue: true }],
      ['doesn’t want to clock off', { isClockContinue: false }],
      ['leaves without a word', {}],
    ])('stays clocked off since the warning if the technician %s the next morning', async (_, choice) => {
      at('2026-03-06T07:00:00');
      await choose(choice);
      expect((await queued()).at(-1)).toEqual({ ClockOffTime: `${TODAY} 17:01:00` });
      expect(await clock.setupClock('2026-03-06')).toBe(CLOCK_ON);
    });
  });

  it.each([
    ['nothing recorded', [], '08:00', '17:00', []],
    ['nothing within the period', ['06:00-08:00', '17:00-18:00'], '08:00', '17:00', ['08:00-17:00 9:00:00']],
    ['a short block within a long one', ['08:00-17:00', '09:00-10:00'], '08:00', '17:00', []],
    ['less than a minute', ['08:00-17:00'], '08:00', '17:00:40', []],
    ['a block until midnight', ['18:00-00:00'], '17:00', '24:00', ['17:00-18:00 1:00:00']],
  ])('finds the gaps of a day with %s', async (_, periods, on, off, gaps) => {
    if (periods.length) await record(TODAY, ...periods);
    const { gapTime } = await clock.getScheduleBlockGaps(`${TODAY} ${on}`, `${TODAY} ${off}`);
    expect(gapTime.map(({ startTime, endTime, duration }) => `${startTime}-${endTime} ${duration}`)).toEqual(gaps);
  });

  it('counts what was reported, and takes neither a plan for work nor what isn’t submitted for a gap', async () => {
    const planned = { StartTime: `${TODAY} 08:00`, EndTime: `${TODAY} 10:00`, Hours: 2 };
    const schedule = fromServer(Schedule, { Date: TODAY, ProjectId: 4, AssociatedId: 42, Blocks: [planned] });
    await TestBed.inject(SchedulesDbService).store([schedule]);
    const times = { date: TODAY, startTime: `${TODAY} 10:00`, endTime: `${TODAY} 12:00`, projectInfo: null };
    await TestBed.inject(StoppedRecordingsService).keep({ id: 'a', ...times });
    await TestBed.inject(ScheduleBlockTSService).store({
      date: TODAY,
      startTime: '12:30',
      projectInfo: { tarVEXId: 4 },
    });
    await record(TODAY, '12:00-12:30');
    const gaps = await clock.getScheduleBlockGaps(`${TODAY} 08:00`, `${TODAY} 17:00`);
    expect(gaps).toMatchObject({
      gapTime: [{ startTime: '08:00', endTime: '10:00' }],
      recordedHrs: 1,
      openTimes: [times, { startTime: `${TODAY} 12:30`, endTime: null, projectInfo: { tarVEXId: 4 } }],
    });
  });

  it('takes a recording that only began at midnight for no time of the day before', async () => {
    const startTime = '2026-03-06 00:00';
    await TestBed.inject(ScheduleBlockTSService).store({ date: TODAY, startTime });
    const { gapTime } = await clock.getScheduleBlockGaps(`${TODAY} 22:00`, '2026-03-06 02:00');
    expect(gapTime).toMatchObject([{ date: TODAY, startTime: '22:00', endTime: '00:00' }]);
  });

  it.each([
    ['2026-03-29', '4:00:00'],
    ['2026-10-25', '6:00:00'],
  ])('measures a gap over the clock change of %s as it passed', async (day, duration) => {
    vi.stubEnv('TZ', 'Europe/Berlin');
    at(`${day}T08:00`);
    await record(day, '06:00-08:00');
    const { gapTime } = await clock.getScheduleBlockGaps(`${day} 01:00`, `${day} 08:00`);
    expect(gapTime).toEqual([{ date: day, startTime: '01:00', endTime: '06:00', duration }]);
  });

  it.each([
    ['just before midnight', '23:58:00', '2026-03-06 00:00'],
    ['after midnight', '2026-03-06T00:31:00', '2026-03-06 00:30'],
  ])('knows what was recorded when somebody clocks off %s', async (_, time, end) => {
    await record(TODAY, '08:00-12:00', '13:00-00:00');
    await clock.clockOn();
    at(time);
    await clock.presentClockOffWarning(PAGE);
    const afterMidnight = { date: '2026-03-06', startTime: '00:00', endTime: '00:30', duration: '0:30:00' };
    expect(clock.unanswered).toMatchObject({
      scd: {
        gapTime: [
          { date: TODAY, startTime: '12:00', endTime: '13:00', duration: '1:00:00' },
          ...(end.endsWith('00:30') ? [afterMidnight] : []),
        ],
      },
      tClockData: { endTimeClockOff: end },
    });
  });

  it.each([
    ['clocked on', `${TODAY} 07:00:00`, '-', CLOCK_OFF, { endTimeClockOff: '', totalWorkDay: 0, recordedHrs: 0 }],
    [
      'clocked off',
      `${TODAY} 07:00:00`,
      `${TODAY} 08:00:00`,
      UNDO_CLOCK_OFF,
      { endTimeClockOff: `${TODAY} 08:00:00`, totalWorkDay: '1:00:00', recordedHrs: 1 },
    ],
    ['not clocked on since yesterday', '2026-03-04 07:00:00', '-', CLOCK_ON, undefined],
    ['not clocked on', '-', '-', CLOCK_ON, undefined],
  ])('learns from the server who has %s elsewhere', async (_, ClockOnTime, ClockOffTime, status, stored) => {
    await record(TODAY, '07:00-08:00');
    await login({ clockOnOff: { ClockOnTime, ClockOffTime } });
    expect(await clock.setupClock(TODAY)).toBe(status);
    expect(await clock.get()).toMatchObject(stored ? [stored] : []);
  });

  it('keeps a record for each user, until the next day', async () => {
    await clock.clockOn();
    await login({ name: 'Bob' });
    await clock.clockOn();
    await clock.clockOn();
    expect((await clock.get()).map(({ userName }) => userName)).toEqual(['Ann', 'Bob']);
    at('2026-03-06T07:00');
    expect(await clock.setupClock('2026-03-06')).toBe(CLOCK_ON);
    expect(await clock.get()).toEqual([]);
  });

  it('clocks a night shift off in the morning, and the next one on', async () => {
    const statusAt = (time: string) => {
      at(`2026-03-06T${time}`);
      return clock.setupClock('2026-03-06');
    };
    at('22:00:00');
    await clock.clockOn();
    await record(TODAY, '22:00-23:00');
    expect(await statusAt('00:05')).toBe(CLOCK_OFF);
    expect(await statusAt('06:00')).toBe(CLOCK_OFF);
    await clock.presentClockOffWarning(PAGE);
    expect(clock.unanswered!.scd.gapTime).toEqual([
      { date: TODAY, startTime: '23:00', endTime: '00:00', duration: '1:00:00' },
      { date: '2026-03-06', startTime: '00:00', endTime: '06:00', duration: '6:00:00' },
    ]);
    await choose({ isClockContinue: true });
    expect((await queued()).at(-1)).toEqual({ ClockOffTime: '2026-03-06 06:00:00' });
    expect(await statusAt('06:01')).toBe(CLOCK_ON);
    // The technician forgets to clock off.
    await clock.clockOn();
    at('2026-03-07T07:00');
    expect(await clock.setupClock('2026-03-07')).toBe(CLOCK_ON);
  });

  it('clocks off if recorded time can’t be read', async () => {
    await clock.clockOn();
    vi.spyOn(TestBed.inject(SchedulesDbService), 'get').mockRejectedValue(new Error('disk error'));
    at('17:00:00');
    await clock.presentClockOffWarning(PAGE);
    expect(await clock.setupClock(TODAY)).toBe(UNDO_CLOCK_OFF);
  });

  it('tells the page when a full phone can’t keep the clock-on', async () => {
    vi.spyOn(TestBed.inject(DBConnectionService).dbRef!, 'executeSet').mockRejectedValue(new Error('disk is full'));
    await expect(clock.clockOn()).rejects.toThrow('disk is full');
    expect(await clock.setupClock(TODAY)).toBe(CLOCK_ON);
  });
});
