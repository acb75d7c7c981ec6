/**
 * How long the work goes on without a pause, in milliseconds. The user notices if the screen stands still for much
 * longer.
 */
const LONGEST_WORK = 30;

/** Goes through a long list with pauses, in which the screen moves and answers. */
export async function pacedForEach<T>(items: Iterable<T>, work: (item: T) => void): Promise<void> {
  let start = performance.now();
  for (const item of items) {
    work(item);
    if (performance.now() - start < LONGEST_WORK) continue;
    await new Promise(resolve => setTimeout(resolve));
    start = performance.now();
  }
}
