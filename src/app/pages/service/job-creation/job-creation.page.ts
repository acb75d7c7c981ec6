import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CostCenter } from '../../../areas/sales/cost-center';
import { ProjectsService } from '../../../areas/sales/project.service';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { AlertService } from '../../../base/basics/alert.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { formatDate } from '../../../base/basics/dates';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { WindowService } from '../../../base/basics/window.service';
import { ApiMessageService } from '../../../base/queue/api-message.service';
import { Company } from '../../../base/server/user';
import { UnsavedInputService } from '../../../base/store/unsaved-input.service';
import { CustomerAndSiteComponent } from '../../../components/customer-and-site/customer-and-site.component';
import {
  DateChange,
  DatepickerButtonComponent,
} from '../../../components/datepicker-button/datepicker-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { AddCostcenterComponent } from './add-costcenter.component';
import { NewJobSender } from './new-job-sender.service';
import { NewJob, NewJobInput } from './new-job.service';

interface Choice {
  tarVEXId: number | null;
  name: string;
}

const TEXTS = translatable({
  job: {
    title: 'New Job',
    name: 'Job name',
    enterName: 'Enter job name',
    costCentres: 'In this job',
    discard: 'New job will be discarded',
  },
  quote: {
    title: 'New Quote',
    name: 'Quote name',
    enterName: 'Enter quote name',
    costCentres: 'In this quote',
    discard: 'New quote will be discarded',
  },
});

const CHOICES = translatable({
  salesPerson: { label: 'Sales person', heading: 'Choose a Sales Person' },
  assignTech: { label: 'Assigned Technician', heading: 'Choose a Technician' },
  serviceFee: { label: 'Service Fee', heading: 'Choose a Service Fee' },
});
const CONTROLS = Object.keys(CHOICES) as (keyof typeof CHOICES)[];

