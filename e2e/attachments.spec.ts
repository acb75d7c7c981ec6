/*
 * Follows photos and files between the phone and the server: taken offline, renamed, refused,
 * retried, opened and deleted. Most tests enter by openAttachments, while the one for an older
 * server goes through the job card. The phone's Attachments table tells what is kept, its plugin
 * calls tell what was opened, and the tenant's state tells what arrived. Restarts and signal
 * changes come between the steps, so their order is part of what is tested.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';
import { refresh } from './support/refresh.ts';

const JOB = 1004;

/**
 * Base64 is the form in which the server's copy of a file is compared with the photo on disk.
 */
const contentOf = (photo: string) => readFileSync(`dev/phone/photos/${photo}`, 'base64');

const row = (page: Page, name: string | RegExp) =>
  page.locator('app-project-attachments ion-item').filter({ hasText: name });

/** Opens the files of a job and its site, as the pages of a job do. */
async function openAttachments(page: Page): Promise<void> {
  await showPage(page, '/gallery');
  await page.getByText('Files of job 1004 and its site').click();
  await expect(row(page, 'Safe work on hot water units.pdf')).toBeVisible();
  // The gallery has to be out of sight first, so that later clicks fall on the files and not on
  // the page that is leaving.
  await expect(page.locator('page-gallery')).toBeHidden();
}

async function takePhoto(page: Page): Promise<void> {
  await button(page, 'Add').click();
  await button(page, 'Take photo').click();
}

test('photos taken in a cellar outlast a restart and a refresh that fails, and arrive when the server is mended', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  // The queue waits a while before it tries again what the server has refused.
  test.slow();
  await openAtWork();
  await phone.set({ online: false, photos: ['boiler.jpg', 'leak.jpg'] });
  await openAttachments(page);
  await takePhoto(page);
  // The first photo must be in the list before the second is taken, so the count tells them apart.
  await expect(row(page, '-0.jpeg')).toHaveCount(1);
  await takePhoto(page);
  await expect(row(page, '-0.jpeg')).toHaveCount(2);
  await page
    .getByRole('button', { name: /^Edit, / })
    .first()
    .click();
  // The keyboard types into whatever has the focus, so without this wait the name could be lost.
  await expect(page.getByRole('textbox', { name: 'Name' })).toBeFocused();
  await page.keyboard.type('roof');
  await button(page, 'Save').click();
  await expect(row(page, 'roof.jpeg')).toContainText('Not uploaded yet');
  await button(page, 'Back').click();
  await expect(page.getByText('Attachment changes started uploading.')).toBeVisible();

  await page.reload();
  await expect(page.locator('ion-menu-button:visible')).toBeVisible();
  await tenant.answer({ method: 'GET', path: '/attachments/', status: 500 });
  // Both failures are prepared before the signal returns. The two photos share the four refusals,
  // and the failed GET must not make the refresh drop photos that the server doesn't know yet.
  await tenant.answer({ method: 'POST', path: '/attachments/', status: 500, times: 4 });
  await phone.set({ online: true });
  await refresh(page);
  // The url tells the photos taken here from the other stored files.
  const photos = async () => (await phone.table('Attachments')).filter(({ url }) => url);
  expect(await photos()).toHaveLength(2);

  await openAttachments(page);
  await expect(row(page, 'Upload failed')).toHaveCount(2);
  await button(page, 'Data errors').click();
  const retry = button(page, 'Retry');
  await expect(retry).toHaveCount(2);
  await retry.first().click();
  // The first button has to vanish before the next click, because a click on a locator that
  // matches two buttons is an error.
  await expect(retry).toHaveCount(1);
  await retry.click();
  await button(page, 'Close').click();
  await expect(row(page, 'roof.jpeg')).toContainText('Uploaded');

  const { attachments, attachmentFiles } = await tenant.state();
  const sent = attachments.filter(({ ID, IsEditable }: any) => ID === JOB && IsEditable);
  // The photos may arrive in either order, so both sides are sorted. Comparing contents shows that
  // neither file was lost, doubled or mixed up.
  expect(sent.map(({ TempName }: any) => attachmentFiles[TempName]).toSorted()).toEqual(
    [contentOf('boiler.jpg'), contentOf('leak.jpg')].toSorted(),
  );
  expect(sent.map(({ Name }: any) => Name)).toContain('roof.jpeg');
  // The phone and the server must know each photo by the same name, and 0 marks it as no longer
  // waiting.
  const keys = (await photos()).map(({ tempName, uploading }) => [tempName, uploading]);
  expect(keys.toSorted()).toEqual(sent.map(({ TempName }: any) => [TempName, 0]).toSorted());
});

