import { randomUUID } from 'node:crypto';
import { test, type APIRequestContext, type Browser } from '@playwright/test';
import { inDays } from '../../dev/tenant/sample/company.ts';
import { control } from './control.ts';
import { startWork, type Module } from './login.ts';
import { Phone } from './phone.ts';
import { Tenant } from './tenant.ts';

interface Pair {
  phone: Phone;
  tenant: Tenant;
}

/**
 * Makes the phone and tenant of a journey copies of a pair that already has the first login and download. The first
 * journey that needs such a pair makes it.
 */
export async function startFilled(
  browser: Browser,
  request: APIRequestContext,
  pair: Pair,
  module: Module,
  company: Record<string, unknown>,
): Promise<void> {
  const start = (method: 'PUT' | 'POST', { phone, tenant }: Pair) =>
    control(request, method, 'starts', {
      name: JSON.stringify([module, company]),
      device: phone.name,
      tenant: tenant.name,
    });
  const askedAt = Date.now();
  const isReady = await start('POST', pair);
  // The journey gets more time if it had to wait for the pair, or has to make it now.
  if (!isReady || Date.now() - askedAt > 2000) test.slow();
  if (isReady) return;

  const id = randomUUID();
  const first = { phone: new Phone(`phone-${id}`, request), tenant: new Tenant(`demo-${id}`, request) };
  await first.tenant.reset(company);
  const context = await browser.newContext();
  const page = await context.newPage();
  // The download happens before any time of today at which a journey begins.
  await page.clock.install({ time: `${inDays(0)}T00:01` });
  await page.goto(`/?device=${first.phone.name}`);
  await startWork(page, first.tenant, module);
  await context.close();
  await start('PUT', first);
  await start('POST', pair);
}
