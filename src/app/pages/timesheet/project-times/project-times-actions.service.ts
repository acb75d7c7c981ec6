import { Injectable, inject } from '@angular/core';
import { CostCenterTime, ScheduleBlock } from '../../../services/timesheet/schedule-block';
import { ProjectTimes } from '../../../services/timesheet/project-times.service';
import { Schedule } from '../../../services/timesheet/schedule';

/** What can be done with the times on the page besides entering them. */
@Injectable()
export class ProjectTimesActions {
  protected readonly times = inject(ProjectTimes);

  /** After "Submit". `newBlock` opens another one on the page. */
  async actionSheetNext(_newBlock: () => void): Promise<void> {}

  /** Splits a saved block, or records it for others, too. */
  async presentTimeblockMenu(_block: ScheduleBlock): Promise<void> {}

  async selectDuplicateEmployees(_block: ScheduleBlock): Promise<void> {}

  async openTimesForOthers(_schedule: Schedule): Promise<void> {}

  async openWorkNotesModal(_schedule: Schedule): Promise<void> {}

  async openWorkNotesModalFromOpenBlock(_entry: CostCenterTime): Promise<void> {}

  async openActivityNotesModalFromOpenBlock(): Promise<void> {}
}
