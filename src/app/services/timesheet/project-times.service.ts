import { Injectable } from '@angular/core';
import { Job } from '../projects/job';
import { ProjectTS } from '../projects/project-ts';
import { formatDate } from '../shell/dates';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { TimesheetEditing } from './schedules.service';

/**
 * The time of one job, quote or activity while a technician edits it. Nothing of it is stored before "Submit". Provided by
 * the page that shows it.
 */
@Injectable()
export class ProjectTimes implements TimesheetEditing {
  projectInfo: ProjectTS = new Job();
  isActivity = false;
  /** False on a service card, whose schedule is edited in place and submitted by the card. */
  isTimesheet = true;
  currentDate = formatDate();
  projectSchedules: Schedule[] = [];
  schedules: Schedule[] = [];
  doNotMerge = false;
  processingRunning = false;

  /** The block being entered, which may be new. */
  openBlock: ScheduleBlock | null = null;
  activityNotes = '';
  /** Something has changed since the last submit. */
  hasEdits = false;
  /** The open block was changed by hand: "Done" comes before "Submit". */
  hasManualEdits = false;

  async newTimeBlock(_block?: ScheduleBlock): Promise<void> {}

  /** Puts a block into the schedules of its cost centres, as "Done" does. */
  async addAndProcessScheduleBlock(_block: ScheduleBlock, _isSilent = false): Promise<void> {}
}
