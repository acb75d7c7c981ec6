/**
 * How long even a slow phone needs to show the first page, in milliseconds. What isn't needed for that page starts
 * later.
 */
export const FIRST_PAGE_TIME = 3000;
