import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { NavController } from '@ionic/angular/nav-controller';
import { onPhone } from '../../../../testing/phone';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { CreateInvoiceService } from '../../../areas/billing/create-invoice.service';
import { InvoiceInfo } from '../../../areas/billing/invoice-info';
import { InvoicePayment } from '../../../areas/billing/invoice-payment';
import { AlertService } from '../../../base/basics/alert.service';
import { QUICK_DOUBLE_TAP } from '../../../base/basics/double-tap';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../../base/queue/api-message-intake.service';
import { ConfigService } from '../../../base/server/config.service';
import { UserService } from '../../../base/server/user.service';
import { StateManagementService } from '../../../base/store/state-management.service';
import { CardPaymentService } from './card-payment.service';
import { InvoicePaymentPage } from './invoice-payment.page';

const CASH = 1;
const SQUARE = 4;
const invoiceInfo = {
  invoiceID: 70,
  jobID: 4,
  paymentMethods: [
    { paymentID: CASH, paymentName: 'Cash', financeCharge: 0 },
    { paymentID: SQUARE, paymentName: 'Square', financeCharge: 0 },
  ],
  squareDetails: { squarePaymentID: SQUARE, squareLocation: 'L' },
  totals: { invoiceAmount: 200 },
} as InvoiceInfo;

const presentToast = vi.fn();

async function open(method: number | string | null, params: object = {}, country = 'Australia') {
  const navController = { navigateRoot: vi.fn(), navigateBack: vi.fn(), pop: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      { provide: ToastService, useValue: { presentToast } },
      { provide: NavController, useValue: navController },
    ],
  });
  await TestBed.inject(UserService).update({
    defaultCompany: { id: 0, currency: 'AUD', currencySymbol: '$' },
    assignedCompanies: [
      { id: 5, currency: 'EUR', currencySymbol: '€' },
      { id: 6, currency: 'JPY', currencySymbol: '¥' },
    ] as never,
  });
  vi.spyOn(TestBed.inject(ConfigService), 'getCountry').mockResolvedValue(country);
  const info = { ...invoiceInfo, customerPaymentMethodID: method };
  TestBed.inject(NavParamsService).navParams = { invoiceInfo: info, companyID: 0, ...params };
  const fixture = TestBed.createComponent(InvoicePaymentPage);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(fixture.componentInstance['next']).toBeDefined());
  await fixture.whenStable();
  return fixture;
}

const queued = () => TestBed.inject(ApiMessageDbService).get();
const remembered = () => TestBed.inject(StateManagementService).get();

it.each([
  ['no method, with a card reader', null, 'Australia', 'PROCESS PAYMENT', false],
  ['cash', CASH, 'Australia', 'RECORD PAYMENT', false],
  ['a method whose id came as a text', '4', 'Australia', 'PROCESS PAYMENT', false],
  ['the card reader in New Zealand', SQUARE, 'New Zealand', 'RECORD PAYMENT', false],
  ['a cheque in the United States', CASH, 'United States', 'RECORD PAYMENT', true],
  ['the card reader in the United States', SQUARE, 'United States', 'PROCESS PAYMENT', false],
])('%s', async (_, method, country, label, hasChequeNumber) => {
  const { nativeElement } = await open(method, {}, country);
  expect(textsOf(nativeElement)).toContain(label);
  const fields = [...nativeElement.querySelectorAll('ion-input')] as HTMLIonInputElement[];
  expect(fields.some(field => field.label === 'Check number')).toBe(hasChequeNumber);
  const button = nativeElement.querySelector('ion-card.form > ion-button') as HTMLIonButtonElement;
  expect(button.disabled).toBe(method === null);
});

