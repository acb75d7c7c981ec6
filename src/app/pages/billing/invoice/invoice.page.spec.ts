/*
 * Checks the invoice page through its rendered texts and its `finish` method, with the toast, the
 * navigation and the security group replaced by stubs. Each test builds the page with `open`,
 * which merges its own changes into a default invoice that is approved, due and payable. The last
 * tests imitate a restart: they read the stored state back, put it into the navigation parameters
 * and create a second page from it.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { CreateInvoiceService } from '../../../areas/billing/create-invoice.service';
import { InvoiceInfo } from '../../../areas/billing/invoice-info';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { StateManagementService } from '../../../base/store/state-management.service';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { InvoicePage } from './invoice.page';

/**
 * Subtotal and tax add up to 145, the total that the billed amounts are compared with below. One
 * amount is a text, because the page has to convert such values.
 */
const totals = { jobTotal: 165, alreadyInvoiced: '20.00', subtotal: 131.82, tax: 13.18, invoiceAmount: 145 };
const noCredits = { stcs: 0, veecsValue: 0 };

/**
 * These mocks are shared by all tests, so the exact call counts below need them cleared between
 * tests.
 */
const navigateRoot = vi.fn();
const navigateForward = vi.fn();
const presentToast = vi.fn();

/**
 * The changes go into the invoice, except `allowTakePayment`, which is split off for the security
 * group. The params go beside the invoice into the navigation parameters.
 */
async function open({ allowTakePayment = 1, ...changes }: Record<string, unknown> = {}, params: object = {}) {
  const serviceInvoicing = { allowTakePayment };
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: ToastService, useValue: { presentToast } },
      { provide: NavController, useValue: { navigateForward, navigateRoot } },
      {
        provide: MobileSecurityGroupService,
        useValue: { getUserSecurityGroup: async () => ({ serviceInvoicing }) },
      },
    ],
  });
  const invoiceInfo = {
    invoiceID: 70,
    jobID: 4,
    description: '',
    emails: ['ann@mail.example'],
    paymentMethods: [],
    isInvoiceApproved: true,
    invoiceType: 1,
    totals: { ...totals, ...noCredits },
    ...changes,
  } as unknown as InvoiceInfo;
  // Has to be set before the component is created, because the page reads the parameters in its
  // field initialisers.
  TestBed.inject(NavParamsService).navParams = { invoiceInfo, companyID: 0, ...params };
  const fixture = TestBed.createComponent(InvoicePage);
  // Change detection starts `ngOnInit`, and waiting for stability lets the security group arrive,
  // which may still hide the payment.
  fixture.autoDetectChanges();
  await fixture.whenStable();
  return fixture;
}

// Each case after the first breaks a single condition, which shows that one is enough to hide the
// payment.
it.each([
  ['one that is due', {}, true],
  ['one that nobody has approved', { isInvoiceApproved: false }, false],
  ['one that is paid', { totals: { ...totals, ...noCredits, invoiceAmount: 0 } }, false],
  ['one that is paid elsewhere', { invoiceType: 3 }, false],
  ['one of a technician who takes no payments', { allowTakePayment: 0 }, false],
])('payments on %s', async (_, changes, isOffered) => {
  const { nativeElement } = await open(changes);
  expect(textsOf(nativeElement).includes('Continue to payments')).toBe(isOffered);
});

// In the last case '0.00' and false both become 0, so no title is shown. Unconverted, the text
// '0.00' would be truthy and count as a credit.
it.each([
  [10, 0, 'Total after STCs'],
  [0, 5, 'Total after VEECs'],
  [10, 5, 'Total after ECs'],
  ['0.00', false, undefined],
])('energy credits of %s and %s', async (stcs, veecsValue, title) => {
  const { nativeElement } = await open({ totals: { ...totals, stcs, veecsValue } });
  const texts = textsOf(nativeElement);
  expect(texts.find(text => text.startsWith('Total after'))).toBe(title);
  expect(texts.includes('VEECs')).toBe(!!veecsValue);
});

// The invoice comes to 145, so the differences are 0, -0.01 and -20; without a billed total the
// invoice is compared with itself. The expected note still has its placeholders, so this checks
// which text is chosen, not the amounts in it.
it.each([
  ['as much as was billed', 145, ''],
  ['a cent less', 145.01, 'Total has been updated due to rounding.'],
  [
    'another sum, because the job was changed',
    165,
    'The job has changed. You billed {{before}}, and this invoice comes to {{total}}.',
  ],
  ['what it came to when it was made', undefined, ''],
])('an invoice comes to %s', async (_, jobTotal, note) => {
  const { nativeElement } = await open({}, { jobTotal });
  const texts = textsOf(nativeElement);
  // The note is the text right after this label. No label means no note.
  const at = texts.indexOf('NOTE:');
  expect(at < 0 ? '' : texts[at + 1]).toBe(note);
});

