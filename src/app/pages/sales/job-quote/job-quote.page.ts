/*
 * Shows one project taken from `ProjectsService` and sends the user on to the pages that change
 * it. The service is the shared state: going forward to another page puts parameters there first,
 * and on every entry this page reads back what has become of the project. Contact fields, title
 * and option totals are copies made for the template, so they are built again after the project
 * changes. The two texts live in a form and are stored after a pause in typing, on leaving, and
 * before the bill opens.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormBuilder, ReactiveFormsModule } from '@angular/forms';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { debounceTime } from 'rxjs';
import { tellingSiteName } from '../../../areas/customers/telling-site-name';
import { ScriptSource } from '../../../areas/notes/scripts.service';
import { CostCenter } from '../../../areas/sales/cost-center';
import { ItemPricesService } from '../../../areas/sales/item-prices.service';
import { ProjectContact, getCustomerContactDetails } from '../../../areas/sales/project-contacts';
import { ProjectsService } from '../../../areas/sales/project.service';
import { AgendaItem } from '../../../areas/sales/sales-agenda';
import { SalesNavParams } from '../../../areas/sales/sales-nav-params';
import { SalesProject } from '../../../areas/sales/sales-project';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NOT_SAVED } from '../../../base/queue/api-message-intake.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { ContactInfoService } from '../../../components/app-contact-info/contact-info.service';
import { MapService } from '../../../components/app-selection-map/map.service';
import { ContactButtonsComponent } from '../../../components/contact-buttons/contact-buttons.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';

const ADDRESS = '/job-quote';
/**
 * In milliseconds. Each change of a text starts the wait again, so a long sentence is stored once
 * and not letter by letter.
 */
const TYPING_PAUSE = 1000;

interface Option {
  costCenter: CostCenter;
  /**
   * A finished text and not a number, so it is out of date as soon as a price changes, until
   * `listOptions()` runs again.
   */
  total: string;
}

