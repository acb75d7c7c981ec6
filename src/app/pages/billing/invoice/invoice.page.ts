/*
 * Shows one invoice from the navigation parameters and lets the technician edit its description,
 * choose recipients and go on to the payment. Typed text is stored after a pause in typing, so a
 * restart can rebuild the page from the same parameters. `finish` is the main path: it looks for
 * obstacles, saves the description, forgets the stored state, then opens the payment or emails the
 * invoice and leaves. An earlier invoice can also be left through `goBack`. Both share one busy
 * flag, so a second tap does nothing while the first is being handled.
 */
import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { debounceTime, filter, firstValueFrom } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { CreateInvoiceService } from '../../../areas/billing/create-invoice.service';
import { InvoiceParams } from '../../../areas/billing/invoice-info';
import { ScriptSource } from '../../../areas/notes/scripts.service';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { AlertService } from '../../../base/basics/alert.service';
import { formatDate } from '../../../base/basics/dates';
import { roundAmount } from '../../../base/basics/money';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { WindowService } from '../../../base/basics/window.service';
import { NetworkService } from '../../../base/device/network.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { StateManagementService } from '../../../base/store/state-management.service';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { InputTagsComponent } from '../../../components/input-tags/input-tags.component';
import { InvoiceSummaryComponent } from '../../../components/invoice-summary/invoice-summary.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';
import { InvoiceEmailService } from '../invoice-email.service';
import { InvoiceEmailSelectionComponent } from './invoice-email-selection.component';

/** The type of invoices that can't be paid in the app. */
const WITHOUT_PAYMENTS = 3;

/**
 * Both texts stay in their source form here, because `finish` and `mayGoOnWithoutSaving` translate
 * them just before they are shown.
 */
const NOT_SAVED = translatable('The description could not be saved.');
const OFFLINE = translatable(
  'To submit changes you must be online, please establish an internet connection and try again.',
);

