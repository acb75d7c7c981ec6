import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { SingleObjectTableService } from '../store/table.service';

/** The block of time that is being recorded, as a plain record. */
export interface RunningBlock {
  /** In Service, the schedule that it belongs to. */
  schedule: ServerRecord | null;
}

@Injectable({ providedIn: 'root' })
export class ScheduleBlockTSService extends SingleObjectTableService<RunningBlock> {
  readonly DB_KEY = 'ScheduleBlockTS';

  createObject(record: ServerRecord): RunningBlock {
    return record as RunningBlock;
  }

  /** The schedule being worked on was new to the server, which has given it an id. */
  updateRunningBlockScheduleTarvexId(scheduleId: string, tarVEXId: number): Promise<void> {
    return this.inTurn(async () => {
      const block = await this.get();
      if (block?.schedule?.['id'] !== scheduleId || block.schedule['tarVEXId']) return;
      await this.write({ ...block, schedule: { ...block.schedule, tarVEXId } });
    });
  }
}
