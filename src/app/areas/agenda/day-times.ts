import { TimeGap } from '../time/block-parts';
import { Span, hasConflict, runsOf } from '../time/schedule-conflicts';
import { timeOf } from '../time/time-selection-utils.service';

/** Where a block stands among those of its day. */
export interface Place {
  /**
   * The number of the conflict that the block is part of: 1, 2, … Blocks that overlap, directly or through others,
   * share it.
   */
  conflictId?: number;
  /** The column in which the block stands, because blocks that overlap are shown side by side. */
  column: number;
  columns: number;
}

/** Time without a block. */
export interface FreeTime extends Span, TimeGap {}

/** The blocks with their places, in the order of their starts. */
export function placed<T extends Span>(blocks: T[]): (T & Place)[] {
  let conflicts = 0;
  return runsOf(blocks).flatMap(run => {
    const conflictId = hasConflict(run) ? ++conflicts : undefined;
    const columnEnds: number[] = [];
    const columns = run.map(({ start, end }) => {
      const free = columnEnds.findIndex(columnEnd => columnEnd <= start);
      const column = free < 0 ? columnEnds.length : free;
      columnEnds[column] = end;
      return column;
    });
    return run.map((block, index) => ({
      ...block,
      conflictId,
      column: columns[index],
      columns: columnEnds.length,
    }));
  });
}

/** The free time between the blocks, and from the last one to the end of the working day if that is known. */
export function gapsOf(blocks: Span[], dayEnd = 0): FreeTime[] {
  const runs = runsOf(blocks);
  return runs.flatMap((run, index) => {
    const start = latestEnd(run);
    const end = runs[index + 1]?.[0].start ?? dayEnd;
    return end > start ? { start, end, startTime: timeOf(start), endTime: timeOf(end) } : [];
  });
}

export const latestEnd = (blocks: Span[]): number => Math.max(0, ...blocks.map(({ end }) => end));
