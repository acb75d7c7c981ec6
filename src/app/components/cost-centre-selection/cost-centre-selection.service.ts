import { Injectable } from '@angular/core';
import { ProjectTS } from '../../services/projects/project-ts';
import { ScheduleBlock } from '../../services/timesheet/schedule-block';

@Injectable({ providedIn: 'root' })
export class CostCentreSelectionService {
  /** Lets the technician choose the cost centres of a block. Gives their ids in the order of the choice, if any. */
  select(_project: ProjectTS, _block: ScheduleBlock): Promise<number[] | undefined> {
    return Promise.resolve(undefined);
  }
}
