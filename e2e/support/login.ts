import type { Page } from '@playwright/test';
import { SAMPLE_LOGIN } from '../../dev/tenant/sample/company.ts';
import type { Tenant } from './tenant.ts';

// The page from which one came waits hidden behind the one that shows.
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
