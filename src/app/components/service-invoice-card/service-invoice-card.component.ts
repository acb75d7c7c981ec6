import { ChangeDetectionStrategy, Component, Input, OnChanges, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CreateInvoiceService } from '../../areas/billing/create-invoice.service';
import { InvoiceParams } from '../../areas/billing/invoice-info';
import { PaymentsService, appliedTo, dueOf, missingIn } from '../../areas/billing/payments.service';
import { JobInvoice, ProjectTS } from '../../areas/projects/project-ts';
import { EventService } from '../../base/basics/event.service';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { NetworkService } from '../../base/device/network.service';
import { FormatCurrencyPipe } from '../format-currency/format-currency.pipe';

/** The invoices of a job with what was paid of them. Each can be opened, to be sent or paid. */
@Component({
  selector: 'service-invoice-card',
  templateUrl: './service-invoice-card.component.html',
  styleUrl: './service-invoice-card.component.scss',
  imports: [FormatCurrencyPipe, IonItem, IonList, IonListHeader, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceInvoiceCardComponent implements OnChanges {
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly paymentsService = inject(PaymentsService);
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) jobInvoices!: JobInvoice[];
  @Input({ required: true }) projectInfo!: ProjectTS;
  /** The address of the page that shows this card, to which the page of an invoice leads back. */
  @Input({ required: true }) navBackUrl!: string;

  /** How much of each invoice was paid, and how much of that still waits to be sent. By the number of the invoice. */
  protected payments = new Map<number | string, { paid: number; waiting: number }>();
  private isOpening = false;

  constructor() {
    const { INVOICE_PAYMENT_RECORDED, INVOICE_PAYMENT_SENT } = inject(EventService).events;
    INVOICE_PAYMENT_RECORDED.pipe(takeUntilDestroyed()).subscribe(() => void this.readPayments());
    INVOICE_PAYMENT_SENT.pipe(takeUntilDestroyed()).subscribe(payment => void this.readPayments(payment));
  }

  ngOnChanges(): void {
    void this.readPayments();
  }

  protected async openInvoice({ invoiceID }: JobInvoice): Promise<void> {
    if (this.isOpening || !(await this.networkService.ensureOnline())) return;
    this.isOpening = true;
    await this.loadingService.present({ content: this.translate.instant('Loading...') });
    const invoiceInfo = await this.createInvoiceService.getInvoiceInfo(this.projectInfo, invoiceID);
    if (invoiceInfo) {
      const params: InvoiceParams = {
        invoiceInfo,
        companyID: this.projectInfo.companyId,
        isExistingInvoice: true,
        existingInvoiceNavBackUrl: this.navBackUrl,
      };
      this.navParamsService.navParams = { ...params };
      await this.navController.navigateForward('/invoice');
    }
    await this.loadingService.dismiss();
    this.isOpening = false;
  }

  private async readPayments(sent?: Parameters<PaymentsService['count']>[1]): Promise<void> {
    try {
      if (sent) await this.paymentsService.count(this.jobInvoices, sent);
      const read = async (invoice: JobInvoice) => {
        const waiting = missingIn(dueOf(invoice), await this.paymentsService.getWaiting(invoice.invoiceID));
        return [invoice.invoiceID, { paid: appliedTo(invoice) + waiting, waiting }] as const;
      };
      this.payments = new Map(await Promise.all(this.jobInvoices.map(read)));
    } catch (error) {
      this.logService.err('The payments that wait to be sent can’t be read', error);
    }
  }
}
