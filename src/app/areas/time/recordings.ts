import { inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { copyOf } from '../../base/store/copy-of';
import { ProjectTS } from '../projects/project-ts';
import { BlockChoices, choicesOf } from './block-choices';
import { Schedule } from './schedule';
import { BlockTimes, CostCenterTime, ScheduleBlock } from './schedule-block';
import { RunningBlock, ScheduleBlockTSService } from './schedule-block-ts.service';
import { TimesheetEditing } from './schedules.service';
import { StoppedRecordingsService } from './stopped-recordings.service';

/** What was recorded of the time that is being edited. */
export class Recordings {
  private readonly logService = inject(LogService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly stoppedRecordings = inject(StoppedRecordingsService);

  /** Blocks whose time was recorded, not typed. */
  readonly ids = new Set<string>();
  /** What was recorded for these blocks is in the schedules, but stored apart until "Submit". */
  readonly doneIds: string[] = [];

  /** The block that is being recorded for the project on the current date, or was and isn't submitted. */
  async find(
    { projectInfo, currentDate }: TimesheetEditing,
    getSaved: (id?: string | null) => ScheduleBlock | undefined,
  ): Promise<ScheduleBlock | undefined> {
    const blockOf = (id: string | null | undefined, times: BlockTimes, choices?: Partial<BlockChoices>) => {
      const block = copyOf(getSaved(id) ?? new ScheduleBlock());
      block.setStartTime(times.startTime);
      block.setEndTime(times.endTime);
      Object.assign(block, choices, { id: id ?? block.id, hasChange: true });
      this.ids.add(block.id);
      return block;
    };
    const isOurs = (recording: RunningBlock) =>
      this.scheduleBlockTSService.isScheduleBlockRunning(recording, projectInfo, currentDate);
    const running = await this.scheduleBlockTSService.getDbData();
    if (running && isOurs(running)) {
      const times = (await this.scheduleBlockTSService.getScheduleBlock())!;
      return blockOf(running.scheduleBlockId, times, running.schedule ? choicesOfCard(running) : running.choices);
    }
    for (const stopped of (await this.stoppedRecordings.get()).filter(isOurs)) {
      if (this.doneIds.includes(stopped.id)) continue;
      if (!getSaved(stopped.id)?.isJobCard) return blockOf(stopped.id, stopped, stopped.choices);
      // The app ended right after the submit.
      await this.forget([stopped.id]);
    }
    return undefined;
  }

  /**
   * For a recording that starts by itself: it takes the place of the planned block that was tapped. What was recorded before
   * stays, and gives its cost centre alone, as does a block that the agenda still shows.
   */
  async createBlock(tapped?: ScheduleBlock, schedule?: Schedule | null): Promise<ScheduleBlock> {
    // What was recorded from the same visit before, and isn't submitted, has its id.
    const isFree = tapped && !tapped.isJobCard && !(await this.stoppedRecordings.getById(tapped.id));
    const block = isFree ? copyOf(tapped) : new ScheduleBlock();
    block.associatedId ??= schedule?.associatedId ?? null;
    block.setStartTime(null);
    block.setEndTime(null);
    return block;
  }

  /** A recording without a project is for this one from now on. Gives its id, where the time is that of one. */
  async take(block: ScheduleBlock, projectInfo: ProjectTS): Promise<string | undefined> {
    let isTaken = false;
    await this.scheduleBlockTSService.mutate(running => {
      isTaken = !running.projectInfo && running.scheduleBlockId === block.id;
      return isTaken ? { ...running, projectInfo } : undefined;
    });
    const id = isTaken ? block.id : (await this.stoppedRecordings.link(block, projectInfo))?.id;
    if (id) this.ids.add(id);
    return id;
  }

  async keepChoices(block: ScheduleBlock): Promise<void> {
    const choices = choicesOf(block);
    await this.scheduleBlockTSService.mutate(running => {
      const { labourTypeId, labourTypeName } = block.costCenters?.find(entry => isOfCard(entry, running)) ?? block;
      return running.scheduleBlockId === block.id ? { ...running, choices, labourTypeId, labourTypeName } : undefined;
    });
    await this.stoppedRecordings.change(block.id, { choices });
  }

  /** For time that has not made the visit it was started from: that stays, and the time has an id of its own from now on. */
  async leaveVisit(block: ScheduleBlock, { currentDate: date, projectInfo }: TimesheetEditing): Promise<void> {
    const { id: visitId, startTime, endTime } = block as Record<'id' | 'startTime' | 'endTime', string>;
    const recording = { id: crypto.randomUUID(), date, startTime, endTime, projectInfo, choices: choicesOf(block) };
    await this.stoppedRecordings.keep(recording, visitId);
    await this.endRunning([visitId]);
    this.ids.add(recording.id);
    block.id = recording.id;
  }

  /** The time of a block is in the schedules. Where it is still being recorded, that ends. */
  async finish({ id, startTime, endTime }: ScheduleBlock, projectInfo: ProjectTS): Promise<void> {
    this.doneIds.push(id);
    const running = await this.scheduleBlockTSService.getDbData();
    if (running?.scheduleBlockId !== id) return;
    await this.stoppedRecordings
      .keep({ id, date: running.date!, startTime: startTime!, endTime: endTime!, projectInfo })
      .then(() => this.endRunning([id]))
      // On a full phone it goes on until "Submit".
      .catch(error => this.logService.err('The recording can’t be ended', error));
  }

  /** What it was recorded for is gone: the technician chooses anew. */
  async release(id: string): Promise<void> {
    await this.stoppedRecordings.release(id);
  }

  /** It is submitted. */
  async forget(ids: string[]): Promise<void> {
    await this.stoppedRecordings
      .delete({ findIn: { id: ids } })
      .catch(error => this.logService.err('Recorded time is still stored', error));
    await this.endRunning(ids).catch(error => this.logService.err('The recording can’t be ended', error));
  }

  /** The technician doesn't want what he has changed of it, in the open block either. */
  async restore(openId = ''): Promise<void> {
    await this.stoppedRecordings
      .restore([openId, ...this.doneIds])
      .catch(error => this.logService.err('Recorded time is still as it was changed', error));
  }

  private async endRunning(ids: string[]): Promise<void> {
    const running = await this.scheduleBlockTSService.getDbData();
    if (running?.scheduleBlockId && ids.includes(running.scheduleBlockId)) await this.scheduleBlockTSService.delete();
  }
}

/** Of a recording that began in Service. Its card may have changed the rate since. */
const choicesOfCard = (recording: RunningBlock): Partial<BlockChoices> => {
  const { choices, schedule, labourTypeId, labourTypeName, mobileStatus } = recording;
  const rate = { labourTypeId, labourTypeName };
  const isTravel = mobileStatus === 'Travelling';
  const costCenters = choices?.costCenters?.map(entry => (isOfCard(entry, recording) ? { ...entry, ...rate } : entry));
  return { associatedId: schedule!['associatedId'], isTravel, ...choices, ...rate, costCenters: costCenters ?? null };
};

const isOfCard = ({ costCenterId }: CostCenterTime, { schedule }: RunningBlock) =>
  costCenterId === schedule?.['associatedId'];
