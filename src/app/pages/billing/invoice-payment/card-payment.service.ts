import { Injectable, inject } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { Observable, filter, firstValueFrom, map, race, switchMap, take, timer } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { InvoiceParams } from '../../../areas/billing/invoice-info';
import { InvoicePayment } from '../../../areas/billing/invoice-payment';
import { PosSquareService, TransactionStatus } from '../../../areas/billing/pos-square.service';
import {
  SQUARE_ANDROID_PACKAGE,
  SQUARE_ANDROID_STORE_PAGE,
  SQUARE_CALLBACK_URL,
  SQUARE_ERROR_LOCATION,
  SQUARE_ERROR_NOT_LOGGED_IN,
  SQUARE_IOS_STORE_PAGE,
  SQUARE_IOS_URL_SCHEME,
  SQUARE_NOT_LOGGED_IN_MARK,
} from '../../../areas/billing/square';
import { SquareFailure, SquareSuccess, SquareTransaction } from '../../../areas/billing/square-pos';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { AlertOptions, AlertService } from '../../../base/basics/alert.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { AppLauncherService } from '../../../base/device/app-launcher.service';
import { DeviceAppService } from '../../../base/device/device-app.service';
import { UserService } from '../../../base/server/user.service';
import { StateManagementService } from '../../../base/store/state-management.service';

/** All that it takes to book a card payment, also when the phone has ended this app meanwhile. */
export interface CardPayment {
  payment: InvoicePayment;
  /** The amount with the finance charge. */
  total: number;
  /** The total as the technician reads it. */
  text: string;
  /** A key that comes back with Square's answer, and tells which payment it is about. */
  state: string;
}

/** The parameters of the payment page, with what it keeps for itself in case the app restarts. */
export interface PaymentParams extends InvoiceParams {
  receivedPayments?: number[];
  failedPayments?: number[];
  cardPayment?: CardPayment;
}

export interface CardPaymentEnd {
  isReceived: boolean;
  /** The reference of the transaction in Square. */
  reference?: string;
}

/** Milliseconds after which Square returns to this app by itself. */
const AUTO_RETURN = 4000;
/** Milliseconds to wait for Square's answer once this app is back. It comes right then or not at all. */
const PATIENCE = 3000;

const TRY_AGAIN = translatable('Payment failed, please try again.');

