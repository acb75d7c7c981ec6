import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { fireSite } from './support/fire-site.ts';
import { DAY, HARBOUR_CAFE, STATUS, TRAVEL_RATE, VALVE, VAN, WORK_RATE } from './support/harbour-cafe.ts';
import { button, field } from './support/login.ts';
import type { Phone } from './support/phone.ts';

/** An audit that everybody answers before soldering at the café. */
const hotWork = {
  Id: 8110,
  Title: 'Hot work',
  Before: 1,
  After: 0,
  JobRequirement: 1,
  EmployeeRequirement: 0,
  Departments: [101],
  Content: [{ Id: 8111, Title: 'Is an extinguisher at hand?', ResponseType: 0, Mandatory: 1, Options: [] }],
};

/** The company of this day: a café with valves to repair and an extinguisher to test. */
const company = {
  ...fireSite(1, 1),
  audits: [{ Id: 8100, CompanyId: 0, Title: 'Safety', AuditType: 1, Content: [hotWork] }],
};

const at = (page: Page, time: string) => page.clock.setFixedTime(`${DAY}T${time}`);
/** Taps a button on the given page, because the page before it may still be visible. */
const tap = (page: Page, on: string, name: string) =>
  page.locator(on).getByRole('button', { name, exact: true }).click();

async function answerAudit(page: Page): Promise<void> {
  await page.getByText('Safe work method statements').click();
  await tap(page, 'audit-group-page', 'Next');
  await tap(page, 'audits-technicians-page', 'Start');
  await field(page, 'Enter your response').fill('Yes, two');
  await tap(page, 'audit-page', 'Next');
  await page.locator('signature-pad canvas').click({ position: { x: 60, y: 40 } });
  await tap(page, 'audit-page', 'Next');
  await tap(page, 'audit-page', 'Done');
  await expect(page.locator('audits-page')).not.toContainText('Required');
  await tap(page, 'audits-page', 'Done');
}

async function testExtinguisher(page: Page): Promise<void> {
  await tap(page, 'page-service-job-cards', 'Assets');
  await page.locator('asset-rows').getByRole('button', { name: 'Test' }).click();
  await tap(page, 'asset-test', 'PASSED');
  await page.getByLabel('Pressure').fill('12.5');
  await tap(page, 'asset-test', 'DONE');
  await expect(page.locator('asset-results strong')).toHaveText(['1', '0', '1', '0']);
  await tap(page, 'assets-list', 'Back');
}

async function finish(page: Page): Promise<void> {
  await tap(page, 'page-service-job-cards', 'Review and finish');
  const review = page.locator('page-service-job-cards-review');
  await expect(review).toContainText('3 x Ball valve 20 mm');
  await review.locator('ion-select').click();
  await page.getByRole('radio', { name: 'Completed' }).click();
  await review.getByRole('switch', { name: 'Continue to invoicing' }).click();
  await tap(page, 'page-service-job-cards-review', 'Stop work and Finish');
}

async function bill(page: Page): Promise<void> {
  const billing = page.locator('job-billing');
  await billing.getByText('Plumbing').click();
  await tap(page, 'app-cost-centre', 'BILL HOURS WORKED');
  await expect(button(page, 'BILL HOURS WORKED')).toHaveCount(0);
  await tap(page, 'app-cost-centre', 'Done');
  await expect(billing.locator('.sums')).toHaveText(/\$505\.50.*\$50\.55.*\$556\.05/s);
  await billing.locator('ion-select').click();
  await page.getByRole('radio', { name: 'Maintenance' }).click();
  await tap(page, 'job-billing', 'Create invoice');
}

async function takeCash(page: Page, phone: Phone): Promise<void> {
  await page.getByRole('switch', { name: 'Continue to payments' }).click();
  await tap(page, 'page-invoice', 'Continue');
  const payment = page.locator('page-invoice-payment');
  await expect(payment).toBeVisible();
  await phone.set({ online: false });
  await payment.locator('ion-select').click();
  await page.getByRole('radio', { name: 'Cash' }).click();
  await tap(page, 'page-invoice-payment', 'RECORD PAYMENT');
  await expect(payment).toContainText(/\$556\.05.*Invoice paid/s);
  await phone.set({ online: true });
  await tap(page, 'page-invoice-payment', 'Done');
}

