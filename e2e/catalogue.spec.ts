/*
 * Loads a very large catalogue onto the phone, cuts the connection and then checks that browsing
 * and searching it stay quick. The made-up data follows a fixed pattern, so the first row of each
 * group or search is known in advance. Each step is timed inside the page, but the limit applies
 * to the work done by the page's main thread. The login and download come first and get most of
 * the generous time limit.
 */
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button, logIn } from './support/login.ts';

/**
 * The kind repeats every five items and the group every hundred. Item 49 has index 48, and 48 % 5
 * = 3 makes it a cable gland, as are 4, 499, 4999 and 49999. Changing the order or number of kinds
 * breaks the names expected below.
 */
const KINDS = ['Ball valve', 'Copper elbow', 'Pipe clip', 'Cable gland', 'Flexible hose'];

/** 50,000 items in a hundred groups: ten at the top, each with nine below. */
const wholesaler = () => ({
  ...harbourCafe(),
  // Only an older server sends its whole catalogue. Later ones are asked page by page.
  settings: { mobileAPIVersion: '3.9' },
  catalogueGroups: Array.from({ length: 100 }, (_, at) => ({
    Id: at + 1,
    CompanyId: 0,
    Name: `Group ${at + 1}`,
    ParentId: at < 10 ? 0 : (at % 10) + 1,
    DisplayOrder: at + 1,
  })),
  catalogue: Array.from({ length: 50_000 }, (_, at) => ({
    Id: at + 1,
    CompanyId: 0,
    Name: `${KINDS[at % KINDS.length]} ${at + 1} mm`,
    PartNo: `P-${at + 1}`,
    ParentGroupId: (at % 100) + 1,
    DisplayOrder: at,
    PricingTiers: [],
  })),
});

test('50,000 items are at hand without a signal', async ({ page, phone, tenant, openApp }) => {
  test.setTimeout(180_000);
  await page.clock.install({ time: `${DAY}T08:07:00` });
  await tenant.reset(wholesaler());
  await openApp();
  await logIn(page, tenant);
  await page.getByRole('heading', { name: 'Service' }).click();
  await expect(page).toHaveURL(/service-tabs/, { timeout: 90_000 });
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START TRAVEL').click();
  await button(page, 'Start work').click();
  // From here on, groups and items can only come from what the phone has stored.
  await phone.set({ online: false });
  await button(page, '+ Catalogue').click();

  const catalogue = page.locator('page-catalog-items');
  const rows = catalogue.locator('.items ion-item');
  const browser = await page.context().newCDPSession(page);
  // Measures how long the page is at work, because a busy machine stretches the time that passes.
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' });
  // TaskDuration is a running total in seconds. The factor turns it into milliseconds, and callers
  // must subtract an earlier reading.
  const workTime = async () => {
    const { metrics } = await browser.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  // Acts on the first input, or on the element whose whole text matches, then looks at the first
  // row once per frame until it contains the expected name. The loop has no limit of its own, so a
  // name that doesn't appear ends in the test's timeout. Elapsed time is only noted in the report;
  // the work decides.
  const measure = async (what: string, limit: number, selector: string, text: string, found: string) => {
    const before = await workTime();
    const time = await page.evaluate(
      async ([selector, text, found]) => {
        const elements = [...document.querySelectorAll<HTMLInputElement>(`page-catalog-items ${selector}`)];
        const start = performance.now();
        if (selector === 'input') {
          // Setting the value from a script fires no event, so the input event has to be sent by
          // hand for the app to notice.
          elements[0].value = text;
          elements[0].dispatchEvent(new Event('input', { bubbles: true }));
        } else elements.find(({ textContent }) => textContent.trim() === text)!.click();
        const first = () => document.querySelector('page-catalog-items .items ion-item')?.textContent ?? '';
        while (!first().includes(found)) await new Promise(requestAnimationFrame);
        return performance.now() - start;
      },
      [selector, text, found],
    );
    const work = (await workTime()) - before;
    test.info().annotations.push({ type: what, description: `${Math.round(time)} ms, ${Math.round(work)} at work` });
    expect(work).toBeLessThan(limit);
  };

  await expect(catalogue.getByRole('button', { name: 'Show more groups' })).toBeVisible();
  // Group 2 holds items 2, 102, 202 and so on, 500 in all, of which the first 50 are shown.
  await measure('a group', 300, 'ion-item', 'Group 2', 'Copper elbow 2 mm');
  await expect(rows).toHaveCount(50);
  await rows.last().scrollIntoViewIfNeeded();
  const last = rows.nth(49);
  // The fiftieth row must stay where it is on screen while fifty more are added below it.
  const { y } = (await last.boundingBox())!;
  await expect(rows).toHaveCount(100);
  expect((await last.boundingBox())!.y).toBeCloseTo(y, 0);

  await catalogue.locator('item-list').getByRole('button', { name: 'Back' }).click();
  await expect(catalogue.getByText('Group 3')).toBeVisible();
  // Each search has a different first row from the one before, so a wait can't end on old results.
  // The last text fits a single item.
  for (const [text, found] of [
    ['gla', 'Cable gland 4 mm'],
    ['gland 49', 'Cable gland 49 mm'],
    ['gland 499', 'Cable gland 499 mm'],
    ['gland 4999', 'Cable gland 4999 mm'],
    ['gland 49999', 'Cable gland 49999 mm'],
  ])
    await measure(`"${text}"`, 200, 'input', text, found);
  await expect(rows).toHaveCount(1);
  await rows.click();
  await expect(page).toHaveURL(/materials-item-details/);
});
