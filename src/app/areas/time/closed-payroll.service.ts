import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Subject, debounceTime } from 'rxjs';
import { AlertService } from '../../base/basics/alert.service';
import { formatDate } from '../../base/basics/dates';
import { ApiMessage } from '../../base/queue/api-message';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { WorkerNamesService } from '../company/worker-names.service';
import { Schedule } from './schedule';

/** In milliseconds. Time that is submitted together is answered one after the other, but told in one window. */
const GATHERING_TIME = 2000;

/** Tells the technician which time the server didn't take, because the payroll of that day is closed. */
@Injectable({ providedIn: 'root' })
export class ClosedPayrollService {
  private readonly alertService = inject(AlertService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly workerNames = inject(WorkerNamesService);

  /** The refused times as the technician reads them, by their customer or activity and their day. */
  private refused = new Map<string, Set<string>>();
  private readonly refused$ = new Subject<void>();

  constructor() {
    this.refused$.pipe(debounceTime(GATHERING_TIME)).subscribe(() => void this.present());
  }

  /**
   * Notes what the server didn't take of a sent time card. `held` is the card as the server has it. If it has the same
   * time as was sent, there is nothing to tell.
   */
  async tell({ body, entity }: ApiMessage, held: ServerRecord = {}): Promise<void> {
    const { date, activityName, projectInfo, duplicateEmployeeID } = entity!.entityObj as Schedule;
    const sent = timesOf((body as ServerRecord)['Blocks'], 'LabourType');
    const kept = timesOf(
      (held['Blocks'] ?? []).filter(({ IsJobCard }: ServerRecord) => IsJobCard),
      'LabourTypeId',
    );
    const added = sent.filter(time => !kept.includes(time));
    // A message for a colleague holds a single block, and leaves his other blocks alone.
    const discarded = duplicateEmployeeID ? [] : kept.filter(time => !sent.includes(time));
    const changed = added.length ? added : discarded;
    if (!changed.length) return;
    const format = await this.userService.getTimeFormat();
    const name = duplicateEmployeeID ? `${await this.workerNames.getName(duplicateEmployeeID)}: ` : '';
    const place = [activityName || projectInfo?.customerName, formatDate(date, 'DD/MM/YYYY')]
      .filter(Boolean)
      .join(', ');
    const lines = this.refused.get(place) ?? new Set();
    for (const time of changed) {
      const [start, end] = time.split(',');
      lines.add(`${name}${formatDate(start, format)} - ${formatDate(end, format)}`);
    }
    this.refused.set(place, lines);
    this.refused$.next();
  }

  private async present(): Promise<void> {
    const text = this.translate.instant('The payroll for this day is closed. This time could not be changed:');
    const lines = [...this.refused].flatMap(([place, times]) => [place, ...times]);
    this.refused = new Map();
    await this.alertService.present({
      title: this.translate.instant('Time not accepted'),
      message: [text, ...lines].join('\n'),
    });
  }
}

/** The blocks as texts that can be compared. Their times are cut to the minute. */
const timesOf = (blocks: ServerRecord[], labourType: string): string[] =>
  blocks.map(block => {
    const [start, end] = [block['StartTime'], block['EndTime']].map(time => (time ?? '').slice(0, 16));
    return [start, end, Number(block[labourType]) || 0].join();
  });
