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
 * The steps in which time is entered on a page, which provides it: another page may work for another company. Times are
 * times of day, "HH:mm", on the date that the page shows; an end of "00:00" is the end of that date.
 */
@Injectable()
export class TimeSelectionUtils {
  private readonly setupService = inject(SetupService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** In minutes, as the threshold above which time counts as another step. */
  scheduleFormat = 15;
  timeBlockThreshold = 0;

  /** A page starts or ends a recording by itself only with the first block that it opens. */
  hasOpened = false;

  async initialiseBaseTime(project?: ProjectTS | null, companyId?: number | null): Promise<void> {
    const steps = await this.timesheetConfigService.getTimeSteps(await this.getCompanyId(project, companyId));
    this.scheduleFormat = steps.step;
    this.timeBlockThreshold = steps.threshold;
  }

  async getCompanyId(project?: ProjectTS | null, companyId?: number | null): Promise<number> {
    return companyId || project?.companyId || this.setupService.getDefaultCompanyId();
  }

  /** A minute on the step stays. Seconds don't count. */
  roundingTime(time: string): string {
    const minutes = minutesOf(time);
    const rest = minutes % this.scheduleFormat;
    return timeOf(minutes - rest + (rest > this.timeBlockThreshold ? this.scheduleFormat : 0));
  }

  isTimeValid(start: string | null | undefined, end: string): boolean {
    return !start || end === '00:00' || end > start;
  }

  /** One step later. */
  addBaseTime(time: string): string {
    return timeOf(minutesOf(time) + this.scheduleFormat);
  }

  /** The present time as the start of a block, which midnight can't be. */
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

  /** The end of a block that takes one step, or the rest of the day. */
  endAfter(start: string): string {
    const end = this.roundingTime(this.addBaseTime(start));
    return end > start ? end : '00:00';
  }

  /** For an end that isn't after its start. */
  async showToast(text: string): Promise<void> {
    await this.toastService.presentToast(this.translate.instant(text), new ToastOptions(false, 'bottom'));
  }
}

/** An end with its date: "00:00" is the midnight after it. */
export const endOn = (date: string, time: string): string =>
  formatDate(`${date} ${time === '00:00' ? '24:00' : time}`, DATE_TIME);

export const minutesOf = (time: string) => {
  const [hours, minutes] = time.split(':').map(Number);
  return hours * 60 + minutes;
};

export const timeOf = (minutes: number) =>
  `${twoDigits(Math.floor((minutes % MINUTES_OF_DAY) / 60))}:${twoDigits(minutes % 60)}`;
