import { expect, test } from '@playwright/test';

test('an empty address opens the login page @browser', async ({ page }) => {
  await page.goto('/');
  await expect(page).toHaveURL(/\/login$/);
  await expect(page.getByText('Login').first()).toBeVisible();
});
