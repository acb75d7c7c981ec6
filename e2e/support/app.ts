import { randomUUID } from 'node:crypto';
import { expect, test as base } from '@playwright/test';
import { startFilled } from './filled-phone.ts';
import { expectAgenda, type Module } from './login.ts';
import { Phone } from './phone.ts';
import { Tenant } from './tenant.ts';

interface Fixtures {
  /** A fresh tenant, known to nobody but this journey. */
  tenant: Tenant;
  /** A fresh phone, on which `openApp` starts the app. */
  phone: Phone;
  openApp: (path?: string) => Promise<void>;
  /**
   * Starts the app on a phone that is in use: its user is logged in, has chosen the module and has downloaded
   * everything early this morning. `company` is what the tenant holds in place of its sample company.
   */
  openAtWork: (module?: Module, company?: Record<string, unknown>) => Promise<void>;
  noCrash: void;
}

export const test = base.extend<Fixtures>({
  tenant: async ({ request }, use) => use(new Tenant(`demo-${randomUUID().slice(0, 8)}`, request)),
  phone: async ({ request }, use, { project }) =>
    use(new Phone(project.name === 'browser' ? undefined : `phone-${randomUUID().slice(0, 8)}`, request)),
  openApp: async ({ page, phone }, use) =>
    use(async (path = '/') => {
      await page.goto(phone.name ? `${path}?device=${phone.name}` : path);
    }),
  openAtWork: async ({ browser, page, phone, tenant, openApp, request }, use) =>
    use(async (module = 'Service', company = {}) => {
      await startFilled(browser, request, { phone, tenant }, module, company);
      await openApp();
      await expectAgenda(page, module);
    }),
  /** No journey may leave an error that nobody caught. */
  noCrash: [
    async ({ page }, use) => {
      const errors: Error[] = [];
      page.on('pageerror', error => errors.push(error));
      await use();
      expect(errors).toEqual([]);
    },
    { auto: true },
  ],
});

export { expect };
