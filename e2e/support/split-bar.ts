import type { Page } from '@playwright/test';

/** Drags the handle of a cost centre by parts of the bar's height. The finger moves in small steps, as fingers do. */
export async function drag(page: Page, handle: string, ...turns: number[]): Promise<void> {
  const bar = page.locator('page-split-time-modal time-splitcostcentres');
  const { height } = (await bar.boundingBox())!;
  const start = (await bar.getByText(handle, { exact: true }).boundingBox())!;
  const [x, from] = [start.x + start.width / 2, start.y + start.height / 2];
  const browser = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove', y: number) =>
    browser.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] });
  await touch('touchStart', from);
  let y = from;
  for (const turn of turns) {
    const distance = turn * height;
    for (let step = 1; step <= 20; step++) await touch('touchMove', y + (distance * step) / 20);
    y += distance;
  }
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
