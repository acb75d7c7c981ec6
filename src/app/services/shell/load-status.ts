/** Where a download stands; nothing before the first one. */
export type LoadStatus = 'loading' | 'complete' | 'error';
