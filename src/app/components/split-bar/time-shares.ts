/** Divides the time steps of a block evenly. If some are left over, the first shares get one more each. */
export const dealSteps = (steps: number, shares: number): number[] =>
  Array.from({ length: shares }, (_, index) => Math.floor((Math.floor(steps) - index - 1) / shares) + 1);

/**
 * Moves the edge below a share by one step. The step comes from the nearest share beyond the edge that has more than
 * one.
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
