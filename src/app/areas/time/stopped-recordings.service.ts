import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { ProjectTS } from '../projects/project-ts';
import { BlockChoices } from './block-choices';

/** Time that was recorded and is not submitted yet. */
export interface StoppedRecording {
  /** The id of the block that holds this time. */
  id: string;
  date: string;
  /** Start and end have their dates, and are as the technician last corrected them. */
  startTime: string;
  endTime: string;
  /** The job, quote or activity, once it is chosen. */
  projectInfo: ServerRecord | null;
  /** The name of what the time was recorded for, if the office has removed that. */
  lostWork?: string;
  choices?: BlockChoices;
  /** Whether the time was not recorded, but typed before its job or cost centre was chosen. */
  isTyped?: boolean;
  /** The values that the technician has changed since the recording stopped, as they were before. */
  original?: Changeable;
}

type Changeable = Partial<Pick<StoppedRecording, 'startTime' | 'endTime' | 'projectInfo'>>;

/** Keeps recorded time until it is submitted or discarded: the phone may end the app before that. */
@Injectable({ providedIn: 'root' })
export class StoppedRecordingsService extends TableService<StoppedRecording> {
  readonly DB_KEY = 'StoppedRecordings';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): StoppedRecording {
    return record as StoppedRecording;
  }

  /**
   * Stores a recording in place of its earlier copy, which is left if the app ended during "Stop". `knownAs` is the id
   * of the copy, if the recording has another one now.
   */
  keep(recording: StoppedRecording, knownAs = recording.id): Promise<void> {
    return this.inTurn(() => this.applyChanges({ removals: [knownAs], inserts: this.toRows([recording]) }));
  }

  /**
   * Keeps typed time that has no job or cost centre yet. If the same block was recorded before, this corrects the
   * recording.
   */
  async keepTyped(typed: StoppedRecording): Promise<void> {
    if (await this.getById(typed.id)) await this.change(typed.id, typed);
    else await this.keep({ ...typed, isTyped: true });
  }

  /** Notes the project that was chosen for recorded or typed time. Gives undefined if that time isn't kept here. */
  async link(
    { startTime, endTime }: Record<'startTime' | 'endTime', string | null>,
    projectInfo: ProjectTS,
  ): Promise<StoppedRecording | undefined> {
    const recording = (await this.get()).find(
      stopped => !stopped.projectInfo && stopped.startTime === startTime && stopped.endTime === endTime,
    );
    if (recording) await this.change(recording.id, { projectInfo });
    return recording;
  }

  async change(id: string, changes: Changeable & Pick<StoppedRecording, 'choices'>): Promise<void> {
    await this.changeStored({ filters: { id } }, stored => {
      const { startTime, endTime, projectInfo } = stored;
      stored.original ??= { startTime, endTime, projectInfo };
      Object.assign(stored, changes);
    });
  }

  /** Takes back what was changed since these recordings stopped. Typed time is deleted. */
  async restore(ids: string[]): Promise<void> {
    const typed = (await this.get({ findIn: { id: ids } })).filter(({ isTyped }) => isTyped);
    await this.delete({ findIn: { id: typed.map(({ id }) => id) } });
    await this.changeStored({ findIn: { id: ids } }, stored =>
      Object.assign(stored, stored.original, { original: undefined }),
    );
  }

  /**
   * Takes the project off recorded time, so that the technician chooses anew. The office may have removed the old one.
   */
  async release(id: string): Promise<void> {
    await this.changeStored({ filters: { id } }, stored =>
      Object.assign(stored, { projectInfo: null, original: undefined }),
    );
  }
}
