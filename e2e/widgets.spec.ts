import type { Page } from '@playwright/test';
import { DOUBLE_TAP } from '../src/app/base/basics/double-tap.ts';
import { expect, test } from './support/app.ts';
import { button, field } from './support/login.ts';

test.use({ hasTouch: true, deviceScaleFactor: 2 });

test.beforeEach(({ openApp }) => openApp('/gallery'));

type Point = [x: number, y: number];

const pad = (page: Page) => page.locator('page-signature canvas');
const signature = (page: Page) => page.getByRole('img', { name: 'Signature' });

/** Draws a line with a finger. Points are parts of the pad's width and height. */
async function draw(page: Page, from: Point, to: Point): Promise<void> {
  const { x, y, width, height } = (await pad(page).boundingBox())!;
  const browser = await page.context().newCDPSession(page);
  for (let step = 0; step <= 10; step++) {
    const [left, top] = from.map((start, axis) => start + ((to[axis] - start) * step) / 10);
    const touchPoints = [{ x: x + width * left, y: y + height * top }];
    await browser.send('Input.dispatchTouchEvent', { type: step ? 'touchMove' : 'touchStart', touchPoints });
  }
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** The corners of what is drawn on the saved picture, as parts of its width and height, and its width in pixels. */
const picture = (page: Page) =>
  signature(page).evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const { naturalWidth: width, naturalHeight: height } = image;
    const context = new OffscreenCanvas(width, height).getContext('2d')!;
    context.drawImage(image, 0, 0);
    const { data } = context.getImageData(0, 0, width, height);
    let [left, top, right, bottom] = [width, height, 0, 0];
    for (let at = 0; at < width * height; at++) {
      if (!data[at * 4 + 3]) continue;
      const [x, y] = [at % width, Math.floor(at / width)];
      [left, top, right, bottom] = [Math.min(left, x), Math.min(top, y), Math.max(right, x), Math.max(bottom, y)];
    }
    return { width, corners: [left / width, top / height, right / width, bottom / height] };
  });

test('a customer signs with a finger, starts again, and turns the phone before the signature is done', async ({
  page,
}) => {
  await page.getByText('Sign', { exact: true }).click();
  await draw(page, [0.02, 0.05], [0.98, 0.95]);
  await button(page, 'Clear').click();
  await draw(page, [0.1, 0.2], [0.4, 0.2]);
  await page.setViewportSize({ width: 780, height: 390 });
  await expect.poll(async () => (await pad(page).boundingBox())!.width).toBeGreaterThan(700);
  await draw(page, [0.6, 0.8], [0.9, 0.8]);
  const { width } = (await pad(page).boundingBox())!;
  await button(page, 'Save').click();

  const saved = await picture(page);
  expect(Math.abs(saved.width - width * 2)).toBeLessThan(2);
  [0.1, 0.2, 0.9, 0.8].forEach((corner, index) => expect(saved.corners[index]).toBeCloseTo(corner, 1));
});

test('a saved signature stays if its window is left without saving, and goes if an empty pad is saved', async ({
  page,
  phone,
}) => {
  const sign = async (leave: () => Promise<void>) => {
    await pad(page).hover();
    await page.mouse.down();
    await page.mouse.move(100, 400, { steps: 5 });
    await page.mouse.up();
    await leave();
    await expect(pad(page)).toHaveCount(0);
  };
  await page.getByText('Sign', { exact: true }).click();
  await sign(() => button(page, 'Save').click());
  const first = await signature(page).getAttribute('src');
  expect(first).toMatch(/^data:image\/png;base64,/);

  for (const leave of [() => button(page, 'Cancel').click(), () => phone.happens('App', 'backButton')]) {
    await signature(page).click();
    await sign(leave);
    await expect(signature(page)).toHaveAttribute('src', first!);
  }

  await signature(page).click();
  await sign(async () => {
    await button(page, 'Clear').click();
    await button(page, 'Save').click();
  });
  await expect(signature(page)).toHaveCount(0);
});

test('parts of a page slide open and shut, also when they turn round half-way', async ({ page }) => {
  const browser = await page.context().newCDPSession(page);
  await browser.send('Animation.enable');
  const slowDown = () => browser.send('Animation.setPlaybackRate', { playbackRate: 0.02 });
  const speedUp = () => browser.send('Animation.setPlaybackRate', { playbackRate: 1 });
  const panel = page.locator('ion-list', { hasText: 'Animations' }).locator('section');
  // The height isn't a number at the moment in which one panel replaces another.
  const height = async () => (await panel.last().boundingBox())?.height ?? NaN;
  const rows = panel.locator('ion-item');
  // The panel also slides open when the page appears. A row that is removed meanwhile disappears without sliding.
  await expect.poll(() => panel.evaluate(section => section.getAnimations().length)).toBe(0);
  const full = await height();

  await slowDown();
  await rows.getByText('Remove').first().click();
  await expect.poll(height).toBeLessThan(full);
  await expect(rows).toHaveCount(3);
  await speedUp();
  await expect(rows).toHaveCount(2);
  await button(page, 'Add').click();
  await expect.poll(height).toBe(full);

  await slowDown();
  await button(page, 'Close').click();
  await expect.poll(height).toBeLessThan(full);
  await button(page, 'Open').click();
  await expect.poll(height).toBeLessThan(full / 2);
  await speedUp();
  await expect.poll(height).toBe(full);
  await expect(panel).toHaveCount(1);

  await slowDown();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await button(page, 'Close').click();
  await expect(panel).toHaveCount(0);
});

test('a field tells its faults in order, hasty taps count once, and a list ends at its last page', async ({ page }) => {
  const faults = page.locator('form-custom-validation-error validation-error');
  await expect(faults).toHaveCount(0);
  await field(page, 'Reading').fill('12a45');
  await expect(faults).toHaveText(['At most 4 digits.', 'Digits only.']);

  await button(page, 'Tap').dblclick();
  await expect(page.getByText('1 taps')).toBeVisible();
  await page.waitForTimeout(DOUBLE_TAP);
  await button(page, 'Tap').click();
  await expect(page.getByText('2 taps')).toBeVisible();

  await expect(button(page, 'Previous page')).toBeDisabled();
  await button(page, 'Next page').click();
  await button(page, 'Next page').click();
  await expect(page.getByText('Page 3 of 3')).toBeVisible();
  await expect(page.getByText('Item 12')).toBeVisible();
  await expect(button(page, 'Next page')).toBeDisabled();
});
