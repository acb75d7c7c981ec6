import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button, logIn } from './support/login.ts';

const GROUPS = 100;
const ITEMS = 50_000;
const KINDS = ['Ball valve', 'Copper elbow', 'Pipe clip', 'Cable gland', 'Flexible hose'];

const wholesaler = () => ({
  ...harbourCafe(),
  settings: { mobileAPIVersion: '3.9' },
  catalogueGroups: Array.from({ length: GROUPS }, (_, at) => ({
    Id: at + 1,
    CompanyId: 0,
    Name: `Group ${at + 1}`,
    // Ten at the top, each with nine below.
    ParentId: at < 10 ? 0 : (at % 10) + 1,
    DisplayOrder: at + 1,
    Archived: false,
  })),
  catalogue: Array.from({ length: ITEMS }, (_, at) => ({
    Id: at + 1,
    CompanyId: 0,
    Name: `${KINDS[at % KINDS.length]} ${at + 1} mm`,
    PartNo: `P-${at + 1}`,
    SearchTerm: '',
    ParentGroupId: (at % GROUPS) + 1,
    DisplayOrder: at,
    TradePrice: 10,
    Archived: false,
    PricingTiers: [{ Id: 1, Prices: [{ Qty: 0, Setting: 'Default Markup' }] }],
  })),
});

test('50,000 items are at hand without a signal', async ({ page, phone, tenant, openApp }) => {
  test.setTimeout(150_000);
  await page.clock.install({ time: `${DAY}T08:07:00` });
  await tenant.reset(wholesaler());
  await openApp();
  await logIn(page, tenant);
  await page.getByRole('heading', { name: 'Service' }).click();
  await expect(page).toHaveURL(/service-tabs/, { timeout: 90_000 });
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START TRAVEL').click();
  await button(page, 'Start work').click();
  await phone.set({ online: false });
  const catalogue = page.locator('page-catalog-items');
  const time = async (what: string, selector: string, value: string | null, text: string) => {
    const ms = await page.evaluate(
      async ([selector, value, text]) => {
        const root = document.querySelector('page-catalog-items') ?? document.body;
        const elements = [...document.querySelectorAll<HTMLInputElement>(selector!)];
        const element = value === null ? elements.find(e => e.textContent!.includes(text!.split('>')[0]))! : elements.at(-1)!;
        const wanted = text!.split('>').at(-1)!;
        const start = performance.now();
        if (value === null) element.click();
        else {
          element.value = value!;
          element.dispatchEvent(new Event('input', { bubbles: true }));
        }
        while (!(document.querySelector('page-catalog-items') ?? root).textContent!.includes(wanted) )
          await new Promise(requestAnimationFrame);
        return performance.now() - start;
      },
      [selector, value, text],
    );
    console.log(what, Math.round(ms));
  };
  const cdp = await page.context().newCDPSession(page);
  for (const rate of [1, 4]) {
  await cdp.send('Emulation.setCPUThrottlingRate', { rate });
  await expect(button(page, '+ Catalogue')).toBeEnabled();
  await time('open', 'ion-button', null, 'Catalogue>Group 1');
  await page.waitForTimeout(1000);
  await time('group', 'page-catalog-items ion-item', null, 'Group 2>Copper elbow 2 mm');
  await page.waitForTimeout(1000);
  await catalogue.locator('item-list').getByRole('button', { name: 'Back' }).click({ timeout: 5000 });
  await catalogue.getByText('Group 3', { exact: true }).waitFor({ timeout: 5000 });
  const search = 'page-catalog-items ion-searchbar input';
  for (const [text, found] of [['gla', 'gland 4 '], ['glan', 'gland 4 '], ['gland 49', 'gland 49 mm'], ['gland 4999', 'gland 4999 '], ['gland 49999', 'gland 49999 '], ['zzz', 'No items'], ['val', 'valve 1 ']]) {
    await time(text, search, text, found);
    await page.waitForTimeout(700);
  }
  await page.screenshot({ path: '/tmp/cat3.png' });
  await page.locator('page-catalog-items ion-back-button').click();
  await expect(catalogue).toHaveCount(0);
  }
});
