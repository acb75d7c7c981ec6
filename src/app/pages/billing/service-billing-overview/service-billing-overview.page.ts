import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { CostCenterLabourAPIService } from '../../../areas/billing/cost-center-labour-api.service';
import { CreateInvoiceService } from '../../../areas/billing/create-invoice.service';
import { AccountingCategory, BillingRow, BillingSection, getInvoiceTotals } from '../../../areas/billing/job-billing';
import { CostCenter } from '../../../areas/sales/cost-center';
import { CostCenterLabourItem } from '../../../areas/sales/cost-center-labour-item';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ApiMessageService } from '../../../base/queue/api-message.service';
import { ServerRecord } from '../../../base/store/server-record';
import { StateManagementService } from '../../../base/store/state-management.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { JobBillingComponent } from '../job-billing/job-billing.component';
import { NewInvoiceService } from '../job-billing/new-invoice.service';

const REVIEW = '/service-job-cards-review';
const AGENDA = '/service-tabs';

/**
 * What a finished job comes to, before it is invoiced. Its cost centres are changed like the options of a sale. From
 * mobile API 12.0 on, `BillingForInvoicingPage` takes its place.
 */
@Component({
  selector: 'app-service-billing-overview',
  templateUrl: './service-billing-overview.page.html',
  imports: [
    IonButton,
    IonContent,
    JobBillingComponent,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  providers: [NewInvoiceService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceBillingOverviewPage implements ViewWillEnter {
  private readonly alertService = inject(AlertService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly costCenterLabourAPIService = inject(CostCenterLabourAPIService);
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly newInvoiceService = inject(NewInvoiceService);
  private readonly projectsService = inject(ProjectsService);
  private readonly stateManagement = inject(StateManagementService);

  private readonly isRestored = this.navParamsService.get('loadLastState', false);
  /**
   * Whether the next start returns to this page. If not, it may return to a payment, which `forget` must leave alone.
   */
  private isKept = this.isRestored;
  protected project = new SalesProject(this.navParamsService.get<ServerRecord>(this.isRestored ? 'project' : 'job'));
  protected readonly accountingCategories = this.navParamsService.get<AccountingCategory[]>('accountingCategories', []);
  protected selectedCategory?: number;
  protected sections: BillingSection<BillingRow<CostCenter>>[] = [];
  protected totals = getInvoiceTotals([]);
  protected costCenterLocked = false;
  protected siteInfo = '';

  private readonly workOrderNotes = this.navParamsService.get<string>('workOrderNotes', '');

  constructor() {
    inject(EventService)
      .events.EVENT_PROJECT_MODIFIED.pipe(takeUntilDestroyed())
      .subscribe(() => void this.keep());
  }

  ionViewWillEnter(): void {
    const { costCenterLabourAPIService: labourAPI } = this;
    if (labourAPI.isProjectUpdated && labourAPI.project?.tarVEXId === this.project.tarVEXId)
      this.project = labourAPI.project;
    labourAPI.isProjectUpdated = false;
    this.projectsService.setInitialData(this.project);
    this.listSections();
  }

  protected async goBack(): Promise<void> {
    if (this.project.draft && !(await this.confirmDiscarding())) return;
    await (this.isRestored ? this.navController.navigateRoot(AGENDA) : this.navController.navigateBack(REVIEW));
  }

  protected async openCostCentre({ row, section }: { row: BillingRow<CostCenter>; section: BillingSection }) {
    this.projectsService.navParams = {
      page: '/service-billing-overview',
      project: this.project,
      estimate: row.costCenter,
      isService: true,
      sectionID: section.tarVEXId,
    };
    await this.navController.navigateForward('/estimates-pricebook-tabs');
  }

  protected openTaxes(): Promise<boolean> {
    return this.navController.navigateForward('/tax-edit');
  }

  protected async createInvoice(): Promise<void> {
    const { project, selectedCategory, totals, workOrderNotes } = this;
    const send = async () => {
      const result = await this.createInvoiceService.sendProjectMessages(project);
      await this.keep();
      return result;
    };
    const isLeaving = await this.newInvoiceService.create(project, selectedCategory, totals, { workOrderNotes }, send);
    if (isLeaving && (!project.draft || (await this.confirmDiscarding())))
      await this.navController.navigateRoot(AGENDA);
  }

  /** Deletes the job's queued changes, if the technician agrees. False if he doesn't. */
  private async confirmDiscarding(): Promise<boolean> {
    const hasAgreed = await this.alertService.confirmDiscard();
    if (!hasAgreed) return false;
    await this.apiMessageService.deleteProjectMessages(this.project);
    await this.forget();
    return true;
  }

  /** Keeps the changed job for the next start. It is stored nowhere else, and its queued changes are sent with it. */
  private async keep(): Promise<void> {
    const { accountingCategories, workOrderNotes } = this;
    const { project } = this.projectsService;
    if (project?.tarVEXId !== this.project.tarVEXId || project.isQuote) return;
    if (!project.draft) return this.forget();
    this.isKept = true;
    const navParams = { project, accountingCategories, workOrderNotes };
    await this.stateManagement.keep({ lastPage: '/service-billing-overview', lastAction: 'billJob', navParams });
  }

  private async forget(): Promise<void> {
    if (!this.isKept) return;
    this.isKept = false;
    await this.stateManagement.forget();
  }

  private listSections(): void {
    const { project } = this;
    const { siteDetails: site } = project;
    project.moduleName = 'SE';
    const costCenters = project.sections.flatMap(section => section.costCenters);
    for (const costCenter of costCenters) {
      costCenter.moduleName = 'SE';
      // Remembers the hours that match those worked, to tell later whether they still do.
      if (costCenter.isLabourTimeMatched)
        costCenter.resolvedLabour = costCenter.labors.map(line => new CostCenterLabourItem(line));
    }
    this.costCenterLocked ||= costCenters.some(({ isLocked }) => isLocked);
    this.totals = getInvoiceTotals(costCenters.map(rowOf));
    this.sections = project.sections.map(({ tarVEXId, name, isVariation, costCenters: own }) => ({
      tarVEXId,
      name,
      isVariation,
      rows: own.filter(({ isMembership }) => !isVariation || !isMembership).map(rowOf),
    }));
    const { address, city, state, postalCode } = site?.addressDetails ?? {};
    this.siteInfo = address ? `${address}, ${city} ${state} ${postalCode}` : (site?.name ?? '');
  }
}

const rowOf = (costCenter: CostCenter): BillingRow<CostCenter> => ({
  costCenter: costCenter.isMembership ? undefined : costCenter,
  name: costCenter.name,
  taxExc: costCenter.totals.taxExc,
  taxInc: costCenter.totals.taxInc,
  alreadyInvoiced: costCenter.alreadyInvoiced,
  isLocked: costCenter.isLocked,
  isTimeDifferent: !costCenter.isMembership && !costCenter.isLabourTimeMatched,
});
