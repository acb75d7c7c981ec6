import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import type { ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CostCenterLabourAPIService } from '../../../areas/billing/cost-center-labour-api.service';
import { CreateInvoiceService } from '../../../areas/billing/create-invoice.service';
import { CostCenter } from '../../../areas/sales/cost-center';
import { CostCenterLabourItem } from '../../../areas/sales/cost-center-labour-item';
import { CostCenterOneOffItem } from '../../../areas/sales/cost-center-one-off-item';
import { PriceBookLine } from '../../../areas/sales/price-book-lines';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { CostCentreSelectionService } from '../../../components/cost-centre-selection/cost-centre-selection.service';
import { CostCentreFormComponent } from '../../../components/cost-centre/cost-centre-form.component';
import { CostCentreLinesComponent } from '../../../components/cost-centre/cost-centre-lines.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { OpenOption, OptionLine } from './open-option.service';

/** Puts an option of a quote or job together. In Service it changes a cost centre of a job before it is billed. */
@Component({
  selector: 'page-new-estimate',
  templateUrl: './estimate.page.html',
  styleUrl: './estimate.page.scss',
  imports: [
    AsyncPipe,
    CostCentreFormComponent,
    CostCentreLinesComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonItem,
    IonLabel,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
  ],
  providers: [OpenOption],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class EstimatePage implements OnInit, ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly costCentreSelection = inject(CostCentreSelectionService);
  private readonly costCenterLabourAPIService = inject(CostCenterLabourAPIService);
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly eventService = inject(EventService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  protected readonly option = inject(OpenOption);
  private readonly projectsService = inject(ProjectsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  protected readonly viewPricing = inject(MobileSecurityGroupService).canViewPricing();

  /** The parameters of this page, kept here because the next page replaces them. */
  private readonly params = this.projectsService.navParams;
  protected readonly isService = !!this.params.isService;
  protected readonly title = this.getTitle();

  private leavingPage = false;

  ngOnInit(): void {
    const { estimate, project = this.projectsService.project! } = this.params;
    this.projectsService.setInitialData(project);
    void this.open(project, estimate);
  }

  /** Tells the price book, which may open next, what the option has now. */
  ionViewWillLeave(): void {
    this.option.loadItems();
  }

  protected async presentPopover(event: Event): Promise<void> {
    const { estimate, selectedSetupCostCenters } = this.option;
    const selected = estimate.setupCostCenterTarVEXId;
    await this.costCentreSelection.selectSetupCostCentre(selectedSetupCostCenters, selected, { event });
  }

  /** Saves the option and leaves the page. A new option without any changes is only saved by "Done". */
  protected async goBack(isDone = false): Promise<void> {
    if (this.leavingPage) return;
    const { option } = this;
    const { formHasChanges, isNewEstimate } = option;
    const isKept = !isNewEstimate || formHasChanges || isDone;
    if (isKept && !option.isValidForm() && option.selectedSetupCostCenters.length)
      return this.eventService.publish('EVENT_ESTIMATE_INVALID_DATA_MESSAGE');
    this.leavingPage = true;
    const isUnsaved = formHasChanges || (isNewEstimate && isDone);
    if (!isUnsaved || (await option.save())) await this.popPage();
    this.leavingPage = false;
  }

  protected async openListItem({ item }: OptionLine): Promise<void> {
    const { estimate, project } = this.option;
    const discount = project.getFullDiscount();
    const isLabour = item instanceof CostCenterLabourItem;
    if (item instanceof CostCenterOneOffItem) {
      const { itemTaxCodeTarVEXId: itemTaxCodeId, labourTaxCodeTarVEXId: labourTaxCodeId } = estimate;
      this.projectsService.navParams = { project, item, discount, itemTaxCodeId, labourTaxCodeId };
    } else {
      const page = '/estimates-pricebook-tabs';
      this.projectsService.navParams = { page, itemAdded: item as PriceBookLine, discount, project, estimate };
    }
    const address = item instanceof CostCenterOneOffItem ? '/one-off-item' : '/item-details';
    await this.navController.navigateForward(isLabour ? '/labour-details' : address);
  }

  protected async confirmDeleteItem({ item, name }: OptionLine): Promise<void> {
    await this.alertService.present({
      type: 'discard',
      title: `${this.translate.instant('Delete')} ${name}?`,
      proceedText: this.translate.instant('Yes'),
      proceedHandler: () => void this.option.deleteItem(item),
    });
  }

  protected async billHoursWorked(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.loadingService.present({ content: this.translate.instant('Resolving time') });
    const failure = await this.resolveTime().finally(() => this.loadingService.dismiss());
    if (failure) await this.toastService.presentToast(this.translate.instant(failure), ToastOptions.untilClosed());
  }

  /** Has the server set the labour to the hours worked. Returns the reason if that fails. */
  private async resolveTime(): Promise<string | undefined> {
    const { costCenterLabourAPIService: labourAPI, params } = this;
    const { estimate, formHasChanges, project } = this.option;
    const isSaved = !formHasChanges || (await this.option.save());
    if (!isSaved || !(await this.createInvoiceService.sendProjectMessages(project)).success)
      return translatable('Project update failed please retry. ');
    labourAPI.project = project;
    const isResolved = await labourAPI.resolveTime(project, params.sectionID ?? estimate.sectionID ?? 0, estimate);
    // If the changed job could not be read, `labourAPI` still has the job from before.
    const { project: resolved } = labourAPI;
    const billed = resolved.getProjectCostCenters().find(({ tarVEXId }) => tarVEXId === estimate.tarVEXId);
    if (!isResolved || resolved === project || !billed) return translatable('Resolving time failed try again.');
    billed.resolvedLabour = billed.labors.map(line => new CostCenterLabourItem(line));
    this.projectsService.setInitialData(resolved);
    // This also publishes an event, on which the bill forgets the job that it kept for a restart: the server has
    // everything now.
    await this.projectsService.updateProject(resolved, true);
    await this.open(resolved, billed);
    this.option.autoCalcLabor = false;
    this.option.loadItems();
    return undefined;
  }

  private async open(project: SalesProject, estimate?: CostCenter | null): Promise<void> {
    const opening = this.option.open(project, estimate, this.isService);
    // The price book works on this option, too.
    this.params.estimate = this.option.estimate;
    await opening.catch(error => this.logService.err('An option could not be read as a whole', error));
  }

  private getTitle(): string {
    const { estimate } = this.params;
    if (!estimate) return translatable('New option');
    return this.isService ? this.translate.instant('Cost centre #') + estimate.tarVEXId : translatable('Option');
  }

  private async popPage(): Promise<void> {
    const { project } = this.option;
    if (this.params.page !== '/job-quote') return void (await this.navController.pop());
    this.projectsService.navParams = { projectInfo: { project } };
    await this.navController.navigateBack('/job-quote');
  }
}