it('a payment that the phone can’t store counts as not received', async () => {
  const { componentInstance: page } = await open(CASH, { existingInvoiceNavBackUrl: '/service-job-overview' });
  const heard = vi.fn();
  TestBed.inject(EventService).events.INVOICE_PAYMENT_RECORDED.subscribe(heard);
  const intake = TestBed.inject(ApiMessageIntakeService);
  vi.spyOn(intake, 'updateAndProcessApiMessageConfs').mockRejectedValueOnce(new Error('The disk is full'));
  await page['takePayment']();
  expect(page['receivedPayments']).toEqual([]);
  expect(heard).not.toHaveBeenCalled();
  await Promise.all([page['takePayment'](), page['takePayment']()]);
  expect(page['receivedPayments']).toEqual([200]);
  expect(heard.mock.calls).toEqual([[{ invoiceId: 70, amountReceived: 200 }]]);
  expect(await queued()).toHaveLength(1);
});

it('a restart leads back here until “Done” has emailed the invoice', async () => {
  const emailAddressListSelected = ['ann@harbour.example'];
  const { componentInstance: page } = await open(CASH, { emailAddressListSelected });
  let answer!: (isSent: boolean) => void;
  const answered = new Promise<boolean>(resolve => (answer = resolve));
  const email = vi.spyOn(TestBed.inject(CreateInvoiceService), 'emailInvoice').mockReturnValue(answered);
  page['next']!.typeAmount('50');
  await page['takePayment']();
  const navParams = {
    emailAddressListSelected,
    receivedPayments: [50],
    invoiceInfo: { totals: { invoiceAmount: 150 } },
  };
  await page['done']();
  expect(email).toHaveBeenCalledOnce();
  expect(await remembered()).toMatchObject({ lastPage: '/invoice-payment', navParams });
  answer(true);
  await vi.waitFor(async () => expect(await remembered()).toBeNull());
});

it('a restart leads back to the next bill, even if the invoice before was emailed only then', async () => {
  const { componentInstance: page } = await open(CASH, { emailAddressListSelected: ['ann@harbour.example'] });
  const next = { lastPage: '/invoice', lastAction: 'editInvoice', navParams: { invoiceInfo: { invoiceID: 71 } } };
  const state = TestBed.inject(StateManagementService);
  const get = vi.spyOn(state, 'get');
  vi.spyOn(TestBed.inject(CreateInvoiceService), 'emailInvoice').mockImplementation(async () => {
    await state.keep(next);
    return true;
  });
  await page['done']();
  await vi.waitFor(() => expect(get).toHaveBeenCalled());
  expect(await remembered()).toEqual(next);
});

it('the second tap of a double tap doesn’t pay the rest as well', async () => {
  const { componentInstance: page, nativeElement } = await open(CASH);
  page['next']!.typeAmount('50');
  const button = nativeElement.querySelector('ion-card.form > ion-button') as HTMLIonButtonElement;
  // Both taps have the same time, however long a busy machine takes in between.
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(1000);
  button.click();
  await vi.waitFor(() => expect(page['isPaying']).toBe(false));
  button.click();
  await vi.waitFor(() => expect(page['isPaying']).toBe(false));
  expect(page['receivedPayments']).toEqual([50]);
});

it('the second tap on “Continue” pays nothing', async () => {
  const { componentInstance: page } = await open(CASH);
  page.ionViewDidEnter();
  await page['takePayment']();
  expect(page['receivedPayments']).toEqual([]);
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + QUICK_DOUBLE_TAP);
  await page['takePayment']();
  expect(page['receivedPayments']).toEqual([200]);
});

it('“Done” asks about a payment that was entered and not recorded, and never about the rest', async () => {
  const { componentInstance: page, nativeElement } = await open(CASH);
  const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirmDiscard').mockResolvedValue(false);
  const { navigateRoot } = TestBed.inject(NavController);
  const typeAmount = (text: string) => {
    page['next']!.typeAmount(text);
    nativeElement.querySelector('ion-input').dispatchEvent(new Event('input', { bubbles: true }));
  };
  typeAmount('50');
  await page['takePayment']();
  typeAmount('20');
  await page['done']();
  expect(confirm).toHaveBeenCalledOnce();
  expect(navigateRoot).not.toHaveBeenCalled();
  await page['takePayment']();
  await page['done']();
  expect(confirm).toHaveBeenCalledOnce();
  expect(navigateRoot).toHaveBeenCalledOnce();
});

