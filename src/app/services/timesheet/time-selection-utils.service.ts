import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../projects/project-ts';
import { SetupService } from '../server/setup.service';
import { DATE_TIME, formatDate } from '../shell/dates';
import { ToastOptions, ToastService } from '../shell/toast.service';
import { twoDigits } from './time-steps';
import { TimesheetConfigService } from './timesheet-config.service';

const MINUTES_OF_DAY = 24 * 60;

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
