import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { ViewDidEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { InvoiceInfo, PaymentMethod } from '../../../areas/billing/invoice-info';
import { InvoicePayment } from '../../../areas/billing/invoice-payment';
import { NextPayment } from '../../../areas/billing/next-payment';
import { AlertService } from '../../../base/basics/alert.service';
import { formatDate } from '../../../base/basics/dates';
import { QUICK_DOUBLE_TAP } from '../../../base/basics/double-tap';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageIntakeService, NOT_SAVED } from '../../../base/queue/api-message-intake.service';
import { ApiMessageService } from '../../../base/queue/api-message.service';
import { ConfigService } from '../../../base/server/config.service';
import { UserService } from '../../../base/server/user.service';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { InvoiceSummaryComponent } from '../../../components/invoice-summary/invoice-summary.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';
import { InvoiceEmailService } from '../invoice-email.service';
import { CardPayment, CardPaymentEnd, CardPaymentService, PaymentParams } from './card-payment.service';

/** Takes one payment after the other on an invoice. */
@Component({
  selector: 'page-invoice-payment',
  templateUrl: './invoice-payment.page.html',
  styleUrl: './invoice-payment.page.scss',
  imports: [
    FormatCurrencyPipe,
    FormsModule,
    InvoiceSummaryComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonSelect,
    IonSelectOption,
    IonToolbar,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  providers: [CardPaymentService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class InvoicePaymentPage implements OnInit, ViewDidEnter {
  private readonly alertService = inject(AlertService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly cardPayments = inject(CardPaymentService);
  private readonly configService = inject(ConfigService);
  private readonly eventService = inject(EventService);
  private readonly invoiceEmailService = inject(InvoiceEmailService);
  private readonly logService = inject(LogService);
  private readonly messageIntake = inject(ApiMessageIntakeService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  private readonly params = this.navParamsService.read<PaymentParams>();
  protected readonly invoice = this.params.invoiceInfo;
  protected readonly money = { companyId: this.params.companyID };
  protected readonly paymentTypes = this.invoice.paymentMethods ?? [];
  protected readonly receivedPayments = this.params.receivedPayments ?? [];
  protected readonly failedPayments = this.params.failedPayments ?? [];

  /** The amounts of the payment that is being entered. Undefined until the currency is known. */
  protected next?: NextPayment;
  protected paymentMethod?: PaymentMethod;
  protected chequeNumber = '';
  protected notes = '';
  /** Whether the technician has entered anything for the next payment. It is lost if he leaves the page. */
  protected isEntered = false;
  protected isPaying = false;
  /** The payment that Square is taking. If the app ends meanwhile, the next start asks what became of it. */
  private cardPayment?: CardPayment;
  private country?: string;
  private currencyLabel = '$';
  private isLeaving = false;
  private shownAt = -Infinity;

  async ngOnInit(): Promise<void> {
    this.country = await this.configService.getCountry();
    this.currencyLabel = (await this.userService.getCurrencySymbol(this.params.companyID)) || this.currencyLabel;
    this.next = new NextPayment(Number(this.invoice.totals.invoiceAmount), this.currencyLabel);
    this.selectMethod(this.findMethod(this.invoice.customerPaymentMethodID));
    if (this.params.loadLastState && this.params.cardPayment) await this.recover(this.params.cardPayment);
    else await this.keepPage();
  }

  ionViewDidEnter(): void {
    this.shownAt = performance.now();
  }

  /**
   * Whether a payment was tried, or the app has restarted on this page. Then only "Done" leaves it: the invoice page
   * beneath still shows the old amount, or is gone after a restart.
   */
  protected get hasBegun(): boolean {
    return !!(this.params.loadLastState || this.receivedPayments.length || this.failedPayments.length);
  }

  protected get isCardReader(): boolean {
    const { country, invoice, paymentMethod } = this;
    return (
      !!paymentMethod &&
      isSame(paymentMethod.paymentID, invoice.squareDetails?.squarePaymentID) &&
      country !== 'New Zealand'
    );
  }

  protected get paymentButton(): string {
    const isProcessed = this.paymentMethod ? this.isCardReader : this.invoice.squareDetails?.squarePaymentID;
    return isProcessed ? 'PROCESS PAYMENT' : 'RECORD PAYMENT';
  }

  protected get isChequeNumberShown(): boolean {
    return this.country === 'United States' && !this.isCardReader;
  }

  protected selectMethod(method?: PaymentMethod): void {
    this.paymentMethod = method;
    this.next!.financeChargeRate = Number(method?.financeCharge ?? 0);
  }

  /** Shows the plain number of a field that gets the focus. If it were shown later, it would not be selected any more. */
  protected showNumber({ detail }: CustomEvent<FocusEvent>, text: string): void {
    (detail.target as HTMLInputElement).value = text;
  }

  protected async takePayment(): Promise<void> {
    // Ignores a tap right after the page has opened: it was the second one on the button of the invoice page.
    if (this.isPaying || this.isLeaving || performance.now() - this.shownAt < QUICK_DOUBLE_TAP) return;
    this.isPaying = true;
    try {
      if (this.isCardReader) await this.takeCardPayment();
      else await this.takeOtherPayment();
    } finally {
      this.isPaying = false;
    }
  }

  /** Leaves the page without a payment, because the customer would rather pay later. */
  protected async goBack(): Promise<void> {
    if (this.hasBegun || this.isPaying || this.isLeaving) return;
    this.isLeaving = true;
    if (await this.mayLeave()) {
      await this.cardPayments.forget();
      await this.navController.pop();
    }
    this.isLeaving = false;
  }

  protected async done(): Promise<void> {
    if (this.isLeaving || !(await this.mayLeave())) return;
    this.isLeaving = true;
    const { companyID, emailAddressListSelected: emails, existingInvoiceNavBackUrl, isNavToCurrentDate } = this.params;
    // If the app ends before the invoice is e-mailed, the next start returns to this page.
    if (emails?.length) void this.invoiceEmailService.send(this.getInvoice(), emails, companyID);
    if (isNavToCurrentDate) this.navParamsService.navParams['currentDate'] = formatDate();
    if (existingInvoiceNavBackUrl) await this.navController.navigateBack(existingInvoiceNavBackUrl);
    else await this.navController.navigateRoot('/service-tabs');
  }

  private async mayLeave(): Promise<boolean> {
    return !this.isEntered || this.alertService.confirmDiscard();
  }

  private async takeOtherPayment(): Promise<void> {
    const total = this.next!.totalWithFinanceCharge;
    const payment = this.createPaymentObject();
    if (!(await this.record(payment))) return this.tell(NOT_SAVED);
    this.processSuccessPayment(payment, total);
    await this.keepPage();
    if (!(await this.isOnline()))
      this.tell(translatable('You are currently offline, payment has been queued and will be recorded once online'));
  }

  private async takeCardPayment(): Promise<void> {
    const total = this.next!.totalWithFinanceCharge;
    const obstacle = await this.findObstacle(total);
    if (obstacle) return this.tell(obstacle);
    this.chequeNumber = '';
    if (!(await this.cardPayments.isSquareAppExists())) return;

    const payment = this.createPaymentObject();
    const card = { payment, total, text: this.currencyLabel + total, state: crypto.randomUUID() };
    this.cardPayment = card;
    try {
      await this.cardPayments.remember(this.toParams());
    } catch (error) {
      this.cardPayment = undefined;
      this.logService.err('The card payment could not be remembered', error);
      return this.tell(NOT_SAVED);
    }
    await this.book(card, await this.cardPayments.take(card, this.params));
  }

  private async findObstacle(total: number): Promise<string | undefined> {
    if (total < 1)
      return translatable(
        'Square payments must be at least $1.00. Please increase the payment amount or choose a different payment method',
      );
    return (await this.isOnline())
      ? undefined
      : translatable(
          'In order to process a payment through Square you must be online. Please establish an internet connection and try again',
        );
  }

  /** Goes on with a card payment after the phone has ended the app while Square was in front. */
  private async recover(card: CardPayment): Promise<void> {
    this.logService.log('[InvoicePaymentPage] recoverFromStateAlert() mobile app is reloaded after back from Square');
    this.isPaying = true;
    card.payment = new InvoicePayment(card.payment);
    const { amount, chequeNumber, id, notes, paymentType } = card.payment;
    this.selectMethod(this.findMethod(paymentType));
    this.next!.typeAmount(String(amount));
    Object.assign(this, { chequeNumber, notes });
    // A payment that was queued right before the app ended must not be booked again.
    const isRecorded = await this.apiMessageService.getMessageByEntityId(id);
    if (isRecorded) {
      this.processSuccessPayment(card.payment, card.total);
      await this.keepPage();
    } else {
      await this.book(card, await this.cardPayments.ask(card, translatable('tarVEX Mobile restarted')));
    }
    this.isPaying = false;
  }

  /** Books the result of a card payment. If the app ends before that, the next start asks for the result. */
  private async book(card: CardPayment, { isReceived, reference }: CardPaymentEnd): Promise<void> {
    if (isReceived) {
      await this.receive(card, reference);
    } else {
      this.failedPayments.push(card.total);
      this.isEntered = false;
      this.cardPayments.getLateReference$(card).subscribe(late => void this.receiveLate(card, late));
    }
    this.cardPayment = undefined;
    await this.keepPage();
  }

  private async receive({ payment, total }: CardPayment, reference?: string): Promise<void> {
    payment.paymentReference = reference;
    const proceedText = this.translate.instant('Try again');
    // The customer has paid, so this goes on until the payment is queued.
    while (!(await this.record(payment)))
      await this.alertService.confirm({ type: undefined, message: this.translate.instant(NOT_SAVED), proceedText });
    this.processSuccessPayment(payment, total);
  }

  /**
   * Books a payment that counted as failed, once Square reports that it was successful. The technician may have left
   * the page by now, or have taken the money in another way.
   */
  private async receiveLate(card: CardPayment, reference?: string): Promise<void> {
    await this.receive(card, reference);
    this.failedPayments.splice(this.failedPayments.indexOf(card.total), 1);
    // After "Done", keeping the page again would make the next start return to it.
    if (!this.isLeaving) await this.keepPage();
    this.tell(`${this.translate.instant('Payment received')}: ${card.text}`);
  }

  private createPaymentObject(): InvoicePayment {
    const { invoiceID, jobID } = this.invoice;
    const { financeCharge, payingAmount, totalAmount } = this.next!;
    return Object.assign(new InvoicePayment(), {
      invoiceNumber: invoiceID,
      amount: payingAmount,
      due: totalAmount,
      paymentType: this.paymentMethod!.paymentID,
      jobId: jobID,
      date: formatDate(),
      companyId: this.params.companyID,
      financeCharge,
      chequeNumber: this.chequeNumber,
      notes: this.notes,
    });
  }

  /** Queues a payment. False if that fails, so that it would never reach the server. */
  private async record(payment: InvoicePayment): Promise<boolean> {
    try {
      await this.messageIntake.updateAndProcessApiMessageConfs({ entityObj: payment });
    } catch (error) {
      this.logService.err('The payment could not be queued', error);
      return false;
    }
    if (this.params.existingInvoiceNavBackUrl)
      this.eventService.publish('INVOICE_PAYMENT_RECORDED', {
        invoiceId: this.invoice.invoiceID,
        amountReceived: payment.amount!,
      });
    return true;
  }

  private processSuccessPayment({ amount }: InvoicePayment, total: number): void {
    this.receivedPayments.push(total);
    this.next!.receive(amount!);
    this.notes = '';
    this.chequeNumber = '';
    this.isEntered = false;
  }

  /** The invoice with the amount that is still to be paid. */
  private getInvoice(): InvoiceInfo {
    return { ...this.invoice, totals: { ...this.invoice.totals, invoiceAmount: this.next!.totalAmount } };
  }

  /**
   * Makes the next start return to this page, but only if Square is taking a payment or "Done" still has to email the
   * invoice.
   */
  private async keepPage(): Promise<void> {
    if (!this.cardPayment && !this.params.emailAddressListSelected?.length) return this.cardPayments.forget();
    await this.cardPayments
      .remember(this.toParams())
      .catch(error => this.logService.err('The payment page was not kept', error));
  }

  private toParams(): PaymentParams {
    const { companyID, emailAddressListSelected, isNavToCurrentDate } = this.params;
    const { cardPayment, receivedPayments, failedPayments } = this;
    return {
      invoiceInfo: this.getInvoice(),
      companyID,
      emailAddressListSelected,
      isNavToCurrentDate,
      receivedPayments,
      failedPayments,
      cardPayment,
    };
  }

  private findMethod(id: unknown): PaymentMethod | undefined {
    return this.paymentTypes.find(({ paymentID }) => isSame(paymentID, id));
  }

  private isOnline(): Promise<boolean> {
    return firstValueFrom(this.networkService.isOnline$);
  }

  /** Shows a text in a toast, for which nothing waits. */
  private tell(text: string): void {
    void this.toastService.presentToast(this.translate.instant(text));
  }
}

/** The server writes the same id as a number or as a text. */
const isSame = (id: unknown, other: unknown) => String(id) === String(other);
