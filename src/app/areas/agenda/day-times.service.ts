import { Injectable, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { translatable } from '../../base/basics/translatable';
import { UserService } from '../../base/server/user.service';
import { twoDigits } from '../company/time-steps';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from '../time/schedule';
import { ScheduleBlock } from '../time/schedule-block';
import { Span, spanOf } from '../time/schedule-conflicts';
import { ScheduleRatesService } from '../time/schedule-rates.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { SchedulesService } from '../time/schedules.service';
import { AgendaItemTS } from './agenda-item-ts';
import { AgendaTSService } from './agenda-ts.service';
import { Place, placed } from './day-times';

/** A block of time as the times of a day show it. */
export interface DayTime extends AgendaItemTS, Span, Place {
  schedule: Schedule;
  scheduleBlockId: string;
  /** The start and the end in the technician's time format. */
  startLabel: string;
  endLabel: string;
  recordedTime: string;
  /** "Job", "Quote" or "Activity", to be translated. */
  kind: string;
  /** The number of the job or quote, as "#57". */
  number: string;
  /** The name of the cost centre or of the activity. */
  name: string;
  rateName: string;
  /** Whether the time was recorded, and not only planned. */
  isJobCard: boolean;
  /** Whether the job or quote can't be changed any more. */
  isClosed: boolean;
  /**
   * Whether the technician can neither open nor discard the time in the list of the day. The page that solves conflicts
   * asks for `isClosed` alone.
   */
  isReadOnly: boolean;
}

const KINDS = translatable({
  [SCHEDULE_QUOTE_TYPE]: 'Quote',
  [SCHEDULE_JOB_TYPE]: 'Job',
  [SCHEDULE_ACTIVITY]: 'Activity',
});

/** The technician's recorded and scheduled time, day by day. */
@Injectable({ providedIn: 'root' })
export class DayTimesService {
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly scheduleRatesService = inject(ScheduleRatesService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly userService = inject(UserService);

  async getTimes(date: string): Promise<DayTime[]> {
    const { scheduled } = await this.agendaTSService.getAgendaForSelectedDay(date);
    // In the single-project view, only activities can be changed. The same holds if the company's settings are missing.
    const isActivityOnly = (await this.timesheetConfigService.getIsServiceSingleProjectView()) !== 0;
    const timeFormat = await this.userService.getTimeFormat();
    const format = (time = '') => this.dateTimeService.formatTime(time, timeFormat);
    const times = scheduled.map(async item => {
      const { project, tarVEXId, scheduleType, associatedId, activityName, startDateTime, endDateTime } = item;
      const isActivity = scheduleType === SCHEDULE_ACTIVITY;
      const schedule = item.schedule!;
      const block = schedule.scheduleBlocks.find(({ id }) => id === item.scheduleBlockId);
      const span = spanOf(startDateTime!, endDateTime);
      const isClosed = await this.agendaTSService.isClosed(project);
      return {
        ...item,
        ...span,
        startLabel: format(item.startTime),
        endLabel: format(item.endTime),
        recordedTime: durationOf(span),
        schedule,
        block,
        scheduleBlockId: item.scheduleBlockId!,
        kind: KINDS[scheduleType!],
        number: tarVEXId ? `#${tarVEXId}` : '',
        name: isActivity ? activityName : (project.getCostCenterName(associatedId!) ?? ''),
        rateName: await this.getScheduleRateName(project.companyId, block),
        isJobCard: !schedule.getPlannedBlocks().some(({ id }) => id === item.scheduleBlockId),
        isClosed,
        isReadOnly: isClosed || (isActivityOnly && !isActivity),
      };
    });
    return placed(await Promise.all(times));
  }

  /** Deletes a block and queues that for the server. If that can't be stored, this fails and the block stays. */
  async discard({ schedule, scheduleBlockId, project }: DayTime): Promise<void> {
    // Reads the schedule anew, because another of its blocks may have been discarded since the page read it.
    const stored = await this.schedulesDbService.get({ filters: { id: schedule.id }, returnFirst: true });
    if (!stored) return;
    this.schedulesDbService.deleteTimeblock(stored, scheduleBlockId);
    stored.draft = true;
    await this.schedulesService.submitSchedules([stored], project, await this.userService.getCurrentModule('TS'));
  }

  private async getScheduleRateName(companyId: number | null, block?: ScheduleBlock): Promise<string> {
    if (!block?.labourTypeId || block.labourTypeName) return block?.labourTypeName ?? '';
    return (await this.scheduleRatesService.getScheduleRateById(block.labourTypeId, companyId))?.name ?? '';
  }
}

const durationOf = ({ start, end }: Span) =>
  `${twoDigits(Math.floor((end - start) / 60))}:${twoDigits((end - start) % 60)}:00`;
