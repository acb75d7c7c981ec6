import { inject } from '@angular/core';
import { copyOf } from '../../base/store/copy-of';
import { partsOf, splitAtMidnight } from './block-parts';
import type { ProjectTimesParams } from './project-times.service';
import { RunningProjectService } from './running-project.service';
import { ScheduleBlock } from './schedule-block';
import { SchedulesService, TimesheetEditing } from './schedules.service';
import { TypedTimes, UnsubmittedTimesService } from './unsubmitted-times.service';

type Editing = TimesheetEditing & Pick<TypedTimes, 'gaps'> & { openBlock: ScheduleBlock | null; hasTyped: boolean };

/** Keeps the time that was typed on the page of project times, because the phone may end the app before "Submit". */
export class KeptTimes {
  private readonly runningProjectService = inject(RunningProjectService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly unsubmittedTimes = inject(UnsubmittedTimesService);

  /**
   * The typed time of each date, as it was last stored. It is "found" if the time was stored before this page opened,
   * and empty if nothing is stored.
   */
  private readonly kept = new Map<string, string>();
  private isDiscarded = false;
  /** The service card and the typed block, as they were when `keepCard` was last called. */
  private card?: string;

  /** Stores the typed time of each date on which something has changed since the last call. */
  async keep(editing: Editing, doneIds: string[]): Promise<void> {
    if (this.isDiscarded) return;
    const { projectInfo, currentDate, projectSchedules, gaps } = editing;
    const edited = projectSchedules.filter(({ draft }) => draft);
    const days = new Set([currentDate, ...this.kept.keys(), ...edited.map(({ date }) => date)]);
    const writes = [...days].map(async date => {
      const schedules = edited.filter(schedule => schedule.date === date);
      const openBlock = editing.hasTyped && date === currentDate ? editing.openBlock : null;
      const typed = { schedules, openBlock, gaps, doneIds };
      const text = schedules.length || openBlock ? JSON.stringify(typed) : '';
      if (text === (this.kept.get(date) ?? '')) return;
      this.kept.set(date, text);
      if (text) await this.unsubmittedTimes.keep(projectInfo, { ...typed, projectInfo, date });
      else await this.unsubmittedTimes.forget(projectInfo, date);
    });
    await Promise.all(writes);
  }

  /**
   * Keeps the service card that has opened the page, if something has changed since the last call. The kept card has the
   * time of the open block already. The card itself gets it when the page is left.
   */
  async keepCard(
    { currentDate, projectInfo, schedule }: ProjectTimesParams,
    { openBlock, hasTyped }: Editing,
  ): Promise<void> {
    const typed = hasTyped && openBlock!.isComplete() ? [openBlock!] : [];
    const text = JSON.stringify([schedule, typed]);
    this.card ??= text;
    if (text === this.card) return;
    this.card = text;
    const card = copyOf(schedule!);
    for (const part of typed.flatMap(partsOf).flatMap(splitAtMidnight))
      this.schedulesService.addScheduleBlockToExistingSchedule(part, card, undefined, true);
    await this.runningProjectService.keep({
      date: currentDate!,
      projectInfo: projectInfo!,
      schedule: card,
      scheduleBlockID: null,
    });
  }

  /** What was typed on the current date before the app ended. */
  async find({ projectInfo, currentDate }: TimesheetEditing): Promise<TypedTimes | undefined> {
    if (this.kept.get(currentDate)) return undefined;
    const typed = await this.unsubmittedTimes.find(projectInfo, currentDate);
    if (typed) this.kept.set(currentDate, 'found');
    return typed;
  }

  /** Deletes the typed time. From then on, `keep` does nothing, because the page may still call it before it is gone. */
  async discard({ projectInfo }: TimesheetEditing): Promise<void> {
    this.isDiscarded = true;
    for (const [date, text] of this.kept) if (text) await this.unsubmittedTimes.forget(projectInfo, date);
  }
}
