import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { QuoteAcceptanceService } from '../../../areas/billing/quote-acceptance.service';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { CostCenter } from '../../../areas/sales/cost-center';
import { ProjectsService } from '../../../areas/sales/project.service';
import { isAccepted, signatureOf, signedSaleOf } from '../../../areas/sales/signed-sale';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { AlertService } from '../../../base/basics/alert.service';
import { DATE_TIME, formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { CostCentrePresentationComponent } from '../../../components/cost-centre-presentation/cost-centre-presentation.component';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SignatureService } from '../../../components/signature/signature.service';
import { QuoteSubmissionService } from './quote-submission.service';
import { SaleSendingService } from './sale-sending.service';

/** What the customer has chosen, with its sum, to be signed and sent. A quote in Service goes on to its review instead. */
@Component({
  selector: 'page-billing',
  templateUrl: './billing.page.html',
  styleUrl: './billing.page.scss',
  imports: [
    CostCentrePresentationComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonInput,
    IonToggle,
    PageHeaderComponent,
    TranslatePipe,
  ],
  providers: [QuoteSubmissionService, SaleSendingService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BillingPage implements ViewWillEnter, ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly numbersService = inject(NumbersService);
  private readonly openCards = inject(OpenCardsService);
  private readonly projectsService = inject(ProjectsService);
  private readonly quoteAcceptance = inject(QuoteAcceptanceService);
  private readonly sale = inject(SaleSendingService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly signatureService = inject(SignatureService);
  private readonly submission = inject(QuoteSubmissionService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** The parameters of this page. They are read now, because the next page replaces them. */
  private readonly params = this.projectsService.navParams;
  protected readonly project = this.projectsService.project!;
  protected readonly isQuotesInService = !!this.params.isQuotesInService;
  protected readonly isQuote = !!this.project.isQuote;
  protected estimates: CostCenter[] = [];
  /** The customer's signature on what is shown. Empty if he has signed something else. */
  protected signature = '';

  protected readonly pageTitle = this.isQuotesInService
    ? `${this.translate.instant('Quote')} #${this.project.tarVEXId}`
    : translatable('Billing');
  protected readonly jobName = this.isQuotesInService ? this.project.requestNo || this.project.getCustomerName() : '';
  protected logo = '';
  protected companyName = '';

  protected subTotal = '';
  protected totalSavings = '';
  protected totalTax = '';
  protected totalCost = '';

  protected readonly acceptance = (this.project.acceptance ??= {});
  /** Whether the customer accepts the quote as it is shown. */
  protected isAccepted = false;

  protected viewPricing = 1;
  protected isAllowTaxEdit = 1;
  protected isAllowEmailQuote = 1;
  /** True while something is being sent to the server, so that nothing else is sent. */
  protected clickDisabled = false;

  constructor() {
    this.project.moduleName = this.isQuotesInService ? 'QS' : 'SA';
    const { events } = inject(EventService);
    // While the project is being sent, it takes over the server's copy, so the totals may change.
    events.EVENT_PROJECT_MODIFIED.pipe(takeUntilDestroyed()).subscribe(() => this.readTotals());
    // The e-mail page opens above this one. Its button for converting the quote sends this event, and the conversion
    // happens here.
    if (!this.isQuotesInService)
      events.CONVERT_TO_JOB.pipe(takeUntilDestroyed()).subscribe(() =>
        this.whileDisabled(() => this.sale.convertQuoteToJob(this.project)),
      );
    this.loadCompanyInfo().catch(error => this.logService.err('The company of a sale is not known.', error));
    this.loadSecurityGroupInfo().catch(error => this.logService.err('The rights to a sale are not known.', error));
  }

  ionViewWillEnter(): void {
    this.readTotals();
    // The review page hands over the customer's order number if it has asked for one.
    const orderNo = this.navParamsService.navParams['updatedCustomerOrderNo'];
    if (orderNo) this.project.orderNo = orderNo as string;
    this.navParamsService.reset('updatedCustomerOrderNo');
  }

  ionViewWillLeave(): void {
    void this.alertService.dismiss();
  }

  protected async goBack(): Promise<void> {
    if (this.isQuotesInService && !this.params.isNavFromPresentation) {
      await this.apiMessageDbService.clearQuotesInServiceMessages(this.project);
      await this.quoteAcceptance.forget(this.project);
    }
    if (!(await this.navController.pop())) await this.nextSteps.openSchedule();
  }

  protected async openTaxEdit(): Promise<void> {
    this.handOver();
    await this.navController.navigateForward('/tax-edit');
  }

  protected async presentSignaturePopover(): Promise<void> {
    const { project } = this;
    const signature = (await this.signatureService.sign(this.signature)) ?? '';
    if (signature === this.signature) return;
    Object.assign(project, { signature, signed: { ...signedSaleOf(project), signedAt: formatDate(null, DATE_TIME) } });
    await this.projectsService.saveProject(project);
    this.signature = signature;
    this.accept(this.isAccepted);
  }

  protected accept(isAccepted: boolean): void {
    this.isAccepted = isAccepted;
    this.acceptance.sale = isAccepted ? signedSaleOf(this.project) : undefined;
    this.keepAcceptance();
  }

  protected takeOrderNo(orderNo: string): void {
    this.acceptance.orderNo = orderNo;
    this.keepAcceptance();
  }

  protected sendToTarVEX(navigateToEmailPage = false): Promise<void> {
    return this.whileDisabled(async () => {
      this.handOver();
      await this.sale.sendToTarVEX(this.project, !!this.isAllowEmailQuote, navigateToEmailPage);
    });
  }

  protected openEmail(): Promise<void> {
    return this.isQuotesInService ? this.continue(true) : this.sendToTarVEX(true);
  }

  /** Goes on to the review or to the e-mail, once the server has all that the customer has accepted. */
  protected continue(navigateToEmailPage = false): Promise<void> {
    return this.whileDisabled(async () => {
      if (!(await this.networkService.ensureOnline())) return;
      const { acceptance, isAccepted, project } = this;
      const { orderNo } = acceptance;
      const { signature } = project;
      if (!(await this.submission.submitQuote(project, { isAccepted, orderNo }))) return;
      project.orderNo = orderNo ?? project.orderNo;
      delete acceptance.orderNo;
      // A customer who won't sign a changed amount hasn't accepted it either.
      this.accept(isAccepted && project.signature === signature);
      this.handOver();
      if (navigateToEmailPage) {
        await this.navController.navigateForward('/email');
        return;
      }
      const projectInfo = await this.submission.downloadQuote(project);
      const review = this.serviceCards.toReview({
        servicejobCard: this.openCards.topmost!,
        projectInfo,
        isCustomerAccepted: this.isAccepted,
        sale: project,
        isOrderNoRequired: !!project.customerDetails?.isPONumberRequired,
        customerOrderNo: project.orderNo,
      });
      await this.navController.navigateForward(review);
    });
  }

  private keepAcceptance(): void {
    if (this.isQuotesInService) void this.quoteAcceptance.keep(this.project);
  }

  private readTotals(): void {
    const { project } = this;
    project.updateCostCentersTotals(null, this.isQuotesInService);
    this.estimates = project.getProjectCostCenters(true);
    this.updateTotals();
    this.signature = signatureOf(project);
    this.isAccepted = isAccepted(project);
  }

  /** Hands the project over to the next page. */
  private handOver(): void {
    const { isQuotesInService } = this;
    this.projectsService.project = this.project;
    this.projectsService.navParams = { ...this.projectsService.navParams, isQuotesInService };
    this.navParamsService.navParams['isQuotesInService'] = isQuotesInService;
  }

  private async whileDisabled(work: () => Promise<void>): Promise<void> {
    if (this.clickDisabled) return;
    this.clickDisabled = true;
    try {
      await work();
    } finally {
      this.clickDisabled = false;
    }
  }

  private updateTotals(): void {
    const { total, totalInc, totalSavings, totalSavingsInc } = this.project.getProjectTotals(
      true,
      this.isQuotesInService,
    );
    const { companyId } = this.project;
    const format = (amount: Parameters<NumbersService['formatCurrency']>[0]) =>
      this.numbersService.formatCurrency(amount, { companyId });
    this.subTotal = format(total);
    this.totalSavings = format({ taxExc: totalSavings, taxInc: totalSavingsInc });
    this.totalTax = format(totalInc - total);
    this.totalCost = format(totalInc);
  }

  private async loadCompanyInfo(): Promise<void> {
    const { companyId } = this.project;
    this.logo = (await this.userService.getCompanyLogo(companyId)) ?? '';
    if (!this.logo) this.companyName = (await this.userService.getCompanyNameById(companyId)) ?? '';
  }

  private async loadSecurityGroupInfo(): Promise<void> {
    const { general, serviceQuotes, quoteAndSales } = await this.securityGroupService.getUserSecurityGroup();
    this.viewPricing = general.viewPricing;
    this.isAllowTaxEdit = general.updateTax;
    this.isAllowEmailQuote = this.isQuotesInService ? serviceQuotes.allowEmailQuote : quoteAndSales.emailQuote;
  }
}
