import type { Page } from '@playwright/test';
import { button } from './login.ts';

/** Taps a job of the day on the agenda of Service. */
export const openCard = (page: Page, jobId: number): Promise<void> =>
  page
    .locator('page-service-agenda agenda-card')
    .filter({ hasText: `#${jobId}` })
    .locator('.work')
    .click();

/** Finishes the work on a job, and goes on to its invoice. */
export async function billJob(page: Page, jobId: number): Promise<void> {
  await openCard(page, jobId);
  await button(page, 'START WORK').click();
  await button(page, 'Review and finish').click();
  await page.locator('page-service-job-cards-review ion-select').click();
  await page.getByRole('radio', { name: /Completed|Finished/ }).click();
  await page.getByRole('switch', { name: 'Continue to invoicing' }).click();
  await button(page, 'Stop work and Finish').click();
}
