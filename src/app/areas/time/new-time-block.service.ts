import { Injectable, inject } from '@angular/core';
import { ScheduleBlock } from './schedule-block';
import { ScheduleBlockTSService } from './schedule-block-ts.service';
import { endOn } from './time-selection-utils.service';

/** A stretch of a day without any time, "HH:mm". Before the first and after the last block one of the times is missing. */
export interface DayGap {
  date: string;
  startTime?: string | null;
  endTime?: string | null;
}

/** Time that is entered before it is known what it is for. */
@Injectable({ providedIn: 'root' })
export class NewTimeBlockService {
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);

  blockOfGap({ date, startTime, endTime }: DayGap): ScheduleBlock {
    const block = new ScheduleBlock();
    block.setStartTime(startTime ? `${date} ${startTime}` : null);
    block.setEndTime(endTime ? endOn(date, endTime) : null);
    return block;
  }

  /** The block that goes on to its project: the entered one, or what is being recorded where the page shows that. */
  async getBlock(entered: ScheduleBlock | null, isRecording: boolean): Promise<ScheduleBlock | null> {
    const running = await this.scheduleBlockTSService.getDbData();
    if (!running || (entered && !isRecording)) return entered;
    // The page shows the recording of another project, too, which keeps it.
    if (running.projectInfo) return entered && new ScheduleBlock();
    const recorded = await this.scheduleBlockTSService.getScheduleBlock();
    return Object.assign(recorded!, { id: running.scheduleBlockId });
  }
}
