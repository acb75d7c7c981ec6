/** For a page that has its own way back: below the priority of whatever opens over it. */
export const BACK_BUTTON = 10;
/** Above the handlers of pages and modals. */
export const BACK_BUTTON_LOCK = 9999;
