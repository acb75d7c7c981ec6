import { ChangeDetectionStrategy, Component, Input, OnChanges, inject } from '@angular/core';
import { IonButton, IonIcon, IonItem, IonLabel, NavController } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { NetworkService } from '../../services/device/network.service';
import { ProjectTS } from '../../services/projects/project-ts';
import { MobileSecurityGroupService } from '../../services/server/mobile-security-group.service';
import { UserService } from '../../services/server/user.service';
import { DateTimeService } from '../../services/shell/date-time.service';
import { LogService } from '../../services/shell/log.service';
import { NavParamsService } from '../../services/shell/nav-params.service';
import { Schedule } from '../../services/timesheet/schedule';
import { textOfHours } from '../../services/timesheet/time-steps';
import { TimesheetConfigService } from '../../services/timesheet/timesheet-config.service';
import { AnimateDirective } from '../animate/animate.directive';

interface Row {
  id: string;
  times: string;
  rate: string;
  duration?: string;
}

/** The time of one schedule, on job cards, quote cards and their reviews. */
@Component({
  selector: 'recorded-times',
  templateUrl: './recorded-times.component.html',
  styleUrl: './recorded-times.component.scss',
  imports: [AnimateDirective, IonButton, IonIcon, IonItem, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RecordedTimesComponent implements OnChanges {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly userService = inject(UserService);

  @Input() schedule?: Schedule | null;
  @Input() projectInfo?: ProjectTS | null;
  @Input() currentDate?: string;
  /** The summary of a review. */
  @Input() isDisplayDuration = false;
  @Input() isOnSite = false;
  /** Recorded time alone. */
  @Input() submitRunningBlock = false;
  @Input() hideWhenEmpty = false;
  /** Counts up when the page has changed the schedule's time. */
  @Input() reloadComponent = 0;
  @Input() showTimesForOthers = false;

  protected rows: Row[] = [];
  protected isScheduledOnly = false;
  protected isTimesForOthersAllowed = false;

  async ngOnChanges(): Promise<void> {
    const format = await this.userService.getTimeFormat();
    const { schedule, projectInfo, submitRunningBlock } = this;
    const blocks = schedule?.scheduleBlocks.filter(({ isJobCard }) => isJobCard || !submitRunningBlock) ?? [];
    this.rows = blocks.map(({ id, startTimeHHmm, endTimeHHmm, labourTypeName, hours }) => ({
      id,
      times: [startTimeHHmm, endTimeHHmm].map(time => this.dateTimeService.formatTime(time!, format)).join(' - '),
      rate: labourTypeName,
      duration: textOfHours(hours ?? 0),
    }));
    this.isScheduledOnly = !submitRunningBlock && !schedule?.jobcardBlocks.length;
    if (projectInfo) this.isTimesForOthersAllowed = await this.getIsTimesForOthersAllowed(projectInfo);
  }

  /** The page of the project's times edits the schedule in place. */
  protected async openTimeBlock(): Promise<void> {
    const { projectInfo, currentDate, schedule, isDisplayDuration } = this;
    if (isDisplayDuration) return;
    this.navParamsService.navParams = {
      projectInfo,
      currentDate,
      schedule,
      moduleName: 'SE',
      isTimesheet: false,
      costCenterId: schedule!.associatedId,
    };
    await this.navController.navigateForward('/project-times');
  }

  protected async openTimesForOthers(): Promise<void> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) return this.networkService.showOfflineToast();
    const { projectInfo, currentDate: scheduleDate, schedule } = this;
    this.navParamsService.navParams = { projectInfo, scheduleDate, schedule };
    this.logService.log('[TimesForOthersLogs] navigate into times-for-others');
    await this.navController.navigateForward('/times-for-others');
  }

  private async getIsTimesForOthersAllowed({ companyId }: ProjectTS): Promise<boolean> {
    if (!(await this.timesheetConfigService.isAllowAddingTimeForOtherTechnicians(companyId))) return false;
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    return !!general.allowAddingTimesForOtherTechnicians;
  }
}
