import { DatePipe, KeyValuePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemDivider } from '@ionic/angular/ion-item-divider';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { SetupService } from '../../../areas/company/setup.service';
import { TimesheetEmployee } from '../../../areas/company/timesheet-employee';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { JOB_TYPE, QUOTE_TYPE, Task } from '../../../areas/tasks/task';
import { TaskCategory } from '../../../areas/tasks/task-category';
import { TaskCategoryDBService } from '../../../areas/tasks/task-category-db.service';
import { TasksAPIService } from '../../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../../areas/tasks/tasks-db.service';
import { PENDING_STATUS_ID, TasksService } from '../../../areas/tasks/tasks.service';
import { AlertService } from '../../../base/basics/alert.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { ConfigService } from '../../../base/server/config.service';
import { UserService } from '../../../base/server/user.service';
import { DatepickerButtonComponent } from '../../../components/datepicker-button/datepicker-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import {
  NamedId,
  TechnicianSelectionService,
} from '../../../components/technician-selection/technician-selection.service';
import { ValidationErrorComponent } from '../../../components/validation-error/validation-error.component';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

const NOTES = translatable({
  description: { title: 'Description', hint: 'Enter a description of this task' },
  notes: { title: 'Notes', hint: 'Enter a note for this task' },
});

/** A new task for a job or quote, or for one of its cost centres. */
@Component({
  selector: 'task-create',
  templateUrl: './task-create.page.html',
  styleUrl: './task-create.page.scss',
  imports: [
    DatePipe,
    DatepickerButtonComponent,
    IonButton,
    IonChip,
    IonContent,
    IonIcon,
    IonInput,
    IonItem,
    IonItemDivider,
    IonLabel,
    IonList,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
    IonToggle,
    KeyValuePipe,
    PageHeaderComponent,
    ReactiveFormsModule,
    SafeHtmlPipe,
    TranslatePipe,
    ValidationErrorComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaskCreatePage implements OnInit {
  private readonly alertService = inject(AlertService);
  private readonly configService = inject(ConfigService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly setupService = inject(SetupService);
  private readonly taskCategoryDBService = inject(TaskCategoryDBService);
  private readonly tasksAPIService = inject(TasksAPIService);
  private readonly tasksDBService = inject(TasksDBService);
  private readonly tasksService = inject(TasksService);
  private readonly technicianSelection = inject(TechnicianSelectionService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly workNotesService = inject(WorkNotesService);

  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  protected selectedCostCenter = this.projectInfo.getCostCenterById(
    this.navParamsService.get<number | null>('costCenterID', null),
  );
  protected readonly sectionList = this.projectInfo.sections.filter(({ costCenters }) => costCenters.length);
  protected readonly statuses = this.tasksService.Statuses;
  protected readonly notes = NOTES;
  protected categoryList: TaskCategory[] = [];

  protected readonly form = new FormGroup({
    title: new FormControl('', { nonNullable: true, validators: [Validators.required] }),
    /** `estimatedStart` and `dueDate` are written as `YYYY-MM-DD`. */
    estimatedStart: new FormControl(this.dateTimeService.today(), {
      nonNullable: true,
      validators: Validators.required,
    }),
    dueDate: new FormControl(this.dateTimeService.today(), { nonNullable: true, validators: Validators.required }),
    status: new FormControl(PENDING_STATUS_ID, { nonNullable: true }),
    assignTech: new FormControl<NamedId[]>([], { nonNullable: true, validators: Validators.required }),
    sendEmailNotification: new FormControl(false, { nonNullable: true }),
    category: new FormControl<number | null>(null),
    description: new FormControl('', { nonNullable: true }),
    notes: new FormControl('', { nonNullable: true }),
  });
  protected isReady = false;
  protected formFailed = false;
  protected expandCostCentreSelection = false;

  /** The new task. Scripts in its description are filled in from it. */
  private readonly task = new Task();
  private user!: TimesheetEmployee;
  private isCreating = false;

  async ngOnInit(): Promise<void> {
    const { companyId } = this.projectInfo;
    const isShared = await this.configService.isSharedDefaults();
    const categories = await this.taskCategoryDBService.getTaskCategory(isShared ? 0 : (companyId ?? 0));
    this.categoryList = categories.sort((a, b) => a.categoryName.localeCompare(b.categoryName));
    const { companyId: ownCompany } = await this.setupService.getCompanyDetails();
    this.user = Object.assign(new TimesheetEmployee(), {
      tarVEXId: await this.userService.getEmployeeId(),
      name: (await this.userService.getUserName()) ?? '',
      assignedCompanies: [ownCompany],
    });
    this.form.controls.assignTech.setValue([{ id: this.user.tarVEXId!, name: this.user.name }]);
    this.isReady = true;
  }

  protected setDate(control: FormControl<string>, date: string | null): void {
    control.setValue(date ? this.dateTimeService.convertToDBdateFormat(date) : '');
  }

  protected async selectEmployees(): Promise<void> {
    const { assignTech } = this.form.controls;
    const chosen = await this.technicianSelection.select({
      companyId: this.projectInfo.companyId,
      employeesSelected: assignTech.value.map(({ id }) => id),
      loadOptions: { plants: false },
      loggedInUser: this.user,
      pageTitle: translatable('Choose technicians'),
    });
    if (chosen) assignTech.setValue(chosen);
  }

  protected removeEmployee(employee: NamedId): void {
    const { assignTech } = this.form.controls;
    assignTech.setValue(assignTech.value.filter(other => other !== employee));
  }

  /** Selects a cost centre. A tap on the selected one leaves none. */
  protected selectCostCenter(costCenter?: ProjectCostCenter): void {
    this.selectedCostCenter = costCenter ?? null;
    this.expandCostCentreSelection = false;
  }

  protected async edit(name: keyof typeof NOTES): Promise<void> {
    const control = this.form.controls[name];
    this.fillTask();
    const project = name === 'description' ? this.task : undefined;
    const result = await this.workNotesService.open({ project, title: NOTES[name].title, notes: control.value });
    if (!result?.notesHasChanged) return;
    control.setValue(result.notes);
    control.markAsDirty();
  }

  protected async create(): Promise<void> {
    if (this.isCreating) return;
    if (this.form.invalid) {
      this.form.markAllAsTouched();
      this.formFailed = true;
      // The toast shows at the bottom, so that it doesn't hide the title field.
      const options = new ToastOptions(false, 'bottom');
      return this.toastService.presentToast(this.translate.instant('Please fill all mandatory fields.'), options);
    }
    this.isCreating = true;
    this.fillTask();
    try {
      await this.tasksDBService.store(this.task, true);
    } catch (error) {
      this.isCreating = false;
      this.logService.err('[TaskCreatePage] create()', error);
      return this.toastService.presentToast(
        this.translate.instant('Something went wrong. Please try again later.'),
        ToastOptions.untilClosed(),
      );
    }
    this.tasksAPIService.triggerSync().catch(error => this.logService.err('[TaskCreatePage] triggerSync()', error));
    await this.navController.pop();
    await this.toastService.presentToast(this.translate.instant('Task created'));
  }

  private fillTask(): void {
    const { projectInfo, selectedCostCenter } = this;
    const form = this.form.getRawValue();
    Object.assign(this.task, {
      subject: form.title,
      startDate: form.estimatedStart,
      dueDate: form.dueDate,
      status: this.statuses[form.status].status,
      statusID: form.status,
      assignedEmpIDs: form.assignTech.map(({ id }) => id),
      emailNotification: Number(form.sendEmailNotification),
      categoryId: form.category,
      customer: projectInfo.customerName,
      projectID: projectInfo.tarVEXId,
      companyID: projectInfo.companyId ?? 0,
      sectionName: selectedCostCenter?.sectionName ?? '',
      sectionDepartmentID: selectedCostCenter?.tarVEXId ?? 0,
      description: form.description,
      notes: form.notes,
      uploadStatus: 'needUpload',
      projectType: projectInfo.isQuote ? QUOTE_TYPE : JOB_TYPE,
      draft: 1,
      lastModifiedDate: this.dateTimeService.timeStamp(),
    } satisfies Partial<Task>);
  }

  protected async goBack(): Promise<void> {
    const isLeft =
      !(this.form.touched || this.form.dirty) ||
      (await this.alertService.confirm(
        {
          type: 'discard',
          title: this.translate.instant('New task will be discarded'),
          proceedText: this.translate.instant('Discard'),
        },
        true,
      ));
    if (isLeft) await this.navController.pop();
  }
}
