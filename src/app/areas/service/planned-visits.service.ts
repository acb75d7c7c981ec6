import { Injectable, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { DATE_TIME, formatDate } from '../../base/basics/dates';
import { copyOf } from '../../base/store/copy-of';
import { splitAtMidnight } from '../time/block-parts';
import { cutOut } from '../time/merge-blocks';
import { RunningProjectService } from '../time/running-project.service';
import { Schedule } from '../time/schedule';
import { ScheduleBlock } from '../time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { SchedulesService } from '../time/schedules.service';
import { endOn } from '../time/time-selection-utils.service';
import { UnsubmittedTimesService } from '../time/unsubmitted-times.service';

/** Visits that nobody recorded. Where their work is finished all the same, they went as planned. */
@Injectable({ providedIn: 'root' })
export class PlannedVisitsService {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly runningProjectService = inject(RunningProjectService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly unsubmittedTimes = inject(UnsubmittedTimesService);

  /**
   * Takes for worked what was planned on a card: the time of visits that have begun, until now at most, in which nothing else
   * was worked, on any card. Travel is no work, but no visit goes on during it.
   */
  async confirm(card: Schedule, companyId: number | null, elsewhere: RunningBlock | null): Promise<void> {
    const now = formatDate(null, DATE_TIME);
    const [today, time] = now.split(' ');
    const others = await this.getOthers(card, elsewhere, today);
    const worked = [...card.jobcardBlocks, ...others].filter(({ isTravel }) => !isTravel);
    for (const visit of card.getPlannedBlocks()) {
      const start = visit.startTime!;
      const plannedEnd = visit.getEnd();
      if (!plannedEnd || start >= now) continue;
      // As if it had been recorded.
      const endNow = (await this.scheduleBlockTSService.calculateEndTime(time, start, start, companyId, today))!;
      const end = endNow < plannedEnd ? endNow : plannedEnd;
      if (worked.some(other => other.overlaps(start, end))) continue;
      // The way to it that covers all of it was not stopped in time, and gives way to the work.
      const isForgotten = (trip: ScheduleBlock) => trip.startTime! <= start && trip.getEnd()! >= end;
      const trips = [...card.jobcardBlocks.filter(trip => !isForgotten(trip)), ...others];
      const gaps = trips.filter(trip => trip.isTravel && trip.overlaps(start, end));
      const parts = [...gaps.map(trip => [trip.startTime!, trip.getEnd()!]), [end, plannedEnd]].reduce(
        (rest, [from, until]) => rest.flatMap(part => cutOut(part, from, until)),
        [copyOf(visit)],
      );
      if (parts.length) this.schedulesService.deleteTimeBlock(card, visit.id);
      for (const part of parts.flatMap(splitAtMidnight))
        this.schedulesService.addScheduleBlockToExistingSchedule(Object.assign(part, { isJobCard: true }), card);
    }
    card.joinBlocks();
  }

  /** What was recorded on other cards of its day and the night after it, submitted or not. */
  private async getOthers(card: Schedule, elsewhere: RunningBlock | null, today: string): Promise<ScheduleBlock[]> {
    const nextDay = this.dateTimeService.getNextDayOf(card.date)!;
    const stored = await this.schedulesDbService.getScheduleByDates(card.date, nextDay);
    const unsaved = (await this.runningProjectService.getCards()).map(({ schedule }) => new Schedule(schedule));
    const others = [...stored, ...unsaved].filter(other => other.getKey() !== card.getKey());
    const { date = '', startTime, mobileStatus } = elsewhere ?? {};
    const running = startTime && {
      startTime: this.dateTimeService.convertDateAndTimeToDateTime(date, startTime),
      endTime: endOn(today, '00:00'),
      isTravel: mobileStatus === 'Travelling',
    };
    return [
      ...others.flatMap(({ jobcardBlocks }) => jobcardBlocks),
      ...[...(await this.unsubmittedTimes.get()), ...(running ? [running] : [])].map(time =>
        Object.assign(new ScheduleBlock(), time),
      ),
    ];
  }
}