/** A quote or job of Sales: whom it is for, its options with their prices, and what is written about it. */
@Component({
  selector: 'page-job-quote',
  templateUrl: './job-quote.page.html',
  styleUrl: './job-quote.page.scss',
  imports: [
    ContactButtonsComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    ReactiveFormsModule,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class JobQuotePage implements ViewWillEnter, ViewWillLeave {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly itemPrices = inject(ItemPricesService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  protected readonly contactInfoService = inject(ContactInfoService);
  protected readonly mapService = inject(MapService);
  protected readonly projectsService = inject(ProjectsService);

  /**
   * Set by `show()` during construction. Until then it is undefined in spite of its type, which is
   * why `show()` reads its id with `?.`.
   */
  protected project!: SalesProject;
  protected pageTitle = '';
  protected customerName = '';
  protected membershipTitle = '';
  protected customer!: ProjectContact;
  protected siteName = '';
  protected tellingSiteName = '';
  protected siteAddress = '';
  protected scheduled = '';
  protected scripts!: ScriptSource;
  protected options: Option[] = [];
  protected viewPricing = true;
  /** Restores which options were selected before the bill was opened, unless something was done with the bill. */
  private leaveBill?: () => void;

  protected readonly projectFormGroup = inject(FormBuilder).nonNullable.group({ description: '', notes: '' });

  constructor() {
    // `takeUntilDestroyed()` without an argument works only in an injection context, such as this
    // constructor. Being the last operator, it also drops a pause that is still running when the
    // page is destroyed; `ionViewWillLeave()` stores the texts without waiting for that pause.
    this.projectFormGroup.valueChanges
      .pipe(debounceTime(TYPING_PAUSE), takeUntilDestroyed())
      .subscribe(() => void this.saveTexts());
    inject(EventService)
      .events.EVENT_PROJECT_MODIFIED.pipe(takeUntilDestroyed())
      .subscribe(() => this.listOptions());
    // The parameters must hold `projectInfo` or `project` when the page is created, because
    // `show()` reads the id of one of them without a check.
    this.show(this.projectsService.navParams);
  }

  async ionViewWillEnter(): Promise<void> {
    // Comes before everything else, because the totals below depend on which options are selected.
    // It is cleared afterwards, so that one visit to the bill is undone at most once.
    this.leaveBill?.();
    this.leaveBill = undefined;
    // The other pages work on the project in `ProjectsService`, which may be a newer copy of this one. If a
    // notification has opened another project there, this page keeps its own.
    const { navParams, project: current } = this.projectsService;
    if (navParams.projectInfo) this.show(navParams);
    else if (current?.id === this.project.id) this.project = current;
    // `show()` has done this already, but the branch that merely swaps the project has not, and a
    // customer or site may have been corrected in the meantime.
    this.showContacts();
    this.pageTitle = this.getTitle();
    // `listOptions()` reads the estimates from the service, so the service has to be given this
    // project and load them first.
    this.projectsService.setInitialData(this.project);
    this.projectsService.loadEstimates();
    this.listOptions();
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    this.viewPricing = !!general.viewPricing;
    // Prices are worked out again for a draft only. Any other project keeps the list made above.
    // For a draft the list is made a second time, because its totals are texts that don't follow
    // the new prices.
    if (!this.project.draft) return;
    await this.itemPrices.recalculateProjectTotal(this.project);
    this.projectsService.calculateGrandTotal();
    this.listOptions();
  }

  /** Saves what was typed during the last second. */
  ionViewWillLeave(): void {
    void this.saveTexts();
  }

  protected async goBack(): Promise<void> {
    // `pop()` gives false when there is no page to go back to, and then the agenda is opened
    // instead.
    if (!(await this.navController.pop())) await this.navController.navigateBack('/tabs/agenda');
  }

  protected openEstimate(estimate: CostCenter | null): Promise<boolean> {
    // Gives the service this page's project again, since a notification may have put another one
    // there. The parameters hold no `projectInfo`, so on return `ionViewWillEnter()` finds the
    // project by its id.
    this.projectsService.setInitialData(this.project);
    this.projectsService.navParams = { estimate, page: ADDRESS };
    return this.navController.navigateForward('/estimates-pricebook-tabs');
  }

  /**
   * Opens the page on which the customer or site can be corrected. If the server refuses one of them, or the office has
   * merged the customer into another, the quote could otherwise never be sent.
   */
  protected correct(page: '/new-customer' | '/new-site' | '/project'): Promise<boolean> {
    const { project } = this;
    const { companyId, customerDetails: customer, siteDetails: site, isQuote } = project;
    const projectType = isQuote ? 'q' : 'j';
    // Customer, site and project are passed as the same objects and not as copies. What the next
    // page changes in them is therefore seen here as soon as `showContacts()` runs on return.
    this.projectsService.navParams = {
      dataForProject: { source: ADDRESS, companyId, customer, site, project, projectType },
    };
    return this.navController.navigateForward(page);
  }

  protected goToPresentation(): Promise<boolean> {
    // Without `isQuotesInService`, the presentation doesn't treat the project as a quote in
    // Service.
    this.projectsService.navParams = { project: this.project };
    return this.navController.navigateForward('/presentation');
  }

  protected async goToBilling(): Promise<void> {
    // The texts are stored before the date below is read. If storing them changes the date, that
    // must not count as something done with the bill.
    await this.saveTexts();
    const { project } = this;
    const { lastModifiedDate } = project;
    // Must be taken before `updateSelections()`, as it records the choice to return to. Each entry
    // keeps the option itself beside its old values, so they can be written back even if the page
    // has swapped its project by then.
    const choice = project
      .getProjectCostCenters()
      .map(option => ({ option, isSelected: option.isSelected, type: option.type }));
    this.leaveBill = () => {
      // An unchanged date means that the bill was merely looked at. An option that was not
      // selected before and is selected now then goes back to false; with a new date, the choice
      // made on the bill stands.
      if (project.lastModifiedDate !== lastModifiedDate) return;
      for (const { option, isSelected, type } of choice) Object.assign(option, { isSelected, type });
    };
    this.projectsService.updateSelections(project);
    this.projectsService.navParams = { project };
    await this.navController.navigateForward('/billing');
  }

  /**
   * Accepts three forms: a bare `SalesProject`, an entry that has the project inside it, or no
   * `projectInfo` at all, in which case `project` of the parameters is used. The first is wrapped
   * so that it reads like the second.
   */
  private show({ projectInfo, project }: SalesNavParams): void {
    const info = projectInfo instanceof SalesProject ? { project: projectInfo } : projectInfo;
    // Has to be worked out before the project is replaced. On the first call there is no id yet,
    // so the times are set; if the same project is shown again, the times already found stay.
    const isAnother = this.project?.id !== (info?.project ?? project!).id;
    this.project = info?.project ?? project!;
    this.showContacts();
    const { description, notes } = this.project;
    // Without `emitEvent: false`, filling the form would count as typing, and the texts just read
    // would be stored again after the pause.
    this.projectFormGroup.setValue({ description, notes }, { emitEvent: false });
    // The times of the visit come with the entry of the agenda or the drafts, not with the project.
    if (isAnother) void this.setTimes(info as Partial<AgendaItem>);
  }

  /**
   * Must run after each swap of the project, because the template reads these fields and not the
   * project's own. A missing customer or site gives empty texts. `tellingSiteName()` needs the
   * three names and addresses set above it, so it comes after them.
   */
  private showContacts(): void {
    const { customerDetails: customer, siteDetails: site } = this.project;
    this.customerName = customer?.getFullName() ?? '';
    this.membershipTitle = customer?.activeMembership.name ?? '';
    this.customer = getCustomerContactDetails(this.project);
    this.siteName = site?.name ?? '';
    this.siteAddress = site?.addressDetails.getFullAddress() ?? '';
    this.tellingSiteName = tellingSiteName(this.siteName, this.siteAddress, this.customerName);
    this.scripts = { project: this.project, customer, site };
  }

  /** The title with the number of the job or quote. A new one has no number until it is sent. */
  private getTitle(): string {
    // For example, a quote with the number 45 gives "Quote #45" and one with the number 0 gives
    // "New quote", with the words translated.
    const { isQuote, tarVEXId } = this.project;
    if (!tarVEXId) return this.translate.instant(isQuote ? 'New quote' : 'New job');
    return `${this.translate.instant(isQuote ? 'Quote' : 'Job')} #${tarVEXId}`;
  }

  /**
   * The default covers parameters without `projectInfo`. Both times are needed: if either is
   * missing, the text is emptied, so that the times of the project shown before don't remain.
   */
  private async setTimes({ startTime, endTime }: Partial<AgendaItem> = {}): Promise<void> {
    const format = await this.userService.getTimeFormat();
    this.scheduled =
      startTime && endTime
        ? [startTime, endTime].map(time => this.dateTimeService.formatTime(time, format)).join(' - ')
        : '';
  }

  /**
   * Replaces the whole list, but the cost centers in it are those of the service. It also runs on
   * `EVENT_PROJECT_MODIFIED`, which keeps the totals right while the page is open.
   */
  private listOptions(): void {
    this.options = this.projectsService.estimates.map(costCenter => ({
      costCenter,
      total: this.projectsService.showEstimateTotal(costCenter, this.project),
    }));
  }

  /**
   * Handles a failure itself, because the timer and `ionViewWillLeave()` don't wait for the result
   * and a rejection would go unhandled there. `goToBilling()` does wait, and goes on once the
   * failure has been told.
   */
  private async saveTexts(): Promise<void> {
    const { description, notes } = this.projectFormGroup.getRawValue();
    try {
      await this.projectsService.updateProjectInfo(description, notes);
    } catch (error) {
      await this.tellUnsaved(error);
    }
  }

  private tellUnsaved(error: unknown): Promise<void> {
    this.logService.err('The project could not be stored', error);
    return this.toastService.presentToast(this.translate.instant(NOT_SAVED), ToastOptions.untilClosed());
  }
}
