import { expect, test } from './support/app.ts';
import { showPage } from './support/menu.ts';
import { button, startWork } from './support/login.ts';

test('look', async ({ page, tenant, phone, openApp }) => {
  page.on('console', m => console.log(m.type(), m.text()));
  await openApp();
  await startWork(page, tenant);
  await page.waitForTimeout(1500);
  await showPage(page, '/gallery');
  await page.waitForTimeout(1500);
  await page.getByText('Description of').first().click({timeout:2000});
  await page.waitForTimeout(1500);
  await page.screenshot({ path: '/tmp/n1.png' });
  await button(page, 'Insert Script').click();
  await page.waitForTimeout(800);
  await page.screenshot({ path: '/tmp/n2.png' });
  await button(page, 'Work finished').click();
  await page.waitForTimeout(800);
  await page.screenshot({ path: '/tmp/n3.png' });
  for (const name of ['Text color', 'Font size', 'Insert table', 'Help']) {
    await button(page, name).last().click();
    await page.waitForTimeout(500);
    await page.screenshot({ path: `/tmp/n-${name.replace(' ', '')}.png` });
    await page.locator('ion-modal ion-title').click();
  }
});
