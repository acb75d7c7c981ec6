import { Injectable, inject } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { ProjectTS } from '../projects/project-ts';
import { TimeGap } from './block-parts';
import { OpenTime } from './clock-record';
import { Schedule } from './schedule';
import { StoppedRecordingsService } from './stopped-recordings.service';

const PAGE = 'project-times ';

type Work = Pick<ProjectTS, 'tarVEXId' | 'isQuote'> & { isActivity?: boolean };

/** What was typed or changed on the page of a job's times on one day, as records. */
export interface TypedTimes {
  projectInfo: ServerRecord;
  date: string;
  schedules: ServerRecord[];
  openBlock: ServerRecord | null;
  gaps: TimeGap[];
  /** Recorded time that is in the schedules. */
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

  /** Recorded time comes first. */
  async get(): Promise<OpenTime[]> {
    const recorded = await this.stoppedRecordings.get();
    const kept = await this.unsavedInput.get({
      whereClauseCond: [{ where: 'id LIKE ?', value: [`${PAGE}%`], test: ({ id }) => id.startsWith(PAGE) }],
    });
    const typed = kept.flatMap(({ input }) => {
      const { projectInfo, date, schedules, openBlock } = input as TypedTimes;
      const blocks = [
        ...schedules.flatMap(record => new Schedule(record).getUntold()),
        ...(openBlock ? [openBlock] : []),
      ];
      return blocks
        .filter(({ startTime, endTime }) => startTime && endTime)
        .filter(({ id }) => !recorded.some(recording => recording.id === id))
        .map(({ startTime, endTime }) => ({ date, startTime, endTime, projectInfo }) as OpenTime);
    });
    return [...recorded, ...typed];
  }
}

const keyOf = ({ tarVEXId, isQuote, isActivity }: Work, date: string) =>
  `${PAGE}${isActivity ? 'activity' : isQuote ? 'quote' : 'job'} ${tarVEXId} ${date}`;
