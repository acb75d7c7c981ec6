import { inject } from '@angular/core';
import { TimeGap } from './block-parts';
import { TimesheetEditing } from './schedules.service';
import { TypedTimes, UnsubmittedTimesService } from './unsubmitted-times.service';

type Editing = TimesheetEditing & Pick<TypedTimes, 'openBlock'> & { hasTyped: boolean; gaps: TimeGap[] };

/** Keeps the time that was typed on the page of project times, because the phone may end the app before "Submit". */
export class KeptTimes {
  private readonly unsubmittedTimes = inject(UnsubmittedTimesService);

  /**
   * The typed time of each date, as it was last stored. It is "found" if the time was stored before this page opened,
   * and empty if nothing is stored.
   */
  private readonly kept = new Map<string, string>();
  private isDiscarded = false;

  /** Stores the typed time of each date on which something has changed since the last call. */
  async keep(editing: Editing, doneIds: string[]): Promise<void> {
    if (this.isDiscarded) return;
    const { projectInfo, currentDate, projectSchedules, hasTyped, gaps } = editing;
    const edited = projectSchedules.filter(({ draft }) => draft);
    const days = new Set([currentDate, ...this.kept.keys(), ...edited.map(({ date }) => date)]);
    const writes = [...days].map(async date => {
      const schedules = edited.filter(schedule => schedule.date === date);
      // A block for the gaps of a day has no time of its own, and those gaps may be filled otherwise after a restart.
      const openBlock = hasTyped && !gaps.length && date === currentDate ? editing.openBlock : null;
      const typed = { schedules, openBlock, doneIds };
      const text = schedules.length || openBlock ? JSON.stringify(typed) : '';
      if (text === (this.kept.get(date) ?? '')) return;
      this.kept.set(date, text);
      if (text) await this.unsubmittedTimes.keep(projectInfo, { ...typed, projectInfo, date });
      else await this.unsubmittedTimes.forget(projectInfo, date);
    });
    await Promise.all(writes);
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
