/** Deals the steps of a block by turns, so that the first shares get what doesn't divide. */
export const dealSteps = (steps: number, shares: number): number[] =>
  Array.from({ length: shares }, (_, index) => Math.floor((Math.floor(steps) - index - 1) / shares) + 1);

/**
 * Moves the lower edge of a share one step down or up. Down, it takes the step from the next share that has more than
 * one; up, the nearest that does gives one to the share below the edge. Without any nothing moves.
 */
export function moveEdge(steps: number[], edge: number, isDown: boolean): number[] {
  const canGive = (count: number, index: number) => count > 1 && isDown === index > edge;
  const giver = isDown ? steps.findIndex(canGive) : steps.findLastIndex(canGive);
  if (giver < 0) return steps;
  const taker = isDown ? edge : edge + 1;
  return steps.map((count, index) => count + Number(index === taker) - Number(index === giver));
}

/** How many steps lie above the lower edge of a share. */
export const stepsAbove = (steps: number[], edge: number): number =>
  steps.slice(0, edge + 1).reduce((sum, count) => sum + count, 0);

export function formatHours(hours: number): string {
  const minutes = Math.round(hours * 60);
  return `${Math.floor(minutes / 60)}h` + (minutes % 60 ? ` ${minutes % 60}m` : '');
}
