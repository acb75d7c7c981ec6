/** Where a download stands; nothing before the first one. */
export type LoadStatus = 'loading' | 'complete' | 'error';

/** What an online read yields in place of records when its request did not complete: a page offers to try again. */
export const UNSTABLE = 'unstable';

/** With type 3 the server has rejected the connection. */
export const isUnstable = ({ status, type }: { status?: number | null; type?: number | null }): boolean =>
  status === 0 && type !== 3;
