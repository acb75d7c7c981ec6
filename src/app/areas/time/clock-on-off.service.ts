import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { DATE, DATE_TIME, formatDate, readDate, readDateAs, writeDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { Once } from '../../base/basics/once';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { UserService } from '../../base/server/user.service';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { Column } from '../../base/store/table-types';
import { SetupService } from '../company/setup.service';
import { ClockOnOffRecord } from './clock-on-off-record';
import {
  CLOCK_OFF,
  CLOCK_OFF_ANYWAY,
  CLOCK_ON,
  ClockOffData,
  ClockRecord,
  ClockStatus,
  Gap,
  GapResult,
  OpenTime,
  OpenTimeTexts,
  UNDO_CLOCK_OFF,
} from './clock-record';
import { Schedule } from './schedule';
import { ScheduleBlock, endAfter } from './schedule-block';
import { RunningBlock, ScheduleBlockTSService } from './schedule-block-ts.service';
import { SchedulesDbService } from './schedules-db.service';
import { UnsubmittedTimesService } from './unsubmitted-times.service';

const CLOCK_TIME = 'YYYY-MM-DD HH:mm:ss';

/** In hours. If a technician clocked on before today and longer ago than this, he forgot to clock off. */
const LONGEST_NIGHT_SHIFT = 13;

/** When the technicians of this device began and ended their working day. */
@Injectable({ providedIn: 'root' })
export class ClockOnOffService extends KeptTableService<ClockRecord> {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly eventService = inject(EventService);
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly setupService = inject(SetupService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsubmittedTimes = inject(UnsubmittedTimesService);
  private readonly userService = inject(UserService);

  readonly DB_KEY = 'Clock-On/Off';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'id', type: 'int', isIndex: false },
  ];

  private readonly once = new Once();
  private timeFormat = 'HH:mm';
  /**
   * The clock-off for which the technician still has to say what to do about its gaps, and the page to which he then
   * returns.
   */
  unanswered?: ClockOffData & { page: string };

  constructor() {
    super();
    void this.getTimeSetting();
    this.eventService.events.EVENT_TIME_FORMAT_UPDATE.subscribe(() => void this.getTimeSetting());
    inject(MessageHandlersService).register(['clock-on-off'], { discarded: message => this.forget(message) });
  }

  createObject(record: ServerRecord): ClockRecord {
    return record as ClockRecord;
  }

  async getTimeSetting(): Promise<void> {
    try {
      this.timeFormat = await this.userService.getTimeFormat();
    } catch (error) {
      this.logService.err('getTimeSetting() in clock-on-off service ', error);
    }
  }

  /** The clock button for the day that a page shows. Only today has one: for any other day, the answer is 0. */
  async setupClock(date: string): Promise<ClockStatus | 0> {
    const today = formatDate();
    const record = (await this.getExistingUserData()) ?? (await this.takeFromServer(today));
    if (date !== today) return 0;
    if (!record) return CLOCK_ON;
    if (isOfThisShift(record)) return record.clockStatus;
    await this.delete();
    return CLOCK_ON;
  }

  /** Takes over what the server knows of today's clock. The technician may have clocked on with another device. */
  private async takeFromServer(today: string): Promise<ClockRecord | undefined> {
    const { ClockOnTime, ClockOffTime } = (await this.userService.get())?.clockOnOff ?? {};
    if (!ClockOnTime?.startsWith(today)) return undefined;
    const clockOn = ClockOnTime.slice(0, 19);
    const clockOff = ClockOffTime && ClockOffTime !== '-' ? ClockOffTime.slice(0, 19) : '';
    const gaps = clockOff ? await this.getScheduleBlockGaps(clockOn, clockOff) : undefined;
    const record: ClockRecord = {
      userName: await this.getUserName(),
      startTimeClockOn: clockOn,
      endTimeClockOff: clockOff,
      clockStatus: clockOff ? UNDO_CLOCK_OFF : CLOCK_OFF,
      recordedHrs: gaps?.recordedHrs ?? 0,
      totalWorkDay: this.getTimeDiff(clockOff, clockOn).duration ?? 0,
    };
    await this.updateClockData(record, false);
    return record;
  }

  /**
   * Called when an unsent clock-on or clock-off was discarded. Once no other message of the same shift waits, the clock
   * shows again what the server has.
   */
  private async forget({ entity }: ApiMessage): Promise<void> {
    const isOfShift = ({ clockOnTime }: ServerRecord) => clockOnTime === entity!.entityObj['clockOnTime'];
    const waiting = await this.apiMessageDbService.get({ filters: { entityType: 'clock-on-off' } });
    if (waiting.filter(message => isOfShift(message.entity!.entityObj)).length > 1) return;
    const own = await this.getExistingUserData();
    if (!own || !isOfShift({ clockOnTime: own.startTimeClockOn })) return;
    await this.store((await this.get()).filter(({ userName }) => userName !== own.userName));
    await this.refreshAgenda();
  }

  clockOn(): Promise<void> {
    return this.once.take('clockOn', async () => {
      const startTimeClockOn = formatDate(null, CLOCK_TIME);
      const userName = await this.getUserName();
      await this.updateClockData({ userName, clockStatus: CLOCK_OFF, startTimeClockOn, endTimeClockOff: null }, true);
      await this.refreshAgenda();
    });
  }

  /**
   * Clocks off. If time is missing or isn't submitted, a page asks the technician what to do, and then leads back to
   * `page`.
   */
  presentClockOffWarning(page: string): Promise<void> {
    return this.once.take('clockOff', async () => {
      const data = await this.clockOff();
      if (!data) return;
      this.unanswered = { ...data, page };
      await this.navController.navigateForward('/clock-off-warning');
    });
  }

  /**
   * Tells the server first and looks for gaps afterwards, because the technician may leave the warning unanswered.
   * False if there is nothing to warn about.
   */
  async clockOff(): Promise<ClockOffData | false> {
    const endTimeClockOff = formatDate(null, CLOCK_TIME);
    const record = { ...(await this.getClockedOn()), endTimeClockOff };
    await this.updateClockData(record, true);

    const tClockData = {
      startTimeClockOn: await this.getRounded(record.startTimeClockOn),
      endTimeClockOff: await this.getRounded(endTimeClockOff),
    };
    const scd = await this.getScheduleBlockGaps(tClockData.startTimeClockOn, tClockData.endTimeClockOff);
    if (scd.gapTime.length || scd.openTimes.length) return { scd, clockOnOffData: record, tClockData };

    const recordedHrs = scd.recordedHrs || record.recordedHrs || 0;
    const totalWorkDay = record.totalWorkDay || '0:00:00';
    await this.endDay({ ...record, clockStatus: UNDO_CLOCK_OFF, recordedHrs, totalWorkDay });
    return false;
  }

  /**
   * Does what the technician has chosen on the warning page. If he hasn't confirmed the clock-off, it is taken back,
   * unless his shift is long over, such as on the next morning.
   */
  async processServiceData(): Promise<void> {
    const isClockContinue = this.navParams.get('isClockContinue', false);
    this.navParams.reset('isClockContinue');
    if (!this.unanswered) return;
    const { clockOnOffData, tClockData } = this.unanswered;
    // The choice is taken only once, so that a second tap finds nothing left to decide.
    this.unanswered = undefined;
    if (!isClockContinue) return isOfThisShift(clockOnOffData) ? this.takeBack(clockOnOffData) : this.refreshAgenda();

    // The hours are counted again, because the technician may have recorded some of the gaps meanwhile.
    const { recordedHrs } = await this.getScheduleBlockGaps(tClockData.startTimeClockOn, tClockData.endTimeClockOff);
    await this.endDay({
      ...clockOnOffData,
      clockStatus: CLOCK_OFF_ANYWAY,
      recordedHrs,
      totalWorkDay: this.navParams.get('workDay', ''),
      isClockOff: false,
    });
  }

  private async endDay(record: ClockRecord): Promise<void> {
    await this.updateClockData(record, true);
    await this.refreshAgenda();
    // After a night shift, the agenda offers the next clock-on instead of showing the clock-off. So a toast tells the
    // time of the clock-off.
    if (record.startTimeClockOn.startsWith(formatDate())) return;
    const time = this.convertAmPmTime(record.endTimeClockOff!.slice(11, 16));
    void this.toastService.presentToast(`${this.translate.instant('Clocked off')}: ${time}`);
  }

  async undoClockOff(): Promise<void> {
    const record = await this.getClockedOn();
    // This is a second tap: the clock-off is taken back already.
    if (!record.endTimeClockOff) return;
    await this.takeBack(record);
  }

  /** Takes a clock-off back. For the server, a clock-off with only a date and no time means that there was none. */
  private async takeBack(record: ClockRecord): Promise<void> {
    await this.formatMessage({ ...record, endTimeClockOff: record.endTimeClockOff!.slice(0, 10) });
    await this.updateClockData({ ...record, clockStatus: CLOCK_OFF, endTimeClockOff: '' }, false);
    await this.refreshAgenda();
  }

  /**
   * Finds the parts of a clocked period without any time that was recorded, typed or confirmed. Planned time doesn't
   * count.
   */
  async getScheduleBlockGaps(clockOn: string, clockOff: string): Promise<GapResult> {
    const [start, end] = [clockOn, clockOff].map(time => formatDate(time, CLOCK_TIME));
    const isWithin = (period: Period) => period.end > start && period.start < end;
    const periodsOf = (blocks: ScheduleBlock[]) => blocks.flatMap(block => periodOf(block) ?? []).filter(isWithin);
    // Whoever clocks off after midnight has recorded time on the day before, too.
    const schedules = await this.read(this.schedulesDbService.getScheduleByDates(formatDate(clockOn), formatDate()));
    const reported = periodsOf(schedules.flatMap(({ jobcardBlocks }) => jobcardBlocks));
    const running = await this.scheduleBlockTSService.getDbData();
    // In Service, finished travel is stored with the work after it until that work is reported.
    const travel = periodsOf(running?.schedule ? new Schedule(running.schedule).jobcardBlocks : []);
    const open = [...(await this.read(this.unsubmittedTimes.get())), ...this.openTimeOf(running)]
      .map(time => ({ time, start: `${time.startTime}:00`, end: time.endTime ? `${time.endTime}:00` : end }))
      .filter(isWithin);
    const hours = reported.reduce((sum, block) => sum + block.hours, 0);
    return {
      gapTime: schedules.length || open.length ? this.findGaps([...reported, ...travel, ...open], start, end) : [],
      recordedHrs: Math.round(hours * 100) / 100,
      openTimes: open.map(({ time }) => time),
    };
  }

  /** The running recording as `OpenTime`, if there is one. */
  private openTimeOf(running: RunningBlock | null): OpenTime[] {
    const { date = '', startTime: start, projectInfo = null } = running ?? {};
    const startTime = this.dateTimeService.convertDateAndTimeToDateTime(date, start);
    return startTime ? [{ date, startTime, endTime: null, projectInfo }] : [];
  }

  /** Records that can't be read count as none, so that the technician can clock off all the same. */
  private read<T>(records: Promise<T[]>): Promise<T[]> {
    return records.catch(error => {
      this.logService.err('getScheduleBlockGaps() in clock-on-off service ', error);
      return [];
    });
  }

  private findGaps(periods: Period[], start: string, end: string): Gap[] {
    const gaps: Gap[] = [];
    let covered = start;
    // Time is entered day by day, so a gap that goes past midnight becomes one gap for each day.
    const addGap = (from: string, until: string) => {
      const midnight = formatDate(`${formatDate(from)} 24:00`, CLOCK_TIME);
      const gap = this.getTimeDiff(until < midnight ? until : midnight, from);
      if (gap.duration) gaps.push(gap);
      if (until > midnight) addGap(midnight, until);
    };
    for (const period of sortedBy(periods, ['start'])) {
      addGap(covered, period.start);
      if (period.end > covered) covered = period.end;
    }
    addGap(covered, end);
    return gaps;
  }

  /** The time between `start` and `end`. Empty if it is less than a minute. */
  getTimeDiff(end: string | null, start: string | null): Gap | Partial<Record<keyof Gap, undefined>> {
    const from = readDateAs(start ?? '', CLOCK_TIME);
    const to = readDateAs(end ?? '', CLOCK_TIME);
    if (!(to.diff(from, 'minutes') > 0)) return {};
    return {
      date: from.format(DATE),
      startTime: this.convertAmPmTime(from.format('HH:mm')),
      endTime: this.convertAmPmTime(to.format('HH:mm')),
      duration: this.dateTimeService.recordedTime(from.toDate(), to.toDate()),
    };
  }

  describe({ startTime, endTime, projectInfo, lostWork = '' }: OpenTime): OpenTimeTexts {
    const times = [startTime, ...(endTime ? [endTime] : [])].map(time =>
      this.convertAmPmTime(time.slice(-'HH:mm'.length)),
    );
    return { span: times.join(' - '), work: projectInfo?.['customerName'] ?? lostWork };
  }

  convertAmPmTime(time: string): string {
    return this.dateTimeService.formatTime(time, this.timeFormat);
  }

  /** The time of day, rounded to the steps of the company. */
  getFormattedTime(dateTime: string, companyId = 0): Promise<string> {
    return this.scheduleBlockTSService.roundingTime(formatDate(dateTime, 'HH:mm'), companyId);
  }

  /** The rounded time with its date. Late in the evening, this can be the midnight at the end of the day. */
  private async getRounded(dateTime: string): Promise<string> {
    return formatDate(`${formatDate(dateTime)} ${await this.getFormattedTime(dateTime)}`, DATE_TIME);
  }

  async getstartTimeClockOn(): Promise<string> {
    return (await this.getExistingUserData())?.startTimeClockOn ?? '';
  }

  async getendTimeClockOff(): Promise<string> {
    return (await this.getExistingUserData())?.endTimeClockOff ?? '';
  }

  async getExistingUserData(): Promise<ClockRecord | undefined> {
    const own = await this.getUserName();
    return (await this.get()).find(({ userName }) => userName === own);
  }

  private async getClockedOn(): Promise<ClockRecord> {
    const record = await this.getExistingUserData();
    if (!record) throw new Error('The technician has not clocked on');
    return record;
  }

  private async getUserName(): Promise<string> {
    try {
      return (await this.userService.getUserName()) ?? '';
    } catch (error) {
      this.logService.err('getExistingUserData() userService.get() in clock-on-off service ', error);
      return '';
    }
  }

  /**
   * Stores the user's record in place of his earlier one. With `withWrite`, the change is first queued for the server.
   */
  async updateClockData(record: ClockRecord, withWrite: boolean): Promise<void> {
    if (withWrite) await this.formatMessage(record);
    // The user's name comes from the record, because nobody is logged in if the session has expired meanwhile.
    const others = (await this.get()).filter(({ userName }) => userName !== record.userName);
    await this.store([...others, record]).catch(error => this.tellFailure(error));
  }

  /** Queues the clock-off of a record, or its clock-on if there is no clock-off yet. */
  async formatMessage({ startTimeClockOn, endTimeClockOff }: ClockRecord): Promise<void> {
    const entityObj = Object.assign(new ClockOnOffRecord(), {
      clockOnTime: startTimeClockOn,
      clockOffTime: endTimeClockOff,
      defaultCompanyId: await this.setupService.getDefaultCompanyId(),
      moduleName: await this.userService.getCurrentModuleName(),
    });
    await this.intake.updateAndProcessApiMessageConfs({ entityObj }).catch(error => this.tellFailure(error));
  }

  private tellFailure(error: unknown): never {
    this.logService.err('The clock could not be stored', error);
    const text = this.translate.instant('This device could not save your times. Please try again.');
    void this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
    throw error;
  }

  async refreshAgenda(): Promise<void> {
    const isTimesheet = (await this.userService.getCurrentModuleName()) === 'TS';
    this.eventService.publish(isTimesheet ? 'EVENT_TIMESHEET_REFRESH_AGENDA' : 'EVENT_SERVICE_REFRESH_AGENDA');
    this.eventService.publish('EVENT_TIMESHEET_REFRESH_CLOCK');
  }
}

/** Whether the record is of today, or of a night shift that began yesterday and still runs. */
function isOfThisShift({ clockStatus, startTimeClockOn }: ClockRecord): boolean {
  if (startTimeClockOn.startsWith(formatDate())) return true;
  const hours = readDate().diff(readDate(startTimeClockOn), 'hours', true);
  // The difference is negative if the phone's clock was ahead at the clock-on. Such a record doesn't count.
  return clockStatus === CLOCK_OFF && hours >= 0 && hours < LONGEST_NIGHT_SHIFT;
}

interface Period {
  start: string;
  end: string;
}

function periodOf({ startTime, endTime, hours }: ScheduleBlock): (Period & { hours: number }) | undefined {
  if (!startTime || !endTime) return undefined;
  const start = readDate(startTime);
  const end = endAfter(start, readDate(endTime));
  return { start: writeDate(start, CLOCK_TIME), end: writeDate(end, CLOCK_TIME), hours: hours ?? 0 };
}
