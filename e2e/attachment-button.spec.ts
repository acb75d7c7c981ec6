/*
 * Compares the file counts in the gallery with the files that the phone has stored, over three
 * starts of the app. The server first answers, then loses one file but fails when asked, then
 * answers again. The count must stay as it was during the failure and drop only after a real
 * answer. Each state of the server is set before the app starts, because the start is what makes
 * the phone ask.
 */
import { expect, test } from './support/app.ts';
import { startWork } from './support/login.ts';
import { showPage } from './support/menu.ts';

const file = (Type: string, ID: number, TempName: string) => ({
  ID,
  Type,
  TempName,
  Name: `${TempName}.jpg`,
  FileType: 'image/jpeg',
  FolderID: null,
  Uploading: 0,
  IsEditable: true,
});

test('the number of files outlives a server that fails, and follows one that answers', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  const row = (name: string) => page.locator('ion-item').filter({ has: page.getByText(name, { exact: true }) });
  // The badge with the loading class is left out, so a passing state isn't read as the number.
  const badge = (name: string) => row(name).locator('ion-badge:not(.loading)');
  const stored = async () => (await phone.table('Attachments')).map(({ tempName }) => tempName).sort();
  const restart = async () => {
    await openApp();
    await expect(page).toHaveURL(/\/service-agenda/);
    await showPage(page, '/gallery');
  };

  // A file of an asset that has the same number as the job, and a file of the job's site.
  const others = [file('assets', 1004, 'pump'), file('sites', 501, 'gate')];
  const [roof, tank, leak] = ['roof', 'tank', 'leak'].map(name => file('jobs', 1004, name));

  await tenant.reset({ attachments: [roof, tank, leak, ...others] });
  await openApp();
  await startWork(page, tenant);
  await showPage(page, '/gallery');
  // The job's three files and the one of its site make 4. The pump belongs to an asset with the
  // same number and must not be added.
  await expect(badge('Job 1004')).toHaveText('4');
  await expect(badge('Asset 1004')).toHaveText('1');

  await tenant.reset({ attachments: [roof, tank, ...others] });
  await tenant.answer({ path: 'attachments/', status: 500, times: 9 });
  await restart();
  // More than one request must have been made, so the old number is compared after the server was
  // tried, not before.
  await expect.poll(async () => (await tenant.requests({ path: 'attachments/' })).length).toBeGreaterThan(1);
  await expect(badge('Job 1004')).toHaveText('4');
  await expect(badge('Asset 1004')).toHaveText('1');
  expect(await stored()).toEqual(['gate', 'leak', 'pump', 'roof', 'tank']);

  await tenant.reset({ attachments: [roof, tank, ...others] });
  await restart();
  // Two files of the job and one of its site are left.
  await expect(badge('Job 1004')).toHaveText('3');
  await expect(badge('Asset 1004')).toHaveText('1');
  expect(await stored()).toEqual(['gate', 'pump', 'roof', 'tank']);

  await row('Job 1004').getByRole('button').click();
  await expect(page.getByText('leak.jpg')).toHaveCount(0);
  await expect(page.getByText('roof.jpg')).toBeVisible();
});
