import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { AccountingCategory, BillingRow, BillingSection, getInvoiceTotals } from '../../../areas/billing/job-billing';
import { Job } from '../../../areas/projects/job';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { formatDate } from '../../../base/basics/dates';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { JobBillingComponent } from '../job-billing/job-billing.component';
import { NewInvoiceService } from '../job-billing/new-invoice.service';

type Row = BillingRow<ProjectCostCenter>;

/**
 * What a finished job comes to, before it is invoiced. Its cost centres are changed on the server at once. Before
 * mobile API 12.0, `ServiceBillingOverviewPage` takes its place.
 */
@Component({
  selector: 'app-billing-for-invoicing',
  templateUrl: './billing-for-invoicing.page.html',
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
export class BillingForInvoicingPage implements ViewWillEnter {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly newInvoiceService = inject(NewInvoiceService);

  protected projectInfo: ProjectTS = fromServer(Job, this.navParamsService.get<ServerRecord>('job'));
  protected readonly accountingCategories = this.navParamsService.get<AccountingCategory[]>('accountingCategories', []);
  protected selectedCategory?: number;
  protected sections: BillingSection<Row>[] = [];
  protected totals = getInvoiceTotals([]);

  private readonly workOrderNotes = this.navParamsService.get<string>('workOrderNotes', '');
  private readonly isNavToCurrentDate = this.navParamsService.get<boolean>('isNavToCurrentDate', false);
  private readonly membership = this.projectInfo.projectMembership;

  ionViewWillEnter(): void {
    // The pages of a cost centre hand over the job with their changes.
    const changed = this.navParamsService.get<ProjectTS | null>('projectInfo', null);
    if (changed?.tarVEXId === this.projectInfo.tarVEXId) this.projectInfo = changed;
    this.listSections();
  }

  protected async done(): Promise<void> {
    if (this.isNavToCurrentDate) this.navParamsService.navParams['currentDate'] = formatDate();
    await this.openAgenda();
  }

  protected async openCostCentre({ row, section }: { row: Row; section: BillingSection<Row> }): Promise<void> {
    Object.assign(this.navParamsService.navParams, {
      selectedSection: this.projectInfo.getSectionData(section.tarVEXId),
      projectInfo: this.projectInfo,
      selectedCostCentre: row.costCenter,
      isInvoicing: true,
    });
    await this.navController.navigateForward('/cost-centre-tabs');
  }

  protected async createInvoice(): Promise<void> {
    const { isNavToCurrentDate, projectInfo, selectedCategory, totals, workOrderNotes } = this;
    const params = { workOrderNotes, isNavToCurrentDate };
    if (await this.newInvoiceService.create(projectInfo, selectedCategory, totals, params)) await this.openAgenda();
  }

  protected async openAgenda(): Promise<void> {
    await this.navController.navigateRoot('/service-tabs');
  }

  private listSections(): void {
    const { membership, projectInfo } = this;
    const membershipRow: Row[] = membership
      ? [
          {
            name: membership.name,
            taxExc: Number(membership.total ?? 0),
            taxInc: Number(membership.totalInc ?? 0),
            alreadyInvoiced: membership.invoiced,
            isLocked: false,
            isTimeDifferent: false,
          },
        ]
      : [];
    const sections = projectInfo.sections.map(({ tarVEXId, name, isVariation, costCenters }) => ({
      tarVEXId,
      name,
      isVariation,
      rows: costCenters.map(rowOf),
    }));
    // Each section shows the membership, but it is billed only once.
    this.totals = getInvoiceTotals([...sections.flatMap(({ rows }) => rows), ...membershipRow]);
    this.sections = sections.map(section =>
      section.isVariation ? section : { ...section, rows: [...section.rows, ...membershipRow] },
    );
  }
}

const rowOf = (costCenter: ProjectCostCenter): Row => ({
  costCenter,
  name: costCenter.name,
  taxExc: Number(costCenter.totals?.['totals'] ?? 0),
  taxInc: Number(costCenter.totals?.['totalInc'] ?? 0),
  alreadyInvoiced: costCenter.alreadyInvoiced ?? 0,
  isLocked: costCenter.isLocked,
  isTimeDifferent: !costCenter.isLabourTimeMatched,
});
