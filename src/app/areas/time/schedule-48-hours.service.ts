import { Injectable, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { ErrorService } from '../../base/basics/error.service';
import { LogService } from '../../base/basics/log.service';
import { copyOf } from '../../base/store/copy-of';
import { dayOf } from './block-parts';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';

/** Splits a schedule whose time went past midnight into one schedule for each day. */
@Injectable({ providedIn: 'root' })
export class Schedule48HoursService {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly errorService = inject(ErrorService);
  private readonly logService = inject(LogService);

  getSplitSchedulesFromSchedule(schedule: Schedule, currentDate: string): Schedule[] | undefined {
    if (this.lacks({ schedule, currentDate })) return undefined;
    return this.checkScheduleForMidnight(schedule) ? this.doSplitSchedule(schedule, currentDate) : [schedule];
  }

  /** Whether a block lies wholly on another day than its schedule. */
  checkScheduleForMidnight({ date, scheduleBlocks }: Schedule): boolean {
    return scheduleBlocks.some(
      ({ startTime, endTime }) =>
        startTime && endTime && dayOf(startTime) !== date && (dayOf(endTime) !== date || endTime === `${date} 00:00`),
    );
  }

  doSplitSchedule(schedule: Schedule, currentDate: string): Schedule[] | undefined {
    if (this.lacks({ schedule, currentDate })) return undefined;
    this.logService.log(`[Schedule48HoursService - doSplitSchedule] -id ${schedule.id} 48hour split`);
    const days = new Map<string, ScheduleBlock[]>();
    for (const block of schedule.scheduleBlocks) {
      const day = dayOf(block.startTime!);
      days.set(day, [...(days.get(day) ?? []), block]);
    }
    const schedules = [...days].map(([day, blocks]) => scheduleOf(schedule, day, blocks));
    if (!days.has(schedule.date)) {
      const nextDay = this.dateTimeService.getNextDayOf(schedule.date);
      const heir = schedules.find(({ date }) => date === nextDay) ?? schedules[0];
      if (heir) heir.materialUsed = schedule.materialUsed;
    }
    return schedules;
  }

  private lacks(parameters: Record<string, unknown>): boolean {
    if (Object.values(parameters).every(Boolean)) return false;
    this.errorService.throw(this.errorService.errors.ParameterIsFalsy, { parameters });
    return true;
  }
}

function scheduleOf(schedule: Schedule, date: string, blocks: ScheduleBlock[]): Schedule {
  const isKnown = date === schedule.date;
  const planned = schedule.getPlannedBlocks();
  const jobcardBlocks = blocks.filter(block => !planned.includes(block));
  const day = Object.assign(copyOf(schedule), { date, scheduleBlocks: blocks, jobcardBlocks });
  day.setId(isKnown ? schedule.id : crypto.randomUUID());
  return isKnown
    ? day
    : Object.assign(day, { tarVEXId: null, materialUsed: [], plan: [], dropped: [], server: new Schedule().server });
}
