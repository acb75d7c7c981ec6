import type { Locator } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';

test.beforeEach(({ openApp }) => openApp('/gallery'));

test('a date is picked by its day or as today, and the way to another month picks none', async ({ page }) => {
  const [date, limited] = [0, 1].map(index => page.locator('app-datepicker-button').nth(index));
  const calendar = page.locator('ion-datetime');
  const day = (month: number, number: number) => calendar.locator(`[data-month="${month}"][data-day="${number}"]`);
  const open = async (widget: Locator, text: string) => {
    await widget.getByText(text).click();
    // Waits until the calendar stands still, because Playwright would otherwise scroll it to another month.
    await button(page, 'Close').click({ trial: true });
  };

  await open(date, '03 Mar 2030');
  await calendar.getByRole('button', { name: 'Show year picker' }).click();
  await calendar.getByText('April').click();
  await calendar.getByRole('button', { name: 'Hide year picker' }).click();
  await expect(day(4, 15)).toBeInViewport();
  await button(page, 'Close').click();
  await expect(calendar).toHaveCount(0);
  await expect(date).toHaveText('03 Mar 2030');

  for (const text of ['03 Mar 2030', '15 Mar 2030']) {
    await open(date, text);
    await day(3, 15).click();
    await expect(calendar).toHaveCount(0);
    await expect(date).toHaveText('15 Mar 2030');
  }

  const clear = date.getByRole('button', { name: 'Clear' });
  await clear.click();
  await expect(date).toHaveText('No date selected');
  await expect(clear).toHaveCount(0);
  await open(date, 'No date selected');
  await button(page, 'Today').click();
  await expect(date).toContainText(/\d\d [A-Z][a-z]{2} \d{4}/);

  await open(limited, 'No date selected');
  await expect(day(3, 4)).toBeDisabled();
  await expect(day(3, 20)).toBeEnabled();
  await expect(button(page, 'Today')).toHaveCount(0);
});

test('a typed recipient is added once, and a text that is no e-mail address stays in the field with an error', async ({
  page,
}) => {
  const widget = page.locator('input-tags').first();
  const input = widget.getByRole('textbox');
  const recipients = widget.locator('ion-chip');
  await expect(recipients).toHaveCount(2);
  const others = await recipients.allInnerTexts();

  await input.fill('bob@acme.example');
  await input.press('Enter');
  await expect(recipients).toHaveText([...others, 'bob@acme.example']);
  await input.fill('bob@acme.example');
  await input.blur();
  await expect(input).toHaveValue('');
  await input.fill('eve@acme');
  await input.blur();
  await expect(input).toHaveValue('eve@acme');
  await expect(widget).toContainText('Please enter valid email address.');
  await widget.getByRole('button', { name: `Remove ${others[1]}` }).click();
  await expect(recipients).toHaveText([others[0], 'bob@acme.example']);
});
