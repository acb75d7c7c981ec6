import type { Page } from '@playwright/test';

/** Taps a job of the day on the agenda of Service. */
export const openCard = (page: Page, jobId: number): Promise<void> =>
  page
    .locator('page-service-agenda agenda-card')
    .filter({ hasText: `#${jobId}` })
    .locator('ion-item')
    .click();
