import { Injectable, inject } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { ProjectTS } from '../projects/project-ts';
import { OpenTime } from './clock-record';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { StoppedRecording, StoppedRecordingsService } from './stopped-recordings.service';

const PAGE = 'project-times ';

type Work = Pick<ProjectTS, 'tarVEXId' | 'isQuote'> & { isActivity?: boolean };

/** What was typed or changed on the page of a job's times on one day, as records. */
export interface TypedTimes {
  projectInfo: ServerRecord;
  date: string;
  schedules: ServerRecord[];
  openBlock: ServerRecord | null;
  /** The ids of the blocks that "Done" has put into the schedules. Their recordings don't count a second time. */
  doneIds: string[];
}

/** The technician's time that is on this device alone, until he submits it. */
@Injectable({ providedIn: 'root' })
export class UnsubmittedTimesService {
  private readonly stoppedRecordings = inject(StoppedRecordingsService);
  private readonly unsavedInput = inject(UnsavedInputService);

  find(project: Work, date: string): Promise<TypedTimes | undefined> {
    return this.unsavedInput.find(keyOf(project, date));
  }

  keep(project: Work, typed: TypedTimes): Promise<void> {
    return this.unsavedInput.keep(keyOf(project, typed.date), typed);
  }

  forget(project: Work, date: string): Promise<void> {
    return this.unsavedInput.forget(keyOf(project, date));
  }

  /** Lists recorded time first, then typed time. Time that a page has split over cost centres counts as one stretch. */
  async get(): Promise<OpenTime[]> {
    const kept = await this.unsavedInput.get({
      whereClauseCond: [{ where: 'id LIKE ?', value: [`${PAGE}%`], test: ({ id }) => id.startsWith(PAGE) }],
    });
    const pages = kept.map(({ input }) => input as TypedTimes);
    const isOnPage = ({ id }: StoppedRecording) => pages.some(({ doneIds }) => doneIds.includes(id));
    const recorded = (await this.stoppedRecordings.get()).filter(recording => !isOnPage(recording));
    const typed = pages.flatMap(({ projectInfo, date, schedules, openBlock }) => {
      const blocks = [
        ...schedules.flatMap(record => new Schedule(record).getUntold()),
        ...(openBlock ? [openBlock as Times] : []),
      ].filter(({ id }) => !recorded.some(recording => recording.id === id));
      return joined(blocks).map(times => ({ date, ...times, projectInfo }));
    });
    return [...recorded, ...typed];
  }
}

type Times = Pick<ScheduleBlock, 'id' | 'startTime' | 'endTime'>;

/** Joins blocks that touch or overlap into one stretch. */
function joined(blocks: Times[]): { startTime: string; endTime: string }[] {
  const stretches: { startTime: string; endTime: string }[] = [];
  for (const { startTime, endTime } of sortedBy(blocks, ['startTime'])) {
    if (!startTime || !endTime) continue;
    const last = stretches.at(-1);
    if (!last || startTime > last.endTime) stretches.push({ startTime, endTime });
    else if (endTime > last.endTime) last.endTime = endTime;
  }
  return stretches;
}

const keyOf = ({ tarVEXId, isQuote, isActivity }: Work, date: string) =>
  `${PAGE}${isActivity ? 'activity' : isQuote ? 'quote' : 'job'} ${tarVEXId} ${date}`;