async function quoteHeatPump(page: Page): Promise<void> {
  await page.locator('ion-fab-button:visible').click();
  await page.getByText('+ NEW QUOTE').click();
  const quote = page.locator('app-job-creation');
  await quote.getByText('Customer').click();
  await page.locator('page-customers').getByText('Ellen Walsh').click();
  await tap(page, 'page-customer', 'Add');
  await quote.locator('ion-item', { hasText: 'Site' }).getByRole('button').click();
  await page.locator('page-sites').getByText('8 Jacaranda Street').click();
  await tap(page, 'page-site', 'Add');
  await tap(page, 'app-job-creation', 'Create');

  const options = page.locator('cost-centre-list');
  await options.getByText('Plumbing').click();
  await page.locator('ion-tab-button', { hasText: 'Material/Labour' }).click();
  await page.locator('page-materials').getByText('Catalogue').click();
  const list = page.locator('page-stock-item-list');
  await list.getByText('Hot water').click();
  await list.locator('ion-item', { hasText: 'Heat pump' }).getByRole('button', { name: 'More' }).click();
  await tap(page, 'page-stock-item-list', 'Done');
  await page.locator('ion-tab-button', { hasText: 'Cost Centre' }).click();
  await tap(page, 'app-cost-centre', 'Done');
  await expect(options).toContainText('$3,839.00');
}

const SIZES = { phone: { width: 390, height: 780 }, tablet: { width: 1024, height: 768 } };

for (const [device, viewport] of Object.entries(SIZES))
  test.describe(`on a ${device}`, () => {
    test.use({ viewport });

    test('a plumber works, is paid, and prices the next job', async ({ page, phone, tenant, openAtWork }) => {
      test.slow();
      await page.clock.install({ time: `${DAY}T08:07:00` });
      await openAtWork('Service', company);
      await openCard(page, HARBOUR_CAFE);
      // Making the phone may have taken more than a minute.
      await at(page, '08:07:00');
      await tap(page, 'page-service-job-cards', 'START TRAVEL');
      await expect(page.locator('time-travel .recording')).toContainText('Travel start');

      // The cellar has no signal.
      await phone.set({ online: false });
      await at(page, '08:36:00');
      await tap(page, 'page-service-job-cards', 'Start work');
      await answerAudit(page);
      for (let taps = 0; taps < 3; taps++) await tap(page, 'page-service-job-cards', 'More');
      await testExtinguisher(page);
      await phone.set({ online: true });
      await at(page, '10:20:00');
      await finish(page);
      await bill(page);
      await takeCash(page, phone);
      await quoteHeatPump(page);

      await expect.poll(() => phone.table('APIMessages')).toEqual([]);
      const office = await tenant.state();
      expect(office['mobileStatusLogs'].map(({ MobileStatusID }: any) => MobileStatusID)).toEqual([
        STATUS.travelling,
        STATUS.onsite,
        STATUS.preAudit,
        STATUS.completed,
      ]);
      expect(office['auditCompletions']).toMatchObject([{ JobID: HARBOUR_CAFE }]);
      expect(office['departmentAssets']).toMatchObject([{ TestResult: 1, TestReadings: [{ value: '12.5' }] }]);
      const [today] = office['schedules'];
      expect(today.MaterialsUsed).toEqual([{ StockItemID: VALVE, Quantity: 3, StorageDeviceID: VAN }]);
      expect(today.Blocks.filter(({ IsJobCard }: any) => IsJobCard)).toMatchObject([
        { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 08:30`, LabourTypeId: TRAVEL_RATE },
        { StartTime: `${DAY} 08:30`, EndTime: `${DAY} 10:15`, LabourTypeId: WORK_RATE },
      ]);
      expect(office['invoices'].slice(1)).toMatchObject([{ JobID: HARBOUR_CAFE, SubTotal: 505.5, Tax: 50.55 }]);
      expect(office['payments']).toMatchObject([{ JobID: HARBOUR_CAFE, Amount: 556.05 }]);
      expect(office['quotes']).toMatchObject([{ CustomerName: 'Ellen Walsh' }]);
    });
  });
