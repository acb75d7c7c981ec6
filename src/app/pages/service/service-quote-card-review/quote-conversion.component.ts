import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { Job } from '../../../areas/projects/job';
import { JobsService } from '../../../areas/projects/jobs.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { QuotesService } from '../../../areas/projects/quotes.service';
import { ConversionResult, QuoteService } from '../../../areas/sales/quote.service';
import { ReviewParams } from '../../../areas/service/open-card';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { SchedulesService } from '../../../areas/time/schedules.service';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { copyOf } from '../../../base/store/copy-of';
import { fromServer } from '../../../base/store/from-server';
import { ChangedAmountService } from '../../../components/changed-amount/changed-amount.service';

/** Lets the technician convert a quote to a job when he finishes its card. */
@Component({
  selector: 'quote-conversion',
  templateUrl: './quote-conversion.component.html',
  imports: [IonIcon, IonItem, IonLabel, IonToggle, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuoteConversionComponent implements OnInit {
  private readonly alertService = inject(AlertService);
  private readonly changedAmount = inject(ChangedAmountService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly eventService = inject(EventService);
  private readonly jobsService = inject(JobsService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly quoteService = inject(QuoteService);
  private readonly quotesService = inject(QuotesService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) quote!: ProjectTS;
  /** Whether the customer has accepted the quote, and his order number. */
  @Input({ required: true }) params!: ReviewParams;

  isOn = false;
  protected navigateToJob = false;
  protected isAllowed = false;

  protected get convertQuoteWarningText(): string {
    const { isCustomerAccepted, isOrderNoRequired, customerOrderNo } = this.params;
    const needsOrderNo = isOrderNoRequired && !customerOrderNo;
    if (isCustomerAccepted) return needsOrderNo ? translatable('Requires order number') : '';
    return needsOrderNo
      ? translatable('Requires customer acceptance and order number')
      : translatable('Requires customer acceptance');
  }

  async ngOnInit(): Promise<void> {
    const isAllowedInCompany = await this.timesheetConfigService.getIsAllowQuoteToJobConversion(this.quote.companyId);
    const { serviceQuotes } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowed = !!isAllowedInCompany && !!serviceQuotes.allowQuoteToJobConversion;
  }

  protected async toggle(isOn: boolean): Promise<void> {
    this.isOn = isOn;
    if (isOn && this.convertQuoteWarningText) this.isOn = await this.askOrderNo();
  }

  /** Sends an order number that was typed for a conversion, if the quote isn't converted after all. */
  sendOrderNo(): void {
    const { quote, params } = this;
    const { customerOrderNo: orderNo } = params;
    if (this.isOn || !orderNo || orderNo === quote.orderNo) return;
    quote.orderNo = orderNo;
    const entityObj = Object.assign(copyOf(quote), { hasOrderNoChanged: true });
    this.eventService.publish('EVENT_API_CREATE_MESSAGE', { entityObj });
  }

  async convert(currentDate: string): Promise<void> {
    try {
      const body = { PONumber: this.params.customerOrderNo ?? '', IsServiceModule: true } as const;
      const result = await this.changedAmount.convert(this.params.sale!, body);
      if (!result) return;
      if (result.success) await this.continue(result, body, currentDate);
      else if (!this.errors.isExpiredSession(result.message))
        void this.toastService.presentToast(result.message, ToastOptions.untilClosed('bottom'));
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private askOrderNo(): Promise<boolean> {
    return this.alertService.confirm(
      {
        title: this.translate.instant('Order number required'),
        message: this.translate.instant("Enter your customer's order number."),
        requiresInput: true,
        inputName: 'CustomerOrderNumber',
        inputPlaceHolder: this.translate.instant('Customer order number'),
        proceedText: this.translate.instant('Continue'),
        proceedHandler: ({ CustomerOrderNumber }) => {
          const orderNo = CustomerOrderNumber.trim();
          if (!orderNo) return false;
          this.params.customerOrderNo = orderNo;
          // The billing page beneath shows the order number, too, and can change it.
          this.navParamsService.navParams['updatedCustomerOrderNo'] = orderNo;
          return true;
        },
      },
      true,
    );
  }

  private async continue(
    { job: record, Schedule }: ConversionResult,
    body: { PONumber: string },
    currentDate: string,
  ): Promise<void> {
    const job = fromServer(Job, record!);
    try {
      await this.jobsService.updateOrInsertBulkWithTarvexId([job]);
      if (Schedule) await this.schedulesService.mapAndupdateOrInsertSchedulesFromApi(Schedule);
      await this.scheduleBlockTSService.moveToJob(this.quote, job);
      const { tarVEXId } = this.quote;
      await this.quotesService.changeStored({ filters: { tarVEXId } }, quote => Object.assign(quote, { closed: true }));
    } catch (error) {
      // The next refresh brings the new job.
      this.logService.err(`The new job ${job.tarVEXId} was not stored`, error);
    }
    this.quoteService.endConversion(this.quote, record!, body);
    await this.navController.navigateRoot('/service-tabs');
    if (!this.navigateToJob) return;
    const [costCenter, ...others] = job.getCostCenters();
    const returnPage = '/service-tabs';
    await this.navController.navigateForward(
      others.length
        ? this.serviceCards.toOverview({ project: job, currentDate, returnPage })
        : this.serviceCards.toCard({ projectInfo: job, costCenter, currentDate, returnPage }),
    );
  }
}
