import { Injectable, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { DATE_TIME, formatDate } from '../../base/basics/dates';
import { ErrorService } from '../../base/basics/error.service';
import { toLogText } from '../../base/basics/log-text';
import { LogService } from '../../base/basics/log.service';
import { copyOf } from '../../base/store/copy-of';
import { withoutLongFields } from '../projects/without-long-fields';
import { ScheduleBlock } from './schedule-block';
import { RunningBlock } from './schedule-block-ts.service';

/** A block whose start and end carry their dates. `date` is the day on which its time is booked. */
type Block = RunningBlock | (ScheduleBlock & { date?: string });

/** Cuts a block of time at the first midnight after its start: the server keeps time by the day. */
@Injectable({ providedIn: 'root' })
export class ScheduleBlock48HoursService {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly errorService = inject(ErrorService);
  private readonly logService = inject(LogService);

  getSplitBlocksFromBlock<B extends Block>(block: B): B[] | undefined {
    if (!block) {
      this.errorService.throw(this.errorService.errors.ParameterIsFalsy, { parameters: { block } });
      return undefined;
    }
    return this.isBlockRunningOverMidnight(block) ? this.doSplitBlock(block) : [block];
  }

  isBlockRunningOverMidnight({ date, startTime, endTime }: Block): boolean {
    if (!startTime || !endTime || endTime.startsWith(`${date} `)) return false;
    return endTime > this.midnightAfter(startTime);
  }

  doSplitBlock<B extends Block>(block: B): B[] {
    const text = toLogText(withoutLongFields(block));
    this.logService.log(`[ScheduleBlock48HoursService - doSplitBlock] block ${text} 48hour split`);
    const midnight = this.midnightAfter(block.startTime!);
    return [
      withTimes(block, block.startTime!, midnight, block.date),
      withTimes(block, midnight, block.endTime!, formatDate()),
    ];
  }

  private midnightAfter(dateTime: string): string {
    return this.dateTimeService.getNextDayMidnight(dateTime, DATE_TIME)!;
  }
}

function withTimes<B extends Block>(block: B, startTime: string, endTime: string, date?: string): B {
  const part = copyOf(block);
  if (part instanceof ScheduleBlock) {
    part.setStartTime(startTime);
    part.setEndTime(endTime);
  }
  return Object.assign(part, { startTime, endTime, date });
}
