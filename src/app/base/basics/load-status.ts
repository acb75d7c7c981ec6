/** The state of a download. Undefined before the first one. */
export type LoadStatus = 'loading' | 'complete' | 'error';

/** What reading records from the server gives if the request did not complete. The page then offers to try again. */
export const UNSTABLE = 'unstable';

/** Whether a request did not complete. Type 3 is no such case: the server has rejected the connection. */
export const isUnstable = ({ status, type }: { status?: number | null; type?: number | null }): boolean =>
  status === 0 && type !== 3;