// An untouched description passes as saved even offline, so the first case asks nothing and keeps
// its addresses. The typed one needs a yes and goes on with an empty list. The earlier invoice is
// stopped by the offline message before any question, and stays on the page.
it.each([
  ['a new one goes on to its payment, and is emailed from there', {}, 0, ['ann@mail.example']],
  ['a new one asks about what was typed, and isn’t emailed without it', { typedDescription: 'Two' }, 1, []],
  ['an earlier one leads back', { isExistingInvoice: true }, 0, undefined],
])('without a signal %s', async (_, params, questions, emails) => {
  const { componentInstance: page } = await open({ description: 'Valves' }, params);
  // `finish` reads the stream anew on each call, so it can still be replaced after the page was
  // created.
  Object.assign(TestBed.inject(NetworkService), { isOnline$: of(false) });
  const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(true);
  page['prepopulateEmails'](true);
  page['isPayments'] = true;
  await page['finish']();
  expect(confirm).toHaveBeenCalledTimes(questions);
  expect(navigateForward).toHaveBeenCalledTimes(emails ? 1 : 0);
  expect(TestBed.inject(NavParamsService).navParams['emailAddressListSelected']).toEqual(emails);
});

// Runs `finish` three times on one page: a failed save answered with no stays, a failed save
// answered with yes leaves without an email, and a save that works sends the email.
it('asks before it gives up an unsaved description, and emails no invoice without it', async () => {
  const { componentInstance: page } = await open({ description: 'Valves' });
  const createInvoiceService = TestBed.inject(CreateInvoiceService);
  const save = vi.spyOn(createInvoiceService, 'saveDescription').mockResolvedValue(false);
  const email = vi.spyOn(createInvoiceService, 'emailInvoice').mockResolvedValue(true);
  const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(false);
  // The control stays pristine here, so it is the difference from the invoice's own text that
  // makes this count as typed.
  page['description'].setValue('Two valves');
  page['prepopulateEmails'](true);
  await page['finish']();
  expect(navigateRoot).not.toHaveBeenCalled();
  confirm.mockResolvedValue(true);
  await page['finish']();
  expect(navigateRoot).toHaveBeenCalledTimes(1);
  expect(email).not.toHaveBeenCalled();
  save.mockResolvedValue(true);
  await page['finish']();
  expect(email.mock.calls[0][1]).toEqual(['ann@mail.example']);
});

it('a description that is being typed outlasts the end of the app, until it is saved', async () => {
  const { componentInstance: page } = await open({ description: 'Valves' }, { isExistingInvoice: true });
  // Only a dirty control is written to the stored state, and `setValue` alone doesn't make it
  // dirty.
  page['description'].markAsDirty();
  page['description'].setValue('Two valves');
  const state = TestBed.inject(StateManagementService);
  // While nothing is stored, reading `navParams` of null throws, which makes `waitFor` try again
  // until the debounced write is through.
  const kept = await vi.waitFor(async () => (await state.get())!.navParams, { timeout: 10_000 });
  TestBed.inject(NavParamsService).navParams = { ...kept, loadLastState: true };
  const { componentInstance: restored } = TestBed.createComponent(InvoicePage);
  expect(restored['description'].value).toBe('Two valves');

  const save = vi.spyOn(TestBed.inject(CreateInvoiceService), 'saveDescription').mockResolvedValue(true);
  await restored['finish']();
  expect(save).toHaveBeenCalledWith(0, 70, 'Two valves');
  // After a restart there is no page to go back to.
  expect(navigateRoot).toHaveBeenCalled();
  expect(await state.get()).toBeNull();
});

it.each([
  ['e-mailed to the same address', true],
  ['left without that', false],
])('an invoice that could not be e-mailed before the app ended is %s', async (_, isEmailed) => {
  const { componentInstance: page } = await open();
  const email = vi.spyOn(TestBed.inject(CreateInvoiceService), 'emailInvoice').mockResolvedValue(false);
  // The app ends while the technician is asked.
  const ask = vi.spyOn(TestBed.inject(NextStepsService), 'askToRetry').mockReturnValue(new Promise(() => {}));
  page['prepopulateEmails'](true);
  // Not awaited: the question above is never answered, so this promise may never settle.
  void page['finish']();
  // The page stores the addresses before it tries to send, so once the question is asked the state
  // can be read.
  await vi.waitFor(() => expect(ask).toHaveBeenCalled());
  const state = TestBed.inject(StateManagementService);
  TestBed.inject(NavParamsService).navParams = { ...(await state.get())!.navParams, loadLastState: true };
  const { componentInstance: restored } = TestBed.createComponent(InvoicePage);

  // Drops the failed call of the first page, so that only the calls of the restored page are
  // counted below.
  email.mockReset().mockResolvedValue(true);
  if (!isEmailed) restored['prepopulateEmails'](false);
  await restored['finish']();
  expect(email.mock.calls.map(([, addresses]) => addresses)).toEqual(isEmailed ? [['ann@mail.example']] : []);
  // A page with addresses stores its state again just before sending, so null also shows that a
  // successful email clears it.
  expect(await state.get()).toBeNull();
});
