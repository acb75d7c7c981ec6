/*
 * Answers safety audits in the app and checks when they hold up a job and what is sent of them.
 * One test completes a pre-audit offline and makes sure that neither a restart nor refused uploads
 * make it required again. The other fails a post-audit, which stays required without blocking the
 * finish. Both build on withHotWork, end an audit with sign, and compare the completions that the
 * server has stored.
 */
import type { Page } from '@playwright/test';
import { PRIYA } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { HARBOUR_CAFE, STATUS, harbourCafe } from './support/harbour-cafe.ts';
import { button, field } from './support/login.ts';
import { wakeQueue } from './support/queue.ts';
import { refresh } from './support/refresh.ts';

const DRILLERS = 24;
const TORCH = 8110;
const HANDOVER = 8120;

/**
 * The further fields are spread last, so they replace the defaults, as the Options of a choice
 * question do. Here ResponseType 0 is answered by typing and 1 by choosing an option.
 */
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

const option = (Order: number, Value: string, Message = '', Message2 = '', ProceedAction = 0) => ({
  Order,
  Value,
  Message,
  Message2,
  ProceedAction,
  GoTo: 0,
});

/** The café with two audits: one before any soldering, and one after the work. */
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
        {
          Id: HANDOVER,
          Title: 'Handover',
          Description: '',
          Before: 0,
          After: 1,
          JobRequirement: 2,
          EmployeeRequirement: 1,
          Departments: [101],
          Content: [
            question(8121, 'Is the valve tight?', 1, { Options: [option(0, 'Yes'), option(1, 'No', '', '', 3)] }),
          ],
        },
      ],
    },
  ],
});

/**
 * The click leaves a mark on the pad. The audit must have closed and the list of audits be in view
 * before the caller goes on, or its next click could meet the old page.
 */
async function sign(page: Page): Promise<void> {
  await page.locator('signature-pad canvas').click({ position: { x: 60, y: 40 } });
  await button(page, 'Next').click();
  await button(page, 'Done').click();
  await expect(page.locator('audit-page')).toHaveCount(0);
  await expect(page.locator('audits-page')).toBeVisible();
}

/**
 * Several cards can be on the page at once, so the last visible one is taken.
 */
const card = (page: Page) => page.locator('page-service-job-cards').filter({ visible: true }).last();

test('an audit that was answered without a signal is not required again', async ({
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
  // The search hides the drillers, who are ticked already. Their tick has to survive it, since
  // both they and Priya are expected in the completion.
  await page.getByPlaceholder('Search by technician name.').fill('pri');
  await expect(page.getByText('Northside Drilling')).toBeHidden();
  await page.getByRole('checkbox', { name: 'Priya Nair' }).click();
  await button(page, 'Start').click();

  // The question is mandatory, so Next stays disabled until something is entered.
  await expect(button(page, 'Next')).toBeDisabled();
  await field(page, 'Enter your response').fill('Royal Brisbane');
  await button(page, 'Next').click();
  await button(page, 'Yes, it has to stay').click();
  await expect(page.getByText('Cover it with a fire blanket.')).toBeVisible();
  // The first choice brings up its advice and is then withdrawn, so just "No" may be among the
  // responses that are sent.
  await button(page, 'Change answer').click();
  await button(page, 'No').click();
  await sign(page);
  await expect(page.locator('audits-page')).not.toContainText('Required');

  // The job counts as free if it can be finished and its card no longer asks for pre-audits. It is
  // checked once after a restart without a signal, and again after a refresh from a server that
  // has refused the audit.
  const isFree = async () => {
    await openCard(page, HARBOUR_CAFE);
    await expect(button(page, 'Review and finish')).toBeEnabled();
    await expect(card(page)).not.toContainText('You have required pre-audits.');
  };
  await openApp();
  await isFree();
  // Prepared before the signal returns, so the first upload fails and the server doesn't know the
  // audit yet.
  await tenant.answer({ method: 'POST', path: 'audits/', times: 3, status: 500 });
  await phone.set({ online: true });
  // The refresh has to come after an upload was tried. The card is then closed, so that isFree
  // opens it anew.
  await expect.poll(() => tenant.requests({ method: 'POST', path: 'audits/' })).not.toEqual([]);
  await phone.happens('App', 'backButton');
  await expect(card(page)).toHaveCount(0);
  await refresh(page);
  await isFree();

  const sent = async () => (await tenant.state())['auditCompletions'];
  // The whole block is repeated, and each round wakes the queue, until no message is left. After
  // that the server's state can be read once without polling.
  await expect(async () => {
    await wakeQueue(page);
    expect(await phone.table('APIMessages')).toEqual([]);
  }).toPass();
  expect(await sent()).toMatchObject([
    { JobID: HARBOUR_CAFE, JSACompletions: [{ Categories: [TORCH], Employees: [PRIYA, DRILLERS], Status: 20 }] },
  ]);
  const [{ Results }] = (await sent())[0].JSACompletions;
  const responses = Results.filter(({ ActionType }: any) => ActionType === 'response');
  // A typed answer is sent as plain text, a chosen one as a list. The withdrawn "Yes" is missing
  // from both.
  expect(responses.map(({ Content }: any) => Content)).toEqual(['Royal Brisbane', ['No']]);
  const logs = await tenant.requests({ method: 'POST', path: 'mobileStatusLogs' });
  // START WORK was pressed once, and it logs two states in this order. The restart and the refresh
  // must not add another.
  expect(logs.map(({ body }) => body.MobileStatusID)).toEqual([STATUS.onsite, STATUS.preAudit]);
});

test('a post-audit that failed is still required, but the job can be finished', async ({
  page,
  tenant,
  openAtWork,
}) => {
  const company = withHotWork();
  const [{ Content }] = company.audits;
  // Dropping the first audit leaves the handover alone, so that no pre-audit stands in the way of
  // START WORK.
  await openAtWork('Service', { ...company, audits: [{ ...company.audits[0], Content: Content.slice(1) }] });
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START WORK').click();
  await button(page, 'Review and finish').click();
  await expect(page.getByText('You must complete the required post-audits before you can finish.')).toBeVisible();
  await button(page, 'Open Post-audit').click();
  await page.getByText('Safe work method statements').click();
  await button(page, 'Next').click();
  await button(page, 'Start').click();
  // This answer makes the audit fail, so it is still counted as required after it has been signed.
  await button(page, 'No').click();
  await sign(page);
  await expect(page.locator('audits-page')).toContainText('Required: 1');
  await button(page, 'Done').click();
  await expect(page.getByText('You have required post-audits.')).toBeVisible();
  // The reminder stays, but the message that blocks the finish must be gone: an audit that was
  // completed and failed no longer holds up the job.
  await expect(page.getByText('You must complete the required post-audits before you can finish.')).toHaveCount(0);
  // The failed audit is stored with Status 21, where the pre-audit of the other test got 20.
  await expect
    .poll(async () => (await tenant.state())['auditCompletions'])
    .toMatchObject([{ JSACompletions: [{ Categories: [HANDOVER], BeforeAfter: 0, Status: 21 }] }]);
});
