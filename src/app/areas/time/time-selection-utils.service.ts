import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { DATE, DATE_TIME, formatDate, readDate } from '../../base/basics/dates';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { SetupService } from '../company/setup.service';
import { twoDigits } from '../company/time-steps';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ProjectTS } from '../projects/project-ts';

export const MINUTES_OF_DAY = 24 * 60;

/**
 * Rounds times to the steps of a company. Each page provides its own, because another page may work for another
 * company. Times are "HH:mm", and an end of "00:00" is the end of the shown date.
 */
@Injectable()
export class TimeSelectionUtils {
  private readonly setupService = inject(SetupService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** The length of a step in minutes. Up to `timeBlockThreshold` minutes after a step, a time is rounded down to it. */
  scheduleFormat = 15;
  timeBlockThreshold = 0;

  /** Whether the page has opened a block before. Only the first block may start or end a recording by itself. */
  hasOpened = false;

  async initialiseBaseTime(project?: ProjectTS | null, companyId?: number | null): Promise<void> {
    const steps = await this.timesheetConfigService.getTimeSteps(await this.getCompanyId(project, companyId));
    this.scheduleFormat = steps.step;
    this.timeBlockThreshold = steps.threshold;
  }

  async getCompanyId(project?: ProjectTS | null, companyId?: number | null): Promise<number> {
    return companyId || project?.companyId || this.setupService.getDefaultCompanyId();
  }

  /** Rounds a time of day to a step. Seconds don't count. */
  roundingTime(time: string): string {
    const minutes = minutesOf(time);
    const rest = minutes % this.scheduleFormat;
    return timeOf(minutes - rest + (rest > this.timeBlockThreshold ? this.scheduleFormat : 0));
  }

  isTimeValid(start: string | null | undefined, end: string): boolean {
    return !start || end === '00:00' || end > start;
  }

  /** The time of day one step later. */
  addBaseTime(time: string): string {
    return timeOf(minutesOf(time) + this.scheduleFormat);
  }

  /**
   * The present time, rounded, as the start of a block. Late in the evening it isn't rounded up to midnight, but is the
   * last step of the day.
   */
  roundedNow(): string {
    const time = this.roundingTime(formatDate(null, 'HH:mm'));
    const isMidnight = time === '00:00' && readDate().hour() > 0;
    return isMidnight ? timeOf(MINUTES_OF_DAY - this.scheduleFormat) : time;
  }

  /** The end of a recording that stops now, with its date. */
  roundedEnd(now = readDate()): string {
    const time = this.roundingTime(now.format('HH:mm'));
    const isNextDay = time === '00:00' && now.hour() > 0;
    return isNextDay ? endOn(now.format(DATE), time) : `${now.format(DATE)} ${time}`;
  }

  /** The end of a block that begins at `start` and takes one step, or the rest of the day if that is shorter. */
  endAfter(start: string): string {
    const end = this.roundingTime(this.addBaseTime(start));
    return end > start ? end : '00:00';
  }

  /** Tells the technician that an end isn't after its start. */
  async showToast(text: string): Promise<void> {
    await this.toastService.presentToast(this.translate.instant(text), new ToastOptions(false, 'bottom'));
  }
}

/** An end with its date. "00:00" becomes the midnight at the end of that date. */
export const endOn = (date: string, time: string): string =>
  formatDate(`${date} ${time === '00:00' ? '24:00' : time}`, DATE_TIME);

export const minutesOf = (time: string) => {
  const [hours, minutes] = time.split(':').map(Number);
  return hours * 60 + minutes;
};

export const timeOf = (minutes: number) =>
  `${twoDigits(Math.floor((minutes % MINUTES_OF_DAY) / 60))}:${twoDigits(minutes % 60)}`;
