import { Injectable, inject } from '@angular/core';
import { DATE_TIME, addDays, formatDate, readDate } from '../../base/basics/dates';
import { copyOf } from '../../base/store/copy-of';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { splitAtMidnight } from '../time/block-parts';
import { cutOut } from '../time/merge-blocks';
import { RunningProjectService } from '../time/running-project.service';
import { Schedule } from '../time/schedule';
import { ScheduleBlock } from '../time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { SchedulesService } from '../time/schedules.service';
import { StoppedRecordingsService } from '../time/stopped-recordings.service';
import { endOn } from '../time/time-selection-utils.service';
import { UnsubmittedTimesService } from '../time/unsubmitted-times.service';

/** Visits that nobody recorded. Where their work is finished all the same, they went as planned. */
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
   * Takes for worked what was planned on a card and nobody recorded there: the time of visits that have begun, until now at most,
   * but for what was done elsewhere in it.
   */
  async confirm(card: Schedule, companyId: number | null, elsewhere: RunningBlock | null): Promise<void> {
    const now = formatDate(null, DATE_TIME);
    const [today, time] = now.split(' ');
    const { step } = await this.timesheetConfigService.getTimeSteps(companyId);
    const others = await this.getOthers(card, elsewhere, today);
    const worked = card.jobcardBlocks.filter(({ isTravel }) => !isTravel);
    // By their ids: the way to a visit may have its very times. What Timesheet has recorded from one goes out from there.
    const stopped = await this.stoppedRecordings.get();
    const recorded = [...card.jobcardBlocks, ...stopped, { id: elsewhere?.scheduleBlockId }];
    for (const visit of card.scheduleBlocks.filter(({ id }) => !recorded.some(one => one.id === id))) {
      const start = visit.startTime!;
      const plannedEnd = visit.getEnd();
      if (!plannedEnd || start >= now) continue;
      // As if it had been recorded.
      const endNow = (await this.scheduleBlockTSService.calculateEndTime(time, start, start, companyId, today))!;
      const end = endNow < plannedEnd ? endNow : plannedEnd;
      if (worked.some(own => own.overlaps({ startTime: start, endTime: end }))) continue;
      const trips = card.jobcardBlocks.filter(({ isTravel }) => isTravel);
      // The way to it that covers it was not stopped in time, and gives way to the work. Their ends may be rounded a step apart.
      const [lastStep, nextStep] = [-step, step].map(by => readDate(end).add(by, 'minutes').format(DATE_TIME));
      const ways = trips.filter(trip => trip.startTime! <= start && trip.getEnd()! >= lastStep);
      const gaps = [...trips, ...others].filter(
        other => !ways.includes(other) && other.overlaps({ startTime: start, endTime: end }),
      );
      const parts = [...gaps.map(other => [other.startTime!, other.getEnd()!]), [end, plannedEnd]].reduce(
        (rest, [from, until]) => rest.flatMap(part => cutOut(part, from, until)),
        [copyOf(visit)],
      );
      if (!parts.length) continue;
      for (const { id } of [visit, ...ways]) this.schedulesService.deleteTimeBlock(card, id);
      parts.push(...ways.flatMap(way => cutOut(way, start, way.getEnd()! > nextStep ? end : way.getEnd()!)));
      for (const part of parts.flatMap(splitAtMidnight))
        this.schedulesService.addScheduleBlockToExistingSchedule(Object.assign(part, { isJobCard: true }), card);
    }
    card.joinBlocks();
  }

  /** What was done on other cards of its day and the night after it, submitted or not. */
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