/** Creates a job or quote on the server while the technician waits, and then opens it. */
@Component({
  selector: 'app-job-creation',
  templateUrl: './job-creation.page.html',
  styleUrl: './job-creation.page.scss',
  imports: [
    CustomerAndSiteComponent,
    DatePipe,
    DatepickerButtonComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    IonSelect,
    IonSelectOption,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    ReactiveFormsModule,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  providers: [NewJob],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class JobCreationPage implements OnInit, ViewWillEnter {
  private readonly alertService = inject(AlertService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly dateTimeService = inject(DateTimeService);
  protected readonly job = inject(NewJob);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly newJobSender = inject(NewJobSender);
  private readonly projectsService = inject(ProjectsService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsavedInput = inject(UnsavedInputService);
  private readonly windowService = inject(WindowService);
  private readonly workNotesService = inject(WorkNotesService);

  protected readonly opener = { source: '/job-creation', moduleName: 'SE' } as const;
  private readonly isQuote = !!this.navParamsService.navParams['isQuote'];
  protected readonly texts = TEXTS[this.isQuote ? 'quote' : 'job'];
  private readonly unsavedId = this.isQuote ? 'new-quote' : 'new-job';
  protected isReady = false;
  protected isCreating = false;
  /** Whether a required field is empty. The page marks such fields. */
  protected formFailed = false;
  protected companies: Company[] = [];
  protected choices: { control: string; label: string; heading: string; options: Choice[] }[] = [];

  /** Whether the technician has entered anything. Going back then asks whether to discard it. */
  private hasEdits = false;
  /** Whether the customer was read from the server. His sites are then searched for there, too. */
  protected newAPI = false;

  async ngOnInit(): Promise<void> {
    // What was chosen for another job doesn't count here.
    this.projectsService.navParams = {};
    await this.job.start(this.isQuote);
    this.companies = this.job.multiCompany?.assignedCompanies.filter(({ id }) => id > 0) ?? [];
    const kept = await this.unsavedInput.find<NewJobInput>(this.unsavedId);
    if (kept) {
      this.hasEdits = true;
      await this.job.restore(kept);
      if (this.job.site) this.showForm();
    }
    this.isReady = true;
  }

  async ionViewWillEnter(): Promise<void> {
    const { action, customer, site, newAPI } = this.projectsService.navParams;
    // Each choice is taken once. Otherwise it would be repeated when the page shows again.
    this.projectsService.navParams = {};
    if (action === 'addCustomer') {
      this.job.customer = customer;
      this.newAPI = !!newAPI;
      this.hasEdits = true;
    }
    if (action === 'removeCustomer') this.job.removeCustomer();
    if (action === 'removeSite') this.job.removeSite();
    if (action === 'addSite') {
      await this.job.setSite(site!);
      this.showForm();
    }
    if (action) this.keep();
  }

  /**
   * Keeps what was entered for a restart. That includes a new customer or site, which the server only gets with the
   * job.
   */
  private keep(): void {
    void this.unsavedInput.keep(this.unsavedId, this.job.getInput());
  }

  protected async goBack(): Promise<void> {
    const { project } = this.job;
    const isUnsent = (this.hasEdits || project) && !project?.tarVEXId;
    if (!isUnsent) return this.close();
    const discard = {
      type: 'discard',
      title: this.translate.instant(this.texts.discard),
      proceedText: this.translate.instant('Discard'),
      proceedHandler: () => void this.discard(),
    } as const;
    await this.alertService.present(discard, true);
  }

  protected async changeCompany(companyId: number): Promise<void> {
    this.hasEdits = true;
    await this.job.setCompany(companyId);
    this.keep();
  }

  protected async editCostCenter(costCenter?: CostCenter): Promise<void> {
    const { project, availableCostCenters: setupCostCenters, defaultCostCenterID, costCenters } = this.job;
    const inputs = { project, costCenter, setupCostCenters, defaultCostCenterID };
    const added = await this.windowService.open<CostCenter>(AddCostcenterComponent, inputs, true);
    if (added) costCenters.push(added);
    this.keep();
  }

  protected removeCostCenter(costCenter: CostCenter): void {
    this.job.costCenters = this.job.costCenters.filter(each => each !== costCenter);
    this.keep();
  }

  protected async editDescription(): Promise<void> {
    const { customer, site } = this.job;
    const project = this.job.project!;
    const inputs = { project, customer, site, notes: project.description, title: 'Description' };
    const result = await this.workNotesService.open(inputs);
    if (result?.notesHasChanged) project.description = result.notes;
    this.keep();
  }

  protected async editNotes(): Promise<void> {
    const project = this.job.project!;
    const result = await this.workNotesService.open({ notes: project.notes, title: 'Notes' });
    if (result?.notesHasChanged) project.notes = result.notes;
    this.keep();
  }

  protected changeDueDate({ dateChange }: DateChange): void {
    const date = dateChange ? this.dateTimeService.convertToDBdateFormat(dateChange) : '';
    this.job.form!.controls.dueDate.setValue(date);
    this.checkForm();
  }

  protected checkForm(): void {
    this.formFailed = this.job.form!.invalid;
  }

  protected async create(): Promise<void> {
    if (this.isCreating) return;
    this.checkForm();
    if (this.formFailed) {
      this.job.form!.markAllAsTouched();
      return this.toastService.presentToast(this.translate.instant('Please fill all mandatory fields.'));
    }
    this.isCreating = true;
    try {
      const entered = await this.job.complete();
      const project = await this.newJobSender.create(entered);
      if (!project) return this.keep();
      await this.unsavedInput.forget(this.unsavedId);
      const [costCenter, ...others] = project.getCostCenters();
      const currentDate = formatDate();
      const address = others.length
        ? this.serviceCards.toOverview({ project, currentDate })
        : this.serviceCards.toCard({ projectInfo: project, costCenter, currentDate });
      // This page is replaced, so that the way back from the job leads to the agenda.
      await this.navController.navigateForward(address, { replaceUrl: true });
    } finally {
      this.isCreating = false;
    }
  }

  private showForm(): void {
    this.formFailed = false;
    this.job.form!.valueChanges.subscribe(() => this.keep());
    const { salesPersonList, employeeList, serviceFeeList, allowAssignToOthers } = this.job;
    const options: Record<keyof typeof CHOICES, Choice[]> = {
      salesPerson: salesPersonList,
      assignTech: allowAssignToOthers ? employeeList : [],
      serviceFee: serviceFeeList,
    };
    this.choices = CONTROLS.filter(control => options[control].length).map(control => ({
      control,
      ...CHOICES[control],
      options: options[control],
    }));
  }

  private async discard(): Promise<void> {
    const { project } = this.job;
    if (project) {
      await this.apiMessageService.deleteProjectMessages(project);
      await this.projectsService.deleteById(project.id);
    }
    await this.close();
  }

  private async close(): Promise<void> {
    await this.unsavedInput.forget(this.unsavedId);
    if (!(await this.navController.pop())) await this.navController.navigateRoot('/service-tabs');
  }
}
