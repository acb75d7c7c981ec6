import { Injectable, inject } from '@angular/core';
import { DATE_TIME, addDays, formatDate } from '../../base/basics/dates';
import { copyOf } from '../../base/store/copy-of';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { cutOut, dayOf, splitAtMidnight, timeAfter } from '../time/block-parts';
import { RunningProjectService } from '../time/running-project.service';
import { Schedule } from '../time/schedule';
import { ScheduleBlock } from '../time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { SchedulesService } from '../time/schedules.service';
import { StoppedRecordingsService } from '../time/stopped-recordings.service';
import { endOn } from '../time/time-selection-utils.service';
import { UnsubmittedTimesService } from '../time/unsubmitted-times.service';

type Span = Record<'startTime' | 'endTime', string>;

/** Counts planned visits as worked if nobody recorded them, but their work is finished all the same. */
@Injectable({ providedIn: 'root' })
export class PlannedVisitsService {
  private readonly runningProjectService = inject(RunningProjectService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly stoppedRecordings = inject(StoppedRecordingsService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly unsubmittedTimes = inject(UnsubmittedTimesService);

  /**
   * Turns planned visits that have begun and weren't recorded into worked time, up to now at most. Time spent elsewhere
   * is left out. `elsewhere` is the running recording, if it is for something else.
   */
  async confirm(card: Schedule, companyId: number | null, elsewhere: RunningBlock | null): Promise<void> {
    const now = formatDate(null, DATE_TIME);
    const { step } = await this.timesheetConfigService.getTimeSteps(companyId);
    const others = await this.getOthers(card, elsewhere, dayOf(now));
    const worked = card.jobcardBlocks.filter(({ isTravel }) => !isTravel);
    for (const visit of await this.getUnrecorded(card, elsewhere)) {
      const made = await this.getMade(visit, now, companyId);
      if (!made || worked.some(own => own.overlaps(made))) continue;
      const trips = card.jobcardBlocks.filter(({ isTravel }) => isTravel);
      const ways = trips.filter(trip => isUnstopped(trip, made, step));
      const meanwhile = [...trips, ...others].filter(other => !ways.includes(other) && other.overlaps(made));
      const work = cutOut(copyOf(visit), ...meanwhile, { startTime: made.endTime, endTime: visit.getEnd() });
      if (!work.length) continue;
      for (const { id } of [visit, ...ways]) this.schedulesService.deleteTimeBlock(card, id);
      for (const part of [...work, ...ways.flatMap(way => cutWork(way, made, step))].flatMap(splitAtMidnight))
        this.schedulesService.addScheduleBlockToExistingSchedule(Object.assign(part, { isJobCard: true }), card);
    }
    card.joinBlocks();
  }

  /**
   * The planned visits from which no recording was started. Recordings in Timesheet count, too, because their time is
   * submitted there.
   */
  private async getUnrecorded(card: Schedule, elsewhere: RunningBlock | null): Promise<ScheduleBlock[]> {
    const stopped = await this.stoppedRecordings.get();
    // Visits are recognised by their ids, not by their times: the travel to a visit may have the very times of the
    // visit.
    const recorded = [...card.jobcardBlocks, ...stopped, { id: elsewhere?.scheduleBlockId }];
    return card.scheduleBlocks.filter(({ id }) => !recorded.some(one => one.id === id));
  }

  /** The time of a visit until now at most, rounded as if it had been recorded. A visit that has not begun has none. */
  private async getMade(visit: ScheduleBlock, now: string, companyId: number | null): Promise<Span | undefined> {
    const startTime = visit.startTime!;
    const plannedEnd = visit.getEnd();
    if (!plannedEnd || startTime >= now) return undefined;
    const [today, time] = now.split(' ');
    const end = (await this.scheduleBlockTSService.calculateEndTime(time, startTime, startTime, companyId, today))!;
    return { startTime, endTime: end < plannedEnd ? end : plannedEnd };
  }

  /** The time that the technician has spent elsewhere, submitted or not. */
  private async getOthers(card: Schedule, elsewhere: RunningBlock | null, today: string): Promise<ScheduleBlock[]> {
    const stored = await this.schedulesDbService.getScheduleByDates(card.date, addDays(card.date, 1));
    const unsaved = [...(await this.runningProjectService.getCards()), elsewhere].map(
      one => new Schedule(one?.schedule ?? undefined),
    );
    const others = [...stored, ...unsaved].filter(other => other.getKey() !== card.getKey());
    const running = elsewhere && (await this.scheduleBlockTSService.getScheduleBlock());
    running?.setEndTime(endOn(today, '00:00'));
    const unsubmitted = (await this.unsubmittedTimes.get()).map(time => Object.assign(new ScheduleBlock(), time));
    return [...others.flatMap(({ jobcardBlocks }) => jobcardBlocks), ...unsubmitted, ...(running ? [running] : [])];
  }
}

/** Whether a trip covers the work, because nobody stopped it on arrival. Their ends may be rounded a step apart. */
const isUnstopped = (trip: ScheduleBlock, { startTime, endTime }: Span, step: number) =>
  trip.startTime! <= startTime && trip.getEnd()! >= timeAfter(endTime, -step);

/**
 * The parts of a trip before and after the work that it covers. If the trip ends up to one step after the work, the
 * difference only comes from rounding.
 */
function cutWork(way: ScheduleBlock, { startTime, endTime }: Span, step: number): ScheduleBlock[] {
  const end = way.getEnd()!;
  return cutOut(way, { startTime, endTime: end > timeAfter(endTime, step) ? endTime : end });
}
