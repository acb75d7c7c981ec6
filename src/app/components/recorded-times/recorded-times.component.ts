import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  Input,
  OnChanges,
  OnInit,
  SimpleChanges,
  inject,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { textOfHours } from '../../areas/company/time-steps';
import { ProjectTS } from '../../areas/projects/project-ts';
import { Schedule } from '../../areas/time/schedule';
import { ScheduleBlock } from '../../areas/time/schedule-block';
import { TimeRightsService } from '../../areas/time/time-rights.service';
import { TimesForOthersOpenerService } from '../../areas/time/times-for-others-opener.service';
import { DateTimeService } from '../../base/basics/date-time.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { translatable } from '../../base/basics/translatable';
import { UserService } from '../../base/server/user.service';
import { AnimateDirective } from '../animate/animate.directive';

interface Group {
  title: string;
  rows: { id: string; times: string; rate: string; duration?: string }[];
}

/** The time of one schedule, on job cards, quote cards and their reviews. */
@Component({
  selector: 'recorded-times',
  templateUrl: './recorded-times.component.html',
  styleUrl: './recorded-times.component.scss',
  imports: [AnimateDirective, IonButton, IonIcon, IonItem, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RecordedTimesComponent implements DoCheck, OnChanges, OnInit {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly timeRights = inject(TimeRightsService);
  protected readonly timesForOthers = inject(TimesForOthersOpenerService);
  private readonly userService = inject(UserService);

  @Input() schedule?: Schedule | null;
  @Input() projectInfo?: ProjectTS | null;
  @Input() currentDate?: string;
  /** For a review: shows how long each block is, and a tap does not open the times. */
  @Input() isDisplayDuration = false;
  @Input() isOnSite = false;
  /** Whether the scheduled time is left out. */
  @Input() submitRunningBlock = false;
  @Input() hideWhenEmpty = false;
  @Input() showTimesForOthers = false;

  protected groups: Group[] = [];
  protected isScheduledOnly = false;
  protected isTimesForOthersAllowed = false;
  private timeFormat = 'HH:mm';

  async ngOnInit(): Promise<void> {
    this.timeFormat = await this.userService.getTimeFormat();
  }

  async ngOnChanges({ projectInfo }: SimpleChanges): Promise<void> {
    if (!projectInfo || !this.projectInfo) return;
    this.isTimesForOthersAllowed = (await this.timeRights.getRights(this.projectInfo.companyId)).recordForOthers;
  }

  /** Reads the schedule at every check, because pages change its time in place. */
  ngDoCheck(): void {
    const { schedule, isDisplayDuration, submitRunningBlock } = this;
    const blocks = schedule?.scheduleBlocks ?? [];
    const planned = blocks.filter(({ isJobCard }) => !isJobCard && !submitRunningBlock);
    const groups = [
      this.toGroup(
        isDisplayDuration ? '' : translatable('Your times recorded'),
        blocks.filter(({ isJobCard }) => isJobCard),
      ),
      this.toGroup(translatable('Scheduled time'), planned),
    ];
    const filled = groups.filter(({ rows }) => rows.length);
    this.groups = filled.length || this.hideWhenEmpty ? filled : groups.slice(0, 1);
    this.isScheduledOnly = !submitRunningBlock && !schedule?.jobcardBlocks.length;
  }

  private toGroup(title: string, blocks: ScheduleBlock[]): Group {
    const format = (time?: string | null) => this.dateTimeService.formatTime(time!, this.timeFormat);
    const rows = blocks.map(({ id, startTimeHHmm, endTimeHHmm, labourTypeName, hours }) => ({
      id,
      times: `${format(startTimeHHmm)} - ${format(endTimeHHmm)}`,
      rate: labourTypeName,
      duration: textOfHours(hours ?? 0),
    }));
    return { title, rows };
  }

  /** Opens the page of the project's times, which edits the schedule in place. */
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
}
