import type { Page } from '@playwright/test';
import { SAM } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, STATUS, harbourCafe } from './support/harbour-cafe.ts';
import { button, field } from './support/login.ts';
import { sentMessages, wakeQueue } from './support/queue.ts';
import { refresh } from './support/refresh.ts';

const PRIYA = 22;
const HOIST = 31;
const TORCH = 8110;

const question = (Id: number, Title: string, ResponseType: number, more: object = {}) => ({
  Id,
  Title,
  Description: '',
  ResponseType,
  Mandatory: 1,
  Other: 0,
  Options: [],
  ...more,
});

const option = (Order: number, Value: string, Message = '', Message2 = '') => ({
  Order,
  Value,
  Message,
  Message2,
  ProceedAction: 0,
  GoTo: 0,
});

/** Whoever solders at the café checks the place first. */
const withHotWork = () => ({
  ...harbourCafe(),
  audits: [
    {
      Id: 8100,
      CompanyId: 0,
      Title: 'Safety',
      AuditType: 1,
      Content: [
        {
          Id: TORCH,
          Title: 'Hot work with gas torch',
          Description: 'Keep an extinguisher at hand.',
          Before: 1,
          After: 0,
          JobRequirement: 1,
          EmployeeRequirement: 0,
          Departments: [101],
          Content: [
            question(8111, 'Where is the nearest hospital?', 0),
            question(8112, 'Is there anything that burns within 3 m of the flame?', 1, {
              Options: [
                option(0, 'No'),
                option(1, 'Yes, it has to stay', 'Timber can smoulder unseen.', 'Cover it with a fire blanket.'),
              ],
            }),
          ],
        },
      ],
    },
  ],
});

const card = (page: Page) => page.locator('page-service-job-cards').filter({ visible: true }).last();

test('a plumber answers an audit without a signal, and never again', async ({
  page,
  phone,
  tenant,
  openApp,
  openAtWork,
}) => {
  await openAtWork('Service', withHotWork());
  await phone.set({ online: false });
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START WORK').click();
  await expect(page.getByText('You must complete the required pre-audits before starting work.')).toBeVisible();
  await page.getByText('Safe work method statements').click();
  await button(page, 'Next').click();
  await page.getByRole('checkbox', { name: 'Northside Drilling' }).click();
  await page.getByPlaceholder('Search by technician name.').fill('pri');
  await expect(page.getByText('Northside Drilling')).toBeHidden();
  await page.getByRole('checkbox', { name: 'Priya Nair' }).click();
  await button(page, 'Start').click();

  await expect(button(page, 'Next')).toBeDisabled();
  await field(page, 'Enter your response').fill('Royal Brisbane');
  await button(page, 'Next').click();
  await button(page, 'Yes, it has to stay').click();
  await expect(page.getByText('Cover it with a fire blanket.')).toBeVisible();
  await button(page, 'Change answer').click();
  await button(page, 'No').click();
  await page.locator('signature-pad canvas').click({ position: { x: 60, y: 40 } });
  await button(page, 'Next').click();
  await button(page, 'Done').click();
  await expect(page.getByText('You must complete the required pre-audits before starting work.')).toBeHidden();

  const isFree = async () => {
    await openCard(page, HARBOUR_CAFE);
    await expect(button(page, 'Review and finish')).toBeEnabled();
    await expect(card(page)).not.toContainText('You have required pre-audits.');
  };
  await openApp();
  await isFree();
  await tenant.answer({ method: 'POST', path: 'audits/', times: 99, status: 500 });
  await phone.set({ online: true });
  await expect.poll(() => tenant.requests({ method: 'POST', path: 'audits/' })).not.toEqual([]);
  await phone.happens('App', 'backButton');
  await refresh(page);
  await isFree();
});