it('leads back to the invoice until something was paid, and asks if anything was entered, even a pasted note', async () => {
  const { componentInstance: page, debugElement } = await open(CASH);
  const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirmDiscard').mockResolvedValue(false);
  const pop = vi.mocked(TestBed.inject(NavController).pop);
  await page['goBack']();
  expect(pop).toHaveBeenCalledTimes(1);
  expect(confirm).not.toHaveBeenCalled();
  debugElement.query(By.css('rich-text-editor')).triggerEventHandler('ngModelChange', 'Transfer 4711');
  await page['goBack']();
  expect(pop).toHaveBeenCalledTimes(1);
  expect(confirm).toHaveBeenCalledTimes(1);
  await page['takePayment']();
  await page['goBack']();
  expect(pop).toHaveBeenCalledTimes(1);
});

describe('a card payment', () => {
  const startTransaction = vi.fn();
  let answer: (data: object) => void;

  beforeEach(() => {
    startTransaction.mockReset().mockResolvedValue(undefined);
    const addListener = async (event: string, listener: typeof answer) => {
      if (event === 'transactionComplete') answer = listener;
      return { remove: async () => {} };
    };
    onPhone({
      AppLauncher: { canOpenUrl: async () => ({ value: true }) },
      SquarePos: { addListener, startTransaction, initApp: async () => ({ message: 'set applicationId' }) },
      App: { addListener },
    });
  });

  it('that can’t be started has failed', async () => {
    const { componentInstance: page } = await open(SQUARE);
    startTransaction.mockRejectedValue(new Error('Square could not be opened'));
    await page['takePayment']();
    expect(page['failedPayments']).toEqual([200]);
    expect(presentToast).toHaveBeenLastCalledWith('Payment failed, please try again.', expect.anything());
    expect(await remembered()).toBeNull();
  });

  it('under 1.00 is never handed to Square', async () => {
    const { componentInstance: page } = await open(SQUARE);
    page['next']!.typeAmount('0.99');
    await page['takePayment']();
    expect(startTransaction).not.toHaveBeenCalled();
    expect(presentToast.mock.calls.at(-1)![0]).toContain('at least $1.00');
  });

  it('in yen is handed to Square without cents', async () => {
    const { componentInstance: page } = await open(SQUARE, { companyID: 6 });
    startTransaction.mockRejectedValue(new Error('Square could not be opened'));
    await page['takePayment']();
    expect(startTransaction.mock.calls).toEqual([[expect.objectContaining({ totalAmount: 200, currencyCode: 'JPY' })]]);
  });

  it('that was made is kept until the phone has room for it', async () => {
    const { componentInstance: page } = await open(SQUARE, { companyID: 5 });
    expect(page['next']!.payingAmountString).toBe('€200.00');
    const intake = TestBed.inject(ApiMessageIntakeService);
    vi.spyOn(intake, 'updateAndProcessApiMessageConfs').mockRejectedValueOnce(new Error('The disk is full'));
    const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockImplementation(async () => {
      expect(await remembered()).toMatchObject({ lastPage: '/invoice-payment' });
      return true;
    });
    const payment = page['takePayment']();
    await vi.waitFor(() => expect(startTransaction).toHaveBeenCalled());
    const [{ currencyCode, state, totalAmount }] = startTransaction.mock.calls[0];
    expect([totalAmount, currencyCode]).toEqual([20000, 'EUR']);
    answer({ state: 'another', serverTransactionId: 'X' });
    answer({ state, clientTransactionId: 'C' });
    await payment;
    expect(confirm).toHaveBeenCalledTimes(1);
    expect((await queued()).map(({ body }) => body)).toMatchObject([{ Amount: 200, PaymentReference: 'C' }]);
    expect(await remembered()).toBeNull();
  });

  it('that counted as failed is booked once Square reports it, though the customer has paid in cash', async () => {
    const { componentInstance: page, debugElement } = await open(SQUARE);
    const take = vi
      .spyOn(debugElement.injector.get(CardPaymentService), 'take')
      .mockResolvedValue({ isReceived: false });
    await page['takePayment']();
    page['selectMethod'](invoiceInfo.paymentMethods![0]);
    await page['takePayment']();
    const [{ state }] = take.mock.calls[0];
    answer({ state, serverTransactionId: 'S' });
    answer({ state, serverTransactionId: 'S' });
    await vi.waitFor(() => expect(page['failedPayments']).toEqual([]));
    expect(page['receivedPayments']).toEqual([200, 200]);
    expect(page['next']!.totalAmount).toBe(0);
    expect((await queued()).map(({ body }) => body)).toMatchObject([{ Amount: 200 }, { PaymentReference: 'S' }]);
  });

  it.each([
    ['isn’t due any more after a restart', false, 0],
    ['doesn’t lead back here after "Done"', true, undefined],
  ])('that Square reports late %s', async (_, isDone, due) => {
    const { componentInstance: page, debugElement } = await open(SQUARE, { emailAddressListSelected: ['a@b.example'] });
    vi.spyOn(TestBed.inject(CreateInvoiceService), 'emailInvoice').mockResolvedValue(true);
    const take = vi
      .spyOn(debugElement.injector.get(CardPaymentService), 'take')
      .mockResolvedValue({ isReceived: false });
    await page['takePayment']();
    if (isDone) await page['done']();
    answer({ state: take.mock.calls[0][0].state, serverTransactionId: 'S' });
    await vi.waitFor(() => expect(presentToast.mock.calls.at(-1)![0]).toContain('Payment received'));
    const kept = (await remembered())?.navParams as { invoiceInfo: InvoiceInfo } | undefined;
    expect(kept?.invoiceInfo.totals.invoiceAmount).toBe(due);
  });

  it('that Square reports while it takes the next one isn’t due any more if the app then ends', async () => {
    const { componentInstance: page, debugElement } = await open(SQUARE);
    const take = vi
      .spyOn(debugElement.injector.get(CardPaymentService), 'take')
      .mockResolvedValueOnce({ isReceived: false })
      .mockReturnValue(new Promise(() => {}));
    await page['takePayment']();
    void page['takePayment']();
    await vi.waitFor(() => expect(take).toHaveBeenCalledTimes(2));
    const [[failed], [next]] = take.mock.calls;
    answer({ state: failed.state, serverTransactionId: 'S' });
    await vi.waitFor(() => expect(presentToast.mock.calls.at(-1)![0]).toContain('Payment received'));
    expect((await remembered())!.navParams).toMatchObject({
      invoiceInfo: { totals: { invoiceAmount: 0 } },
      cardPayment: { state: next.state },
    });
  });

  it('that was queued right before the app ended is shown, but not booked again', async () => {
    const payment = Object.assign(new InvoicePayment(), { amount: 50.25, paymentType: SQUARE, companyId: 0, jobId: 4 });
    const cardPayment = { payment, total: 50.25, text: '$50.25', state: 's' };
    const forget = vi.spyOn(StateManagementService.prototype, 'delete');
    const get = vi.spyOn(ApiMessageDbService.prototype, 'get').mockResolvedValue([{}] as never);
    const { componentInstance: page } = await open(SQUARE, { loadLastState: true, cardPayment });
    await vi.waitFor(() => expect(page['receivedPayments']).toEqual([50.25]));
    expect(page['next']!.payingAmountString).toBe('$149.75');
    // The payment page must be forgotten. Otherwise the next start would ask for the payment again, and book it twice.
    await vi.waitFor(() => expect(forget).toHaveBeenCalled());
    get.mockRestore();
    expect(await queued()).toEqual([]);
  });
});
