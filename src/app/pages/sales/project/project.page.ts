import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { debounceTime } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { ScriptSource } from '../../../areas/notes/scripts.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NOT_SAVED } from '../../../base/queue/api-message-intake.service';
import { Company } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { CompanySelectComponent } from '../../../components/company-select/company-select.component';
import { CustomerAndSiteComponent } from '../../../components/customer-and-site/customer-and-site.component';
import { NotificationBannerComponent } from '../../../components/notification-banner/notification-banner.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';
import { NewProject } from './new-project.service';

/**
 * Chooses the customer and site of a new job or quote, whose first option is added next. Also corrects them in a
 * project that was never sent.
 */
@Component({
  selector: 'page-create-project',
  templateUrl: './project.page.html',
  imports: [
    CompanySelectComponent,
    CustomerAndSiteComponent,
    IonButton,
    IonContent,
    IonItem,
    IonList,
    NotificationBannerComponent,
    PageHeaderComponent,
    ReactiveFormsModule,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  providers: [NewProject],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CreateProjectPage implements OnInit, ViewWillEnter {
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  protected readonly newProject = inject(NewProject);
  private readonly projectsService = inject(ProjectsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private readonly projectType = this.projectsService.navParams.dataForProject?.projectType;
  protected readonly corrected = this.projectsService.navParams.dataForProject?.project;
  protected readonly opener = { source: '/project', projectType: this.projectType };
  protected readonly pageTitle = this.projectType === 'j' ? 'New job' : 'New quote';
  protected readonly defaultCCNotification = inject(UserService).getNoDefaultCCConfig();
  protected readonly projectFormGroup = new FormGroup({
    description: new FormControl({ value: '', disabled: true }, { nonNullable: true }),
    notes: new FormControl({ value: '', disabled: true }, { nonNullable: true }),
  });
  protected companies: Company[] = [];
  protected scripts?: ScriptSource;

  /** Whether the customer was found on the server, which then knows his sites as well. */
  protected newAPI = false;
  private isLeaving = false;

  constructor() {
    this.projectFormGroup.valueChanges
      .pipe(debounceTime(environment.FORMS_DEBOUNCE_DELAY), takeUntilDestroyed())
      .subscribe(() => void this.run(() => this.updateProjectInfo()));
  }

  protected get projectInvalid(): boolean {
    const { customer, defaultCostCenter, site } = this.newProject;
    return !customer || !site || !defaultCostCenter;
  }

  async ngOnInit(): Promise<void> {
    this.newProject.isQuote = this.projectType !== 'j';
    await this.run(() => this.newProject.start(this.corrected));
    if (this.corrected) return;
    this.companies = this.newProject.multiCompany?.assignedCompanies.filter(({ id }) => id > 0) ?? [];
  }

  async ionViewWillEnter(): Promise<void> {
    const { action, customer, newAPI, site } = this.projectsService.navParams;
    // The parameters are cleared, so that a choice counts only once.
    this.projectsService.navParams = {};
    if (!action) return;
    if (action === 'addCustomer') this.newAPI = !!newAPI;
    await this.run(() =>
      action.endsWith('Customer') ? this.newProject.setCustomer(customer) : this.newProject.setSite(site),
    );
    this.showProject();
  }

  protected async companyChanged(companyId: number): Promise<void> {
    await this.run(() => this.newProject.setCompany(companyId));
    this.showProject();
  }

  protected async cancel(): Promise<void> {
    if (this.isLeaving) return;
    this.isLeaving = true;
    await this.run(async () => {
      await this.updateProjectInfo();
      await this.newProject.discardIncomplete();
    });
    await this.navController.pop();
    this.isLeaving = false;
  }

  /** Finishes the page. "Next" leads to the first option, and "Done" back to the project that was corrected. */
  protected async create(): Promise<void> {
    if (this.isLeaving) return;
    this.isLeaving = true;
    const project = await this.run(async () => {
      await this.updateProjectInfo();
      return this.newProject.complete();
    });
    if (project && this.corrected) await this.navController.navigateBack('/job-quote');
    else if (project) {
      this.projectsService.setInitialData(project);
      this.projectsService.navParams = { project, estimate: null, page: '/job-quote' };
      await this.navController.navigateForward('/estimates-pricebook-tabs');
    }
    this.isLeaving = false;
  }

  private showProject(): void {
    const { customer, project, site } = this.newProject;
    if (this.projectInvalid) this.projectFormGroup.disable({ emitEvent: false });
    else this.projectFormGroup.enable({ emitEvent: false });
    this.scripts = project && { project, customer, site };
  }

  private updateProjectInfo(): Promise<void> {
    return this.newProject.setTexts(this.projectFormGroup.getRawValue());
  }

  /** Makes a change on this device, or tells the technician that it failed. */
  private async run<T>(change: () => Promise<T>): Promise<T | undefined> {
    try {
      return await change();
    } catch (error) {
      this.logService.err('A new project could not be saved', error);
      const text = this.translate.instant(NOT_SAVED);
      void this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
      return undefined;
    }
  }
}
