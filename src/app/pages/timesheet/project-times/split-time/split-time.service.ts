import { Injectable, inject } from '@angular/core';
import { ProjectTimes } from '../../../../areas/time/project-times.service';
import { CostCenterTime, ScheduleBlock } from '../../../../areas/time/schedule-block';
import { WindowService } from '../../../../base/basics/window.service';
import { SplitTimePage } from './split-time.page';

@Injectable({ providedIn: 'root' })
export class SplitTimeService {
  private readonly windowService = inject(WindowService);

  /** Divides a saved block among cost centres. Gives a copy with its parts, which takes the block's place when saved. */
  split(
    times: ProjectTimes,
    original: ScheduleBlock,
    openWorkNotes: (entry: CostCenterTime) => Promise<void>,
  ): Promise<ScheduleBlock | undefined> {
    return this.windowService.open(SplitTimePage, { times, original, openWorkNotes });
  }
}
