import { Injectable, inject } from '@angular/core';
import { ScheduleBlock } from './schedule-block';
import { ScheduleBlockTSService } from './schedule-block-ts.service';
import { endOn } from './time-selection-utils.service';

/** A part of a day without any block. Its times are "HH:mm". After the last block of the day, it has no end. */
export interface DayGap {
  date: string;
  startTime?: string | null;
  endTime?: string | null;
}

/** Makes blocks for time whose job, quote or activity is only chosen later. */
@Injectable({ providedIn: 'root' })
export class NewTimeBlockService {
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);

  blockOfGap({ date, startTime, endTime }: DayGap): ScheduleBlock {
    const block = new ScheduleBlock();
    block.setStartTime(startTime ? `${date} ${startTime}` : null);
    block.setEndTime(endTime ? endOn(date, endTime) : null);
    return block;
  }

  /**
   * The block that is handed over once its job, quote or activity is chosen: the entered one, or the running recording
   * if the page shows that.
   */
  async getBlock(entered: ScheduleBlock | null, isRecording: boolean): Promise<ScheduleBlock | null> {
    const running = await this.scheduleBlockTSService.getDbData();
    if (!running || (entered && !isRecording)) return entered;
    // The page also shows a recording that belongs to another job. That job keeps it, and the new one gets an empty
    // block.
    if (running.projectInfo) return entered && new ScheduleBlock();
    const recorded = await this.scheduleBlockTSService.getScheduleBlock();
    return Object.assign(recorded!, { id: running.scheduleBlockId });
  }
}
