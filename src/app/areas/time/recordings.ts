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

/** The recorded part of the time that `ProjectTimes` is editing. */
export class Recordings {
  private readonly logService = inject(LogService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly stoppedRecordings = inject(StoppedRecordingsService);

  /** The ids of blocks whose time was recorded, or was typed before its job or cost centre was chosen. */
  readonly ids = new Set<string>();
  /**
   * The ids of the blocks that "Done" has put into the schedules. If they were recorded, the recordings stay stored
   * until "Submit".
   */
  readonly doneIds: string[] = [];

  /**
   * The block that is being recorded for this project and date. If there is none, a block that was recorded for them and
   * isn't submitted yet.
   */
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
      // This time is submitted already: the app ended before it could forget the recording.
      await this.forget([stopped.id]);
    }
    return undefined;
  }

  /**
   * The block for a recording that starts by itself: the planned one that was tapped, or a new one if that has recorded
   * time already.
   */
  async createBlock(tapped?: ScheduleBlock, schedule?: Schedule | null): Promise<ScheduleBlock> {
    // Time that was recorded from the same visit before, and isn't submitted, has the id of that visit.
    const isFree = tapped && !tapped.isJobCard && !(await this.stoppedRecordings.getById(tapped.id));
    // A visit that was given another rate is marked as changed. Its recording has no change yet.
    const block = isFree ? Object.assign(copyOf(tapped), { hasChange: false }) : new ScheduleBlock();
    block.associatedId ??= schedule?.associatedId ?? null;
    block.setStartTime(null);
    block.setEndTime(null);
    return block;
  }

  /**
   * Sets the project of time that was recorded or typed without one. Gives the id of that time, and what was chosen for
   * it if the office has removed the job that it had before. Gives undefined if no such time is stored.
   */
  async take(
    block: ScheduleBlock,
    projectInfo: ProjectTS,
  ): Promise<{ id: string; choices?: BlockChoices } | undefined> {
    let isTaken = false;
    await this.scheduleBlockTSService.mutate(running => {
      isTaken = !running.projectInfo && running.scheduleBlockId === block.id;
      return isTaken ? { ...running, projectInfo } : undefined;
    });
    const taken = isTaken ? { id: block.id } : await this.stoppedRecordings.link(block, projectInfo);
    if (taken) this.ids.add(taken.id);
    return taken;
  }

  async keepChoices(block: ScheduleBlock): Promise<void> {
    const choices = choicesOf(block);
    await this.scheduleBlockTSService.mutate(running => {
      const { labourTypeId, labourTypeName } = block.costCenters?.find(entry => isOfCard(entry, running)) ?? block;
      return running.scheduleBlockId === block.id ? { ...running, choices, labourTypeId, labourTypeName } : undefined;
    });
    await this.stoppedRecordings.change(block.id, { choices });
  }

  /**
   * Called when recorded time doesn't count as the planned visit that it was started from (`ScheduleBlock.hasMade`).
   * The visit stays planned, and the time gets an id of its own.
   */
  async leaveVisit(block: ScheduleBlock, { currentDate: date, projectInfo }: TimesheetEditing): Promise<void> {
    const { id: visitId, startTime, endTime } = block as Record<'id' | 'startTime' | 'endTime', string>;
    const recording = { id: crypto.randomUUID(), date, startTime, endTime, projectInfo, choices: choicesOf(block) };
    await this.stoppedRecordings.keep(recording, visitId);
    await this.endRunning([visitId]);
    this.ids.add(recording.id);
    Object.assign(block, { id: recording.id, scheduleId: null });
  }

  /** Keeps typed time that can't be saved yet. Like recorded time, it opens when the page is opened again. */
  async setAside(block: ScheduleBlock, { currentDate: date, projectInfo }: TimesheetEditing): Promise<void> {
    const { id, startTime, endTime } = block as Record<'id' | 'startTime' | 'endTime', string>;
    await this.stoppedRecordings.keepTyped({ id, date, startTime, endTime, projectInfo, choices: choicesOf(block) });
  }

  /** Called when a block has been put into the schedules. If it is still being recorded, the recording ends. */
  async finish({ id, startTime, endTime }: ScheduleBlock, projectInfo: ProjectTS): Promise<void> {
    this.doneIds.push(id);
    const running = await this.scheduleBlockTSService.getDbData();
    if (running?.scheduleBlockId !== id) return;
    await this.stoppedRecordings
      .keep({ id, date: running.date!, startTime: startTime!, endTime: endTime!, projectInfo })
      .then(() => this.endRunning([id]))
      // If the phone is full, the recording can't be ended here, and goes on until "Submit".
      .catch(error => this.logService.err('The recording can’t be ended', error));
  }

  /**
   * Called when recorded time can't be put into the schedules. The office may have removed what it was for, so the
   * technician chooses anew.
   */
  async release(id: string): Promise<void> {
    await this.stoppedRecordings.release(id);
  }

  /** Called when the time is submitted: its recordings aren't needed any more. */
  async forget(ids: string[]): Promise<void> {
    await this.stoppedRecordings
      .delete({ findIn: { id: ids } })
      .catch(error => this.logService.err('Recorded time is still stored', error));
    await this.endRunning(ids).catch(error => this.logService.err('The recording can’t be ended', error));
  }

  /** Takes back what the technician has changed of recorded time, in the open block as well. */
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

/**
 * What was chosen in Timesheet for a recording that began in Service. The rate is that of the recording, because the
 * technician may have changed it on the card since.
 */
const choicesOfCard = (recording: RunningBlock): Partial<BlockChoices> => {
  const { choices, schedule, labourTypeId, labourTypeName, mobileStatus } = recording;
  const rate = { labourTypeId, labourTypeName };
  const isTravel = mobileStatus === 'Travelling';
  const costCenters = choices?.costCenters?.map(entry => (isOfCard(entry, recording) ? { ...entry, ...rate } : entry));
  return { associatedId: schedule!['associatedId'], isTravel, ...choices, ...rate, costCenters: costCenters ?? null };
};

const isOfCard = ({ costCenterId }: CostCenterTime, { schedule }: RunningBlock) =>
  costCenterId === schedule?.['associatedId'];
