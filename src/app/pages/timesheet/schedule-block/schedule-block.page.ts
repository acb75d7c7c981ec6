import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { SetupService } from '../../../areas/company/setup.service';
import { TimeGap } from '../../../areas/time/block-parts';
import { DayGap, NewTimeBlockService } from '../../../areas/time/new-time-block.service';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { formatDate } from '../../../base/basics/dates';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { Company } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { CompanySelectComponent } from '../../../components/company-select/company-select.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { EnteredTimes, TimeSelectionComponent } from '../../../components/time-entry/time-selection.component';

interface PageParams {
  currentDate?: string;
  /** Whether the page was opened for one gap of the day. */
  recordAs?: boolean;
  scheduleTimeBlock?: DayGap;
  /** Whether the page was opened for all gaps of the day. */
  recordAllAs?: boolean;
  isRecordAllArray?: TimeGap[];
  /**
   * Only handed on to the page of the project's times. If it is set, "Submit" there leads to `page`, from which there
   * is no way back.
   */
  navToRootOnSubmit?: boolean;
  page?: string;
}

const QUOTE = translatable('Quote');
const JOB = translatable('Job');
const ACTIVITY = translatable('Activity');

/** Begins a time block before its job, quote or activity is chosen, and then leads to that choice. */
@Component({
  selector: 'page-schedule-block',
  templateUrl: './schedule-block.page.html',
  imports: [
    CompanySelectComponent,
    IonCard,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    PageHeaderComponent,
    SyncErrorIconComponent,
    TimeSelectionComponent,
    TranslatePipe,
  ],
  providers: [TimeSelectionUtils],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScheduleBlockPage implements OnInit {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly newTimeBlocks = inject(NewTimeBlockService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly setupService = inject(SetupService);
  private readonly userService = inject(UserService);

  /** The parameters with which this page was opened. The next pages get others. */
  protected readonly params: PageParams = { ...this.navParamsService.navParams };
  protected readonly currentDate = this.params.scheduleTimeBlock?.date ?? this.params.currentDate ?? formatDate();
  protected readonly block = this.params.recordAs
    ? this.newTimeBlocks.blockOfGap(this.params.scheduleTimeBlock!)
    : new ScheduleBlock();

  private isRecording = false;

  /** The companies to choose from, if the technician works for several. */
  protected companies?: Company[];
  protected companyId = 0;
  protected kinds = [QUOTE, JOB, ACTIVITY];

  async ngOnInit(): Promise<void> {
    this.companies = await this.setupService.getMulticompanyList();
    this.companyId = await this.setupService.getDefaultCompanyId();
    const { allowJobSearch, createActivity } = (await this.securityGroupService.getUserSecurityGroup()).general;
    this.kinds = [QUOTE, ...(allowJobSearch ? [JOB] : []), ...(createActivity ? [ACTIVITY] : [])];
  }

  protected setTimes({ startTime, endTime, isRecording }: Partial<EnteredTimes & { isRecording: boolean }> = {}): void {
    this.isRecording = !!isRecording;
    this.block.setStartTime(startTime ?? null);
    this.block.setEndTime(endTime ?? null);
  }

  protected async gotoSelectionPage(kind: string): Promise<void> {
    const { recordAllAs, isRecordAllArray, recordAs, navToRootOnSubmit, page } = this.params;
    this.navParamsService.navParams = {
      projectType: kind.toLowerCase(),
      companyId: this.companyId,
      scheduleBlock: await this.newTimeBlocks.getBlock(recordAllAs ? null : this.block, this.isRecording),
      recordAllAs,
      isRecordAllArray,
      agendaDate: this.currentDate,
      recordAs,
      navToRootOnSubmit,
      page,
      isFromBlocksPage: true,
      currentModule: await this.userService.getCurrentModuleName(),
    };
    await this.navController.navigateForward('/project-search');
  }
}