test('a photo arrives although the phone ends the app before its page is left', async ({
  page,
  tenant,
  openAtWork,
}) => {
  const photos = async () => (await tenant.state())['attachments'].filter(({ IsEditable }: any) => IsEditable).length;
  await openAtWork();
  // The server may have editable files already, so the test counts from this number.
  const before = await photos();
  await openAttachments(page);
  await takePhoto(page);
  await expect(row(page, 'Not uploaded yet')).toBeVisible();
  // The page is not left by Back, which starts the upload in the test above. The reload comes
  // instead, and the photo still has to be sent.
  await page.reload();
  await expect.poll(photos).toBe(before + 1);
  await openAttachments(page);
  await expect(row(page, '-0.jpeg')).toContainText('Uploaded');
});

test('photos of the gallery are attached and open though the camera was never allowed', async ({
  page,
  phone,
  openAtWork,
}) => {
  await openAtWork();
  await phone.set({ photos: ['boiler.jpg'] });
  await openAttachments(page);
  await button(page, 'Add').click();
  await button(page, 'Gallery').click();
  await row(page, '-0.jpeg').getByRole('button').first().click();
  // A failed call yields its error in place of "shown", so a failing test tells the cause.
  const shown = async () => (await phone.calls('PhotoViewer')).map(({ error }) => error ?? 'shown');
  await expect.poll(shown).toEqual(['shown']);
});

test('without a signal, a file of the office opens if it was opened before, and any other asks for a connection', async ({
  page,
  phone,
  openAtWork,
}) => {
  const opened = async () => (await phone.calls('FileViewer')).map(({ options }) => options);
  await openAtWork();
  await openAttachments(page);
  await row(page, 'Safe work').getByRole('button').click();
  // Only the end of the path is compared, as the folder before it belongs to the phone.
  const file = { path: expect.stringMatching(/atts\/f7001\/f7001\.pdf$/) };
  await expect.poll(opened).toEqual([file]);

  await phone.set({ online: false });
  await page.reload();
  await expect(page.locator('ion-menu-button:visible')).toBeVisible();
  await openAttachments(page);
  await row(page, 'Safe work').getByRole('button').click();
  // The second opening has to use the same stored path, now without a signal and after a reload.
  // The site's file below was not opened before, so it asks for a connection.
  await expect.poll(opened).toEqual([file, file]);
  await page.locator('ion-segment-button').filter({ hasText: 'Site' }).click();
  await row(page, 'Where the water is shut off').getByRole('button').click();
  await expect(page.getByText('To complete this action you must be online')).toBeVisible();
});

test('an older server gets a photo by the name that it was given in the cellar', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', { ...harbourCafe(), settings: { mobileAPIVersion: '12.0' } });
  await phone.set({ online: false, photos: ['leak.jpg'] });
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'Attachments').click();
  await takePhoto(page);
  const photo = page.locator('attachments-list ion-item');
  await expect(photo.locator('img')).toBeVisible();
  await page.getByRole('button', { name: /^Options, / }).click();
  await button(page, 'Rename').click();
  await page.getByPlaceholder('Enter image name').fill('Valve');
  await button(page, 'Save').click();
  // The name was typed without an ending, so the app has to keep the photo's own.
  await expect(photo).toContainText('Valve.jpg');

  await phone.set({ online: true });
  const received = async () =>
    (await tenant.state())['attachments']
      .filter(({ ID }: any) => ID === HARBOUR_CAFE)
      .map(({ Name, TempName }: any) => [Name, TempName]);
  // Exactly one file may arrive, under its new name. A second one under the old name would fail
  // this.
  await expect.poll(received).toEqual([['Valve.jpg', expect.any(String)]]);
  await page.getByRole('button', { name: /^Options, / }).click();
  await button(page, 'Delete').click();
  await button(page, 'OK').click();
  await expect(photo).toHaveCount(0);
  // The photo has to go from the server as well, not just from the list.
  await expect.poll(received).toEqual([]);
});
