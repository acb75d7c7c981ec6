/** In milliseconds. By then the first page shows what it has, on a slow phone, too. */
export const FIRST_PAGE_TIME = 3000;