/** Hands a card payment to the Square app and finds out what became of it. */
@Injectable()
export class CardPaymentService {
  private readonly alertController = inject(AlertController);
  private readonly alertService = inject(AlertService);
  private readonly appLauncherService = inject(AppLauncherService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly numbersService = inject(NumbersService);
  private readonly platform = inject(Platform);
  private readonly posSquareService = inject(PosSquareService);
  private readonly stateManagementService = inject(StateManagementService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  private readonly isIos = inject(DeviceAppService).getDevicePlatform() === 'iOS';
  private readonly app = this.isIos ? SQUARE_IOS_URL_SCHEME : SQUARE_ANDROID_PACKAGE;

  /** Whether Square is on this device. If not, asks the technician whether to download it. */
  async isSquareAppExists(): Promise<boolean> {
    const isThere = await firstValueFrom(this.appLauncherService.canOpenUrl$(this.app)).catch(error => {
      this.logService.err('isSquareAppExists()', error);
      return false;
    });
    if (!isThere)
      await this.alert({
        type: 'confirm',
        title: translatable('Square not found!'),
        message: translatable('You must Install the Square POS application to take a payment. Download now?'),
        proceedHandler: () => void this.open(this.isIos ? SQUARE_IOS_STORE_PAGE : SQUARE_ANDROID_STORE_PAGE),
      });
    return isThere;
  }

  /** Makes the next start of the app open the payment page with these parameters, until `forget` is called. */
  async remember(params: PaymentParams): Promise<void> {
    const navParams = { ...params };
    await this.stateManagementService.store({ lastPage: '/invoice-payment', lastAction: 'takePayment', navParams });
  }

  forget(): Promise<void> {
    return this.stateManagementService.forget();
  }

  async take(card: CardPayment, params: PaymentParams): Promise<CardPaymentEnd> {
    if (this.isIos)
      await this.loadingService.present({ content: this.translate.instant('Processing Square payment...') });
    try {
      const request = await this.createRequest(card, params);
      await firstValueFrom(this.posSquareService.startTransaction$(request));
      const returnedWithout = this.platform.resume.pipe(
        switchMap(() => timer(PATIENCE)),
        take(1),
        map(() => undefined),
      );
      const status = await firstValueFrom(race(this.posSquareService.getStatus$(card.state), returnedWithout));
      if (status) return this.read(status);
    } catch (error) {
      this.logService.err('squareProcess()', error);
      return this.fail();
    } finally {
      if (this.isIos) await this.loadingService.dismiss();
    }
    return this.ask(card, translatable('Was the payment received?'));
  }

  /** Asks the technician what became of a payment, unless Square answers meanwhile. */
  async ask({ state, text }: CardPayment, header: string): Promise<CardPaymentEnd> {
    const message: string = this.translate.instant(
      "We see you were taking a payment of %s%f. Enter the Square Payment Reference (found in Square Dashboard), or fail the payment if it didn't work.",
    );
    const alert = await this.alertController.create({
      header: this.translate.instant(header),
      message: message.replace('%s%f', () => text),
      backdropDismiss: false,
      inputs: [{ name: 'paymentReference', placeholder: this.translate.instant('Square Payment Reference') }],
      buttons: [
        { text: this.translate.instant('Payment failed'), role: 'failed' },
        { text: this.translate.instant('Payment received'), role: 'received' },
      ],
    });
    await alert.present();
    const answer = this.posSquareService.getStatus$(state).subscribe(status => void alert.dismiss(status, 'answered'));
    const { data, role } = await alert.onDidDismiss();
    answer.unsubscribe();
    if (role === 'answered') return this.read(data);
    return role === 'received' ? { isReceived: true, reference: data.values.paymentReference } : this.fail();
  }

  /** The reference of a payment that counts as failed here, if Square reports later that it was successful. */
  getLateReference$({ state }: CardPayment): Observable<string | undefined> {
    return this.posSquareService.getStatus$(state).pipe(
      filter(status => status.type === 'Success'),
      map(({ data }) => getReference(data)),
    );
  }

  private async createRequest({ state, total }: CardPayment, params: PaymentParams): Promise<SquareTransaction> {
    const { invoiceID, jobID, customerName, squareDetails } = params.invoiceInfo;
    const user = (await this.userService.get())!;
    const company = (await this.userService.getCompanyNameById(params.companyID ?? 0)) ?? '';
    const currencyCode = this.numbersService.getCurrency(params.companyID);
    // Most currencies have two decimals, but the yen has none.
    const format = new Intl.NumberFormat('en-US', { style: 'currency', currency: currencyCode });
    const { maximumFractionDigits: decimals = 2 } = format.resolvedOptions();
    const isCardAndCashOnly = environment.SQUARE_CARD_AND_CASH_ONLY_HOSTS.includes(this.userService.getBuildURL(user));
    return {
      totalAmount: Math.round(total * 10 ** decimals),
      currencyCode,
      locationId: squareDetails!.squareLocation,
      note: `${company} powered by tarVEX - Invoice(s) #${invoiceID} - Job(s) #${jobID} - Customer ${customerName}`,
      allowedPaymentMethods: isCardAndCashOnly ? ['CARD', 'CASH'] : ['CARD', 'CASH', 'OTHER'],
      autoReturnTimeout: AUTO_RETURN,
      callbackUrl: SQUARE_CALLBACK_URL,
      state,
    };
  }

  private async read({ type, data }: TransactionStatus): Promise<CardPaymentEnd> {
    this.logService.log(`squareProcess() ${type}: ${JSON.stringify(data)}`);
    if (type === 'Success') return { isReceived: true, reference: getReference(data) };
    await this.squarePaymentErrorHandler(data);
    return { isReceived: false };
  }

  private async squarePaymentErrorHandler(failure: SquareFailure): Promise<void> {
    const text = this.isIos ? failure.error || failure.message : failure.error_code || failure.errorDebugDescription;
    if (text === SQUARE_ERROR_NOT_LOGGED_IN || text?.includes(SQUARE_NOT_LOGGED_IN_MARK))
      return this.alert({
        title: translatable('Please login'),
        message: translatable(
          'You are currently not logged into the Square POS app. Please login to enable payments through Square.',
        ),
        ...(!this.isIos && {
          type: 'confirm',
          proceedText: this.translate.instant('OPEN SQUARE'),
          proceedHandler: () => void this.open(this.app),
        }),
      });
    if (text === SQUARE_ERROR_LOCATION)
      return this.alert({
        title: translatable('Location incorrect'),
        message: translatable('Your Square location in tarVEX is incorrect. Please contact your system administrator.'),
      });
    this.fail();
  }

  private fail(): CardPaymentEnd {
    void this.toastService.presentToast(this.translate.instant(TRY_AGAIN), ToastOptions.untilClosed());
    return { isReceived: false };
  }

  private alert({ title, message, ...more }: AlertOptions & { title: string; message: string }): Promise<void> {
    const texts = { title: this.translate.instant(title), message: this.translate.instant(message) };
    return this.alertService.present({ ...texts, ...more });
  }

  private async open(app: string): Promise<void> {
    const isOpened = await firstValueFrom(this.appLauncherService.openUrl$(app)).catch(error => {
      this.logService.err('The app could not be opened', error);
      return false;
    });
    if (!isOpened) await this.toastService.presentToast('Cant find app, check it is installed');
  }
}

const getReference = ({ serverTransactionId, clientTransactionId }: SquareSuccess): string | undefined =>
  serverTransactionId || clientTransactionId;
