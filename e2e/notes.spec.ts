import type { Locator, Page } from '@playwright/test';
import { COST_CENTRES } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { button, startWork } from './support/login.ts';
import { showPage } from './support/menu.ts';
import type { Tenant } from './support/tenant.ts';

test.use({ hasTouch: true });

const NOTE = '<div style="color: red">Ring twice</div>Gate<br>Dog<img src="x" onerror="document.title = \'stolen\'">';

/** A company with one job, for Acme, and a script for its cost centre and another one. */
async function prepare(tenant: Tenant, overlay: Record<string, unknown> = {}): Promise<void> {
  const { jobs } = await tenant.state();
  const script = (ScriptName: string, Script: string, { Id }: { Id: number }) => ({
    ScriptName,
    Script,
    ScriptType: 1,
    CompanyId: 0,
    DepartmentId: [Id],
  });
  await tenant.reset({
    jobs: [{ ...jobs.find(({ Id }: { Id: number }) => Id === 1004), CustomerName: 'Acme Pty Ltd', Notes: NOTE }],
    scripts: [
      script('Greeting', '<div>Dear [customerName], [unknown]</div>', COST_CENTRES.hotWater),
      script('Gas test', '<div>Tested</div>', COST_CENTRES.gas),
    ],
    ...overlay,
  });
}

const item = (page: Page, text: string): Locator => page.locator('gallery-notes ion-item').filter({ hasText: text });
const note = (page: Page): Locator => page.locator('page-worknotes');

test('a script greets the customer in the note of his job, which keeps its colours and runs nothing', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  await prepare(tenant);
  await openApp();
  await startWork(page, tenant);
  await showPage(page, '/gallery');
  // Opening and saving a note without an edit changes nothing.
  await item(page, 'Note of an activity').click();
  await expect(note(page).getByText('Ring twice')).toBeVisible();
  await button(page, 'Save').click();
  await item(page, 'Note as it is stored').click();
  await expect(note(page)).toContainText(NOTE);
  await button(page, 'Done').click();

  await item(page, 'Note with the scripts').click();
  const text = note(page).getByLabel('Work notes');
  await expect(text.getByText('Ring twice')).toHaveCSS('color', 'rgb(255, 0, 0)');

  await text.getByText('Ring twice').click();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await button(page, 'Insert Script').click();
  await expect(page.locator('ion-action-sheet button')).toHaveText(['Greeting', 'Cancel']);
  await button(page, 'Greeting').click();
  await expect(text).toContainText('Dear Acme Pty Ltd, [unknown]');
  await phone.happens('App', 'backButton');
  await text.press('End');
  await text.pressSequentially('!');
  await button(page, 'Save').click();
  await expect(note(page)).toHaveCount(0);

  await item(page, 'Note as it is stored').click();
  await expect(note(page)).toContainText('<div>Dear Acme Pty Ltd, [unknown]!</div>');
  await expect(note(page)).toContainText('Gate<br>Dog');
  await expect(note(page)).not.toContainText('<p');
  await button(page, 'Done').click();
  await item(page, 'Note to read').click();
  await expect(note(page).getByText('Ring twice')).toHaveCSS('color', 'rgb(255, 0, 0)');
  expect(await page.title()).not.toBe('stolen');
});

test('an older server gets plain text, with the script in place of what was selected', async ({
  page,
  tenant,
  openApp,
}) => {
  await prepare(tenant, { config: { TarvexVersion: '20.2.4' } });
  await openApp();
  await startWork(page, tenant);
  await showPage(page, '/gallery');
  await item(page, 'Note with the scripts').click();
  const text = note(page).getByRole('textbox');
  await text.fill('To whom: leak mended');
  await text.evaluate((field: HTMLTextAreaElement) => field.setSelectionRange(0, 7));
  await button(page, 'Insert script').click();
  await page.locator('page-scriptselection').getByText('Greeting').click();
  await expect(text).toHaveValue('Dear Acme Pty Ltd, [unknown]\n: leak mended');
  await page.keyboard.type('Hello');
  await button(page, 'Done').click();
  await item(page, 'Note as it is stored').click();
  await expect(note(page)).toContainText('Dear Acme Pty Ltd, [unknown]\nHello: leak mended');
});

test('a finger chooses how the next words look, and the caret stays where it was', async ({ page, openApp }) => {
  // The size that is left of the screen while the keyboard is open.
  await page.setViewportSize({ width: 390, height: 420 });
  await openApp('/gallery');
  const notes = page.locator('gallery-notes');
  const text = notes.getByLabel('Description');
  await text.getByText('Replace the').tap();
  await page.keyboard.press('End');
  await notes.getByRole('button', { name: 'Text colour', exact: true }).tap();
  await page.locator('.jodit-color-picker__color-item').nth(4).tap();
  await page.keyboard.type(' Today');
  await notes.getByRole('button', { name: 'Font size', exact: true }).last().tap();
  await page.getByText('24pt').tap();
  await page.keyboard.type('!');
  await expect(text.getByText('Today')).toHaveCSS('color', 'rgb(224, 62, 45)');
  await expect(text.getByText('!', { exact: true })).toHaveCSS('font-size', '32px');
  await expect(text.locator('p')).toContainText(['Replace the tank. Today', 'Call before.']);
});

test('what is pasted keeps its formatting and runs nothing, in an older web view either', async ({ page, openApp }) => {
  // An older web view doesn't escape the "<" in an attribute.
  await page.addInitScript(() => {
    const { get, set } = Object.getOwnPropertyDescriptor(Element.prototype, 'innerHTML')!;
    const older = (attribute: string) => attribute.replaceAll('&lt;', '<').replaceAll('&gt;', '>');
    Object.defineProperty(Element.prototype, 'innerHTML', {
      set,
      get() {
        return get!.call(this).replace(/="[^"]*"/g, older);
      },
    });
  });
  await openApp('/gallery');
  const text = page.locator('gallery-notes').getByLabel('Description');
  await text.getByText('Call before.').click();
  await text.evaluate(editor => {
    const clipboardData = new DataTransfer();
    const script = `<svg><svg onload=document.title='stolen'></svg></svg>`;
    clipboardData.setData(
      'text/html',
      `<b id="docs-internal-guid-1"><p title="<meta a">Ring <i>twice</i></p><p title=">${script}">Gate</p></b>`,
    );
    editor.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  await expect(text.getByText('twice')).toHaveCSS('font-style', 'italic');
  await expect(text.getByText('Gate')).toHaveCSS('font-weight', '400');
  expect(await page.title()).not.toBe('stolen');
});

test('the link of a note opens outside the app, and one that would lead into it is not followed', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  const Notes = '<a href="www.example.com/boiler">Manual</a> <a href="drawings/7">Drawing</a>';
  await prepare(tenant);
  const { jobs } = await tenant.state();
  await tenant.reset({ jobs: [{ ...jobs[0], Notes }] });
  await openApp();
  await startWork(page, tenant, 'Timesheet');
  await page.getByRole('button', { name: /am Job #1004/ }).click();
  await page.locator('ion-toolbar').getByText('Acme Pty Ltd').click();
  await page.getByText('Job Description').click();
  const url = page.url();
  await page.getByText('Drawing').click();
  await page.getByText('Manual').click();
  await expect
    .poll(() => phone.calls('Browser', 'open'))
    .toMatchObject([{ options: { url: 'https://www.example.com/boiler' } }]);
  expect(page.url()).toBe(url);
});
