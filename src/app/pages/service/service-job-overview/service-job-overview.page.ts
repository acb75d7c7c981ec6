import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { ViewWillEnter } from '@ionic/angular';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { OverviewParams } from '../../../areas/service/open-card';
import { ProjectNote, ProjectNotesService } from '../../../areas/service/project-notes.service';
import { formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NOT_SAVED } from '../../../base/queue/api-message-intake.service';
import { CommonService } from '../../../base/server/common.service';
import { FeatureFlagService } from '../../../base/server/feature-flag.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { AssetsSummary } from '../../../components/assets-summary/assets-summary';
import { AssetsSummaryNewComponent } from '../../../components/assets-summary/assets-summary-new.component';
import { AssetsSummaryComponent } from '../../../components/assets-summary/assets-summary.component';
import { CostCenterOverviewComponent } from '../../../components/cost-center-overview/cost-center-overview.component';
import { CustomerOverviewComponent } from '../../../components/customer-overview/customer-overview.component';
import { LocationOverviewComponent } from '../../../components/location-overview/location-overview.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { ServiceInvoiceCardComponent } from '../../../components/service-invoice-card/service-invoice-card.component';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

interface NoteRow {
  field: ProjectNote | 'customerNotes';
  title: string;
  /** The text that is shown if the note is empty. Without it, an empty note has no row. */
  none?: string;
  isEditable: boolean;
}

/** A whole job or quote: whose it is, what belongs to it and what is written about it. */
@Component({
  selector: 'page-service-job-overview',
  templateUrl: './service-job-overview.page.html',
  styleUrl: './service-job-overview.page.scss',
  imports: [
    AssetsSummaryComponent,
    AssetsSummaryNewComponent,
    CostCenterOverviewComponent,
    CustomerOverviewComponent,
    IonCard,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    LocationOverviewComponent,
    PageHeaderComponent,
    SafeHtmlPipe,
    ServiceInvoiceCardComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceJobOverviewPage implements OnInit, ViewWillEnter {
  private readonly commonService = inject(CommonService);
  private readonly eventService = inject(EventService);
  private readonly featureFlagService = inject(FeatureFlagService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly projectNotes = inject(ProjectNotesService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly workNotesService = inject(WorkNotesService);

  @ViewChild(CostCenterOverviewComponent) private readonly costCenters?: CostCenterOverviewComponent;
  @ViewChild('assets') private readonly assets?: AssetsSummary;

  protected readonly params = this.navParamsService.read<OverviewParams>();

  protected projectInfo = this.params.projectInfo ?? this.params.project!;
  protected currentDate = this.params.currentDate ?? formatDate();
  protected noteRows = this.getNoteRows();
  protected readonly address = inject(Router).url;
  protected isAllowedViewPricing = 1;
  protected isCompatibleToAssetsRefactoring?: boolean;
  private hasShown = false;
  private isBackDisabled = false;

  async ngOnInit(): Promise<void> {
    this.isCompatibleToAssetsRefactoring = await this.commonService.isMobileAPIVersionGTE('19.0');
    const areSiteNotesEditable = await firstValueFrom(this.featureFlagService.isEnabled$('editSiteNotes'));
    this.noteRows = this.getNoteRows(areSiteNotesEditable);
    const { general, serviceGeneral, serviceQuotes } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowedViewPricing = general.viewPricing;
    const isDescriptionEditable = this.projectInfo.isQuote ? serviceQuotes.editQuoteDesc : serviceGeneral.editJobDesc;
    this.noteRows = this.getNoteRows(areSiteNotesEditable, !!isDescriptionEditable);
  }

  async ionViewWillEnter(): Promise<void> {
    if (!this.hasShown) return void (this.hasShown = true);
    // A card that was open meanwhile may have changed statuses and assets, or read the project again from the device.
    this.projectInfo = this.params.servicejobCard?.projectInfo ?? this.getNewest();
    await this.costCenters?.refreshData();
    await this.assets?.loadAssetSummary();
  }

  protected async goBack(): Promise<void> {
    if (this.isBackDisabled) return;
    this.isBackDisabled = true;
    const { returnPage } = this.params;
    if (returnPage) await this.navController.navigateBack(returnPage);
    // If a notification has opened the app, there is no page to go back to.
    else if (!(await this.navController.pop())) await this.navController.navigateRoot('/service-tabs');
  }

  protected async openNote({ field, title, isEditable }: NoteRow): Promise<void> {
    const notes = this.projectInfo[field];
    if (!isEditable || field === 'customerNotes') await this.workNotesService.open({ notes, title, isReadOnly: true });
    else await this.edit(field, field === 'siteNotes' ? translatable('Site Notes') : title, notes);
  }

  /** Opens the editor for a note. If the note can't be saved, the editor opens again with all that was written. */
  private async edit(field: ProjectNote, title: string, notes: string, isUnsaved = false): Promise<void> {
    const { projectInfo } = this;
    const project = field === 'notes' ? projectInfo : undefined;
    const result = await this.workNotesService.open({ notes, title, project });
    if (!result || !(result.notesHasChanged || isUnsaved)) return;
    try {
      await this.projectNotes.save(projectInfo, field, result.notes);
    } catch (error) {
      this.logService.err(`${field} of project ${projectInfo.tarVEXId} could not be saved`, error);
      await this.toastService.presentToast(this.translate.instant(NOT_SAVED), ToastOptions.untilClosed('bottom'));
      return this.edit(field, title, result.notes, true);
    }
    // The card keeps its edits for a restart. The changed note has to be among them.
    if (this.params.servicejobCard?.hasEdits) this.eventService.publish('SAVE_CHANGES');
  }

  private getNoteRows(areSiteNotesEditable = false, isDescriptionEditable = true): NoteRow[] {
    const none = translatable('No notes added.');
    return [
      {
        field: 'notes',
        title: translatable('Description'),
        none: translatable('No description added.'),
        isEditable: isDescriptionEditable,
      },
      { field: 'jobNotes', title: translatable('Notes'), none, isEditable: true },
      { field: 'customerNotes', title: translatable('Customer notes'), isEditable: false },
      {
        field: 'siteNotes',
        title: translatable('Site notes'),
        none: areSiteNotesEditable ? none : undefined,
        isEditable: areSiteNotesEditable,
      },
    ];
  }

  private getNewest(): ProjectTS {
    const { projectInfo } = this.navParamsService.navParams as OverviewParams;
    const isSame =
      projectInfo?.tarVEXId === this.projectInfo.tarVEXId && projectInfo?.isQuote === this.projectInfo.isQuote;
    return isSame ? projectInfo! : this.projectInfo;
  }
}
