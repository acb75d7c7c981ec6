import { expect, type Page } from '@playwright/test';
import { SAMPLE_LOGIN } from '../../dev/tenant/sample/company.ts';
import type { Tenant } from './tenant.ts';

// Only visible fields count, because the page before stays hidden behind the one that shows.
export const field = (page: Page, label: string) => page.getByLabel(label, { exact: true }).filter({ visible: true });
export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

export async function logIn(
  page: Page,
  tenant: Tenant,
  { username, password }: { username: string; password: string } = SAMPLE_LOGIN,
): Promise<void> {
  await field(page, 'Tarvex Premium URL').fill(tenant.name);
  await field(page, 'Username').fill(username);
  await field(page, 'Password').fill(password);
  await button(page, 'Login').click();
}

/** The address of each module's agenda. */
const AGENDAS = {
  Service: /\/service-tabs\//,
  Timesheet: /\/timesheet-tabs\//,
  'Quote and Sales': /\/tabs\/agenda/,
};

export type Module = keyof typeof AGENDAS;

export const expectAgenda = (page: Page, module: Module) => expect(page).toHaveURL(AGENDAS[module]);

/** Logs in for the first time on this phone and chooses a module. */
export async function startWork(page: Page, tenant: Tenant, module: Module = 'Service'): Promise<void> {
  await logIn(page, tenant);
  await page.getByRole('heading', { name: module }).click();
  await expectAgenda(page, module);
}

export async function logOut(page: Page): Promise<void> {
  await page.locator('ion-menu-button:visible').click();
  await button(page, 'Logout').click();
  await button(page, 'Yes').click();
  await expect(page).toHaveURL(/\/login$/);
}