/** An invoice that was just made, or one of the job's earlier ones: what it says, who gets it and whether it is paid now. */
@Component({
  selector: 'page-invoice',
  templateUrl: './invoice.page.html',
  styleUrl: './invoice.page.scss',
  imports: [
    FormatCurrencyPipe,
    InputTagsComponent,
    InvoiceSummaryComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonToggle,
    PageHeaderComponent,
    ReactiveFormsModule,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class InvoicePage implements OnInit {
  private readonly alertService = inject(AlertService);
  private readonly configService = inject(ConfigService);
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly invoiceEmailService = inject(InvoiceEmailService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly numbersService = inject(NumbersService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly stateManagement = inject(StateManagementService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly windowService = inject(WindowService);

  @ViewChild(InputTagsComponent) private readonly emailInputTagComponent?: InputTagsComponent;

  /**
   * Field initialisers run in the order written. The invoice, the totals and the texts below all
   * derive from these parameters, so this line has to stay above them and below the injected
   * services.
   */
  protected readonly params = this.navParamsService.read<InvoiceParams>();
  protected readonly invoice = this.params.invoiceInfo;
  protected readonly totals = toNumbers(this.invoice.totals);
  protected readonly money = { companyId: this.params.companyID };
  /**
   * Reads `params` and `totals`, and `money` through `format`, so it must come after all three.
   */
  protected readonly changeOfTotal = this.describeChangeOfTotal();
  protected readonly eCSTitile = this.getEcsTitile();
  protected readonly isPaymentMethodAvailable =
    !!this.invoice.paymentMethods?.length || !!this.invoice.customerPaymentMethodName;
  /**
   * Text typed before a restart wins over the invoice's own. An empty typed text wins too, since
   * `??` passes over only null and undefined, so a cleared description stays cleared.
   */
  protected readonly description = new FormControl(this.params.typedDescription ?? this.invoice.description ?? '', {
    nonNullable: true,
  });

  /**
   * Starts as an array even if the invoice has no scripts; `offerWorkNotes` relies on that when it
   * spreads it.
   */
  protected scripts: ScriptSource = { inputScripts: this.invoice.invoiceScripts ?? [] };
  /**
   * A first verdict from the invoice alone, until `ngOnInit` has read the security group. An
   * amount of 0 or less, a missing approval or the type without payments is each enough to hide
   * it.
   */
  protected hidePayment =
    this.totals.invoiceAmount <= 0 || !this.invoice.isInvoiceApproved || this.invoice.invoiceType === WITHOUT_PAYMENTS;
  /**
   * Filled at the start only if the parameters bring addresses, as after a restart during an
   * email. Otherwise email starts switched off and `prepopulateEmails` fills the list.
   */
  protected emailAddressListSelected = this.params.emailAddressListSelected ?? [];
  protected isEmail = !!this.emailAddressListSelected.length;
  protected isPayments = false;
  private isBusy = false;

  constructor() {
    // A restored text is still unsaved, so it counts as typed. The check is for undefined because
    // an empty text is a valid edit.
    if (this.params.typedDescription !== undefined) this.description.markAsDirty();
    // Values set by code are not stored, only typed ones. The dirty check comes after the pause,
    // so if the text is saved or discarded meanwhile, the late write is dropped and can't bring
    // the forgotten state back.
    this.description.valueChanges
      .pipe(
        debounceTime(environment.FORMS_DEBOUNCE_DELAY),
        filter(() => this.description.dirty),
        takeUntilDestroyed(),
      )
      .subscribe(typedDescription => void this.keep({ typedDescription }));
  }

  async ngOnInit(): Promise<void> {
    // Announces only an invoice that was just made. After a restart the same message would come a
    // second time.
    if (!this.params.isExistingInvoice && !this.params.loadLastState)
      void this.toastService.presentToast(`Invoice #${this.invoice.invoiceID} created`);
    const { serviceInvoicing } = await this.securityGroupService.getUserSecurityGroup();
    // Can only add a reason to hide the payment: true stays true, whatever the security group
    // allows.
    this.hidePayment ||= !serviceInvoicing.allowTakePayment;
    if (this.params.workOrderNotes) await this.offerWorkNotes(this.params.workOrderNotes);
  }

  /**
   * Switching email on starts again from the invoice's own addresses, so earlier picks are lost.
   * Switching it off empties the list, which lets `finish` go by the list alone.
   */
  protected prepopulateEmails(isEmail: boolean): void {
    this.isEmail = isEmail;
    // Copied, so that a change made to the list in place can't reach `invoice.emails`, the source
    // for the next time email is switched on.
    this.emailAddressListSelected = isEmail ? [...(this.invoice.emails ?? [])] : [];
  }

  protected async selectEmailAddress(): Promise<void> {
    const { customerContacts, siteContacts } = this.invoice;
    const { emailAddressListSelected } = this;
    const selected = await this.windowService.open<string[]>(InvoiceEmailSelectionComponent, {
      customerContacts,
      siteContacts,
      emailAddressListSelected,
    });
    // No result means that the list stays as it was. An empty array is truthy, so unticking
    // everybody does take effect.
    if (selected) this.emailAddressListSelected = selected;
  }

  /** Leaves an earlier invoice. A new one has no way back: only `finish` leaves it. */
  protected async goBack(): Promise<void> {
    if (this.isBusy || !this.params.isExistingInvoice) return;
    this.isBusy = true;
    // An untouched page leaves without a question. The stored state has to be forgotten before
    // leaving, or the next start would return to this invoice.
    if (!this.isKept || (await this.mayDiscard())) {
      await this.forget();
      await this.leave();
    }
    this.isBusy = false;
  }

  /** Saves the description, then goes on to the payment or leaves the page. */
  protected async finish(): Promise<void> {
    if (this.isBusy) return;
    // Set before the first await, so a second tap during the save or the question is ignored. The
    // finally block frees it on each way out, early returns and errors included.
    this.isBusy = true;
    try {
      // Read once, so the obstacle check, the save and the reason given to the technician all go
      // by the same answer.
      const isOnline = await firstValueFrom(this.networkService.isOnline$);
      const obstacle = this.findObstacle(isOnline);
      // Nothing has been saved or forgotten at this point, so the technician can correct the entry
      // and try again.
      if (obstacle) return void this.toastService.presentToast(this.translate.instant(obstacle));
      const isSaved = await this.submitInvoice(isOnline);
      // A no ends here with the typed text and the stored state intact. OFFLINE can only come up
      // for a new invoice, as `findObstacle` has already stopped an earlier one.
      if (!isSaved && !(await this.mayGoOnWithoutSaving(isOnline ? NOT_SAVED : OFFLINE))) return;
      // The description is now saved or given up. This must run before `done`, which may store the
      // page again for an email that isn't sent yet; the other way round, that state would be
      // lost.
      await this.forget();
      // If the new description could not be saved, nothing is emailed: the customer would read the old one.
      const emails = isSaved ? this.emailAddressListSelected : [];
      // `hidePayment` is checked again because payment may have been chosen before the security
      // group ruled it out.
      if (this.isPayments && !this.hidePayment) await this.openPayment(emails);
      else await this.done(emails);
    } finally {
      this.isBusy = false;
    }
  }

  private findObstacle(isOnline: boolean): string | undefined {
    if (this.isEmail) {
      // Has to run before the two checks, since an address still in the input field may join the
      // list or prove invalid. If the input isn't rendered, both this and the validity check are
      // skipped and only the list counts.
      this.emailInputTagComponent?.addEmailAddress();
      if (this.emailInputTagComponent?.emailAddressForm.invalid)
        return translatable('Please enter valid email address.');
      if (!this.emailAddressListSelected.length) return translatable('Please add a recipient email address.');
    }
    // Offline, an earlier invoice can't be finished at all. A new one passes, and `submitInvoice`
    // decides whether a typed text would be lost.
    return isOnline || !this.params.isExistingInvoice ? undefined : OFFLINE;
  }

  /** Saves the description. False if the server lacks what was typed. */
  private async submitInvoice(isOnline: boolean): Promise<boolean> {
    const { invoice, params } = this;
    const { dirty, value } = this.description;
    // The comparison is needed beside the dirty flag: `forget` marks the control pristine even if
    // the save failed, and a further attempt must still see the text as unsaved.
    const isTyped = dirty || value !== (invoice.description ?? '');
    // Empty and unchanged, so there is nothing to send. A description that was emptied by hand is
    // typed, and does go to the server.
    if (!value && !isTyped) return true;
    // An unchanged text is sent too, but its failure doesn't count. Offline with 'Valves'
    // untouched, the call is skipped, `isSaved` is false, `isTyped` is false, and the result is
    // true.
    const isSaved =
      isOnline && (await this.createInvoiceService.saveDescription(params.companyID, invoice.invoiceID, value));
    // From now on the saved text is the one that later attempts compare with.
    if (isSaved) invoice.description = value;
    return isSaved || !isTyped;
  }

  private async openPayment(emailAddressListSelected: string[]): Promise<void> {
    // Nothing is emailed on this path. The addresses travel on in the parameters, as an empty list
    // if the description could not be saved. `loadLastState` is reset, so the next page isn't
    // taken for a restored one.
    this.navParamsService.navParams = { ...this.params, emailAddressListSelected, loadLastState: false };
    await this.navController.navigateForward('/invoice-payment');
  }

  private async done(emails: string[]): Promise<void> {
    if (emails.length) {
      // Stored before the attempt, so a restart in the middle of it finds the addresses again.
      // Addresses get this far only if no typed text is left unsaved, so `typedDescription` is
      // cleared; otherwise the parameters of a restored page would bring the old text back.
      await this.keep({ emailAddressListSelected: emails, typedDescription: undefined });
      await this.invoiceEmailService.send(this.invoice, emails, this.params.companyID);
    }
    if (this.params.isNavToCurrentDate) this.navParamsService.navParams['currentDate'] = formatDate();
    await this.leave();
  }

  private async leave(): Promise<void> {
    const { isExistingInvoice, loadLastState } = this.params;
    // After a restart there is no page to go back to.
    if (isExistingInvoice && !loadLastState) await this.navController.pop();
    else await this.navController.navigateRoot('/service-tabs');
  }

  /** Makes the next start return to this page, in case the app ends before this is saved or e-mailed. */
  private async keep(unfinished: Partial<InvoiceParams>): Promise<void> {
    // `unfinished` is spread last, so it wins over the parameters the page was opened with.
    // `this.params` itself isn't changed, so each call starts from the original values.
    const navParams = { ...this.params, existingInvoiceNavBackUrl: undefined, ...unfinished };
    await this.stateManagement.keep({ lastPage: '/invoice', lastAction: 'editInvoice', navParams });
  }

  /** Whether the next start would return to this page. */
  private get isKept(): boolean {
    // A restored page counts from the start, even if nothing was typed since, because the state it
    // came from is still stored.
    return this.description.dirty || !!this.params.loadLastState;
  }

  private async forget(): Promise<void> {
    if (!this.isKept) return;
    // Must come before the await, or a pending debounced write could store the text again while
    // the state is being cleared.
    this.description.markAsPristine();
    await this.stateManagement.forget();
  }

  private mayDiscard(): Promise<boolean> {
    return this.alertService.confirm(
      {
        type: 'discard',
        title: this.translate.instant('Confirm'),
        message: this.translate.instant('Going back will discard changes.'),
        proceedText: this.translate.instant('Discard'),
      },
      true,
    );
  }

  /** Asks whether to go on without saving the description. A new invoice has no other way out. */
  private mayGoOnWithoutSaving(reason: string): Promise<boolean> {
    return this.alertService.confirm({
      type: 'discard',
      title: this.translate.instant(reason),
      message: this.isEmail ? this.translate.instant('Without it, the invoice will not be emailed.') : '',
      proceedText: this.translate.instant('Continue without saving'),
    });
  }

  /** Puts the work notes of the day at the top of the texts that can be inserted into the description. */
  private async offerWorkNotes(notes: string): Promise<void> {
    const text = `${formatDate(null, 'DD/MM/YYYY')} - ${await this.userService.getUserName()} : <br> ${notes}`;
    const isPlain = (await this.configService.compareVersionTarVEX('20.2.5')) === -1;
    // `\r\n` is matched first, so a Windows line end becomes one `<br>` and not two. If the text
    // isn't plain, its line breaks are left alone.
    const script = isPlain ? text.replace(/\r\n|\r|\n/g, '<br>') : text;
    // Builds a new array and a new object, so `invoiceScripts` stays untouched and a binding to
    // `scripts` sees a changed reference.
    const inputScripts = [{ scriptName: 'Work completed notes', script }, ...this.scripts.inputScripts!];
    this.scripts = { inputScripts };
  }

  /** Tells that the invoice comes to another total than the bill showed. Empty if the totals are the same. */
  private describeChangeOfTotal(): string {
    const { jobTotal } = this.params;
    const total = this.totals.subtotal + this.totals.tax;
    // Rounded first, so that floating-point remainders of the sum don't pass for a change. With
    // 131.82 + 13.18, a billed 165 gives -20 and a billed 145.01 gives -0.01. Without a billed
    // total the invoice is compared with itself, which gives 0 and no note.
    const change = roundAmount(total - (jobTotal ?? total));
    if (!change) return '';
    // A difference of cents comes from rounding, not from a change of the job, so the text says only that.
    if (Math.abs(change) < 1) return this.translate.instant('Total has been updated due to rounding.');
    // `jobTotal` is surely set here, since a missing one gives a change of 0 and returns above.
    return this.translate.instant('The job has changed. You billed {{before}}, and this invoice comes to {{total}}.', {
      before: this.format(jobTotal!),
      total: this.format(total),
    });
  }

  private format(amount: number): string {
    return this.numbersService.formatCurrency(amount, this.money);
  }

  private getEcsTitile(): string {
    const { stcs, veecsValue } = this.totals;
    if (stcs && veecsValue) return translatable('Total after ECs');
    // Without any credits the last text is still returned, so the amounts have to be checked
    // before the title is shown.
    return stcs ? translatable('Total after STCs') : translatable('Total after VEECs');
  }
}

/** Amounts as numbers. The server writes an amount as a number or a text, and a missing one as false. */
const toNumbers = <T extends object>(amounts: T) =>
  Object.fromEntries(Object.entries(amounts).map(([name, amount]) => [name, Number(amount)])) as Record<
    keyof T,
    number
  >;
