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

  /** The block that goes on to its project: the entered one, or what is being recorded where nothing was entered. */
  async getBlock(entered: ScheduleBlock | null): Promise<ScheduleBlock | null> {
    const running = await this.scheduleBlockTSService.getDbData();
    if (!running || entered?.endTime) return entered;
    const recorded = await this.scheduleBlockTSService.getScheduleBlock();
    if (entered?.startTime && entered.startTime !== recorded?.startTime) return entered;
    // The page shows the recording of another project, too, which keeps it.
    return running.projectInfo ? entered && new ScheduleBlock() : recorded;
  }
}
