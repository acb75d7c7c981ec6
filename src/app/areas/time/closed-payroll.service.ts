import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../base/basics/alert.service';
import { formatDate } from '../../base/basics/dates';
import { ApiMessage } from '../../base/queue/api-message';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { Schedule } from './schedule';

/** Tells the technician which time the server didn't take, because the payroll of that day is closed. */
@Injectable({ providedIn: 'root' })
export class ClosedPayrollService {
  private readonly alertService = inject(AlertService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** `held` is the schedule as the server has it. It says nothing where both have the same time. */
  async tell({ body, entity }: ApiMessage, held: ServerRecord = {}): Promise<void> {
    const sent = timesOf((body as ServerRecord)['Blocks'], 'LabourType');
    const kept = timesOf(
      (held['Blocks'] ?? []).filter(({ IsJobCard }: ServerRecord) => IsJobCard),
      'LabourTypeId',
    );
    const changed = [...sent.filter(time => !kept.includes(time)), ...kept.filter(time => !sent.includes(time))];
    if (!changed.length) return;
    const format = await this.userService.getTimeFormat();
    const spans = changed.map(time => {
      const [start, end] = time.split(',');
      return `${formatDate(start, format)} - ${formatDate(end, format)}`;
    });
    const { date, activityName, projectInfo } = entity!.entityObj as Schedule;
    const place = [activityName || projectInfo?.customerName, formatDate(date, 'DD/MM/YYYY')].filter(Boolean);
    const text = this.translate.instant('The payroll for this day is closed. This time could not be changed:');
    await this.alertService.present({
      title: this.translate.instant('Time not accepted'),
      message: [text, place.join(', '), ...new Set(spans)].join('\n'),
    });
  }
}

/** To the minute. */
const timesOf = (blocks: ServerRecord[], labourType: string): string[] =>
  blocks.map(block => {
    const [start, end] = [block['StartTime'], block['EndTime']].map(time => (time ?? '').slice(0, 16));
    return [start, end, Number(block[labourType]) || 0].join();
  });
