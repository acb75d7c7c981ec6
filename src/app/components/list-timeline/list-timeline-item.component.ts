import { ChangeDetectionStrategy, Component, EventEmitter, Input, OnChanges, Output, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AgendaItemTS } from '../../areas/agenda/agenda-item-ts';
import { AgendaTSService } from '../../areas/agenda/agenda-ts.service';
import { tellingSiteName } from '../../areas/customers/telling-site-name';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ProjectsService } from '../../areas/sales/project.service';
import { SalesProject } from '../../areas/sales/sales-project';
import { DateTimeService } from '../../base/basics/date-time.service';
import { formatDate } from '../../base/basics/dates';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { AgendaCard, AgendaCardComponent } from '../agenda-card/agenda-card.component';
import { ContactInfoService } from '../app-contact-info/contact-info.service';
import { MapService } from '../app-selection-map/map.service';

type Shared =
  'tarVEXId' | 'customerName' | 'address' | 'startTime' | 'endTime' | 'companyName' | 'scheduledCostCenterName';

/** An item of an agenda. Those of Sales have no activities, recordings and colours. */
export type TimelineItem = Pick<AgendaItemTS, Shared> &
  Partial<Omit<AgendaItemTS, Shared | 'project'>> & { project: ProjectTS | SalesProject };

/** A block of time, or a job or quote that is due: what it is, where, and what the technician can do about it. */
@Component({
  selector: 'list-timeline-item',
  templateUrl: './list-timeline-item.component.html',
  styleUrl: './list-timeline-item.component.scss',
  imports: [AgendaCardComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListTimelineItemComponent implements OnChanges {
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly contactInfoService = inject(ContactInfoService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);
  protected readonly mapService = inject(MapService);

  @Input({ required: true }) item!: TimelineItem;
  @Input() module: 'TS' | 'SA' | 'SE' = 'TS';
  @Input({ required: true }) currentDate!: string;

  @Output() readonly itemTapped = new EventEmitter<TimelineItem>();
  /** The button "About" was tapped, which only Service has. */
  @Output() readonly infoTapped = new EventEmitter<TimelineItem>();

  protected isReadOnly = false;
  protected disablePlayBtn = false;
  protected noCostCenterAvailable = false;
  protected card!: AgendaCard;
  /**
   * Ends the name of each button, such as ", Job #1004", so that a screen reader tells the buttons of the cards apart.
   */
  protected about = '';

  async ngOnChanges(): Promise<void> {
    const { item } = this;
    const { project } = item;
    this.card = this.getCard(item);
    this.about = `, ${item.activityName || this.card.reference}`;
    this.disablePlayBtn = this.currentDate !== formatDate();
    if (project instanceof SalesProject) {
      this.noCostCenterAvailable = !project.getProjectCostCenters().length;
      return;
    }
    const isReadOnly = await this.agendaTSService.isClosed(project);
    if (item === this.item) this.isReadOnly = isReadOnly;
  }

  private getCard(item: TimelineItem): AgendaCard {
    const { activityName, tarVEXId, project } = item;
    const kind = activityName ? 'Activity' : project.isQuote ? 'Quote' : 'Job';
    return {
      kind,
      id: tarVEXId,
      time: this.getTime(item),
      reference: this.translate.instant(kind) + (activityName ? '' : ` #${tarVEXId}`),
      icon: this.module === 'TS' ? activityName && 'time' : undefined,
      companyName: item.companyName,
      title: item.customerName || activityName || '',
      work: item.scheduledCostCenterName,
      siteName: siteNameOf(item),
      address: item.address,
      isDraft: project.draft,
    };
  }

  private getTime({ startTime, endTime, project }: TimelineItem): string {
    const format = this.agendaTSService.getTimeFormat();
    if (startTime) return [startTime, endTime!].map(time => this.dateTimeService.formatTime(time, format)).join(' - ');
    return project.dueDate ? `${this.translate.instant('Due')} ${formatDate(project.dueDate, 'DD/MM/YYYY')}` : '';
  }

  /** Opens the page of the project's times, which starts the recording. */
  protected startTimeblock(): Promise<void> {
    return this.openTimes({ startAuotmaticRecording: true });
  }

  protected endTimeblock(): Promise<void> {
    return this.openTimes({ endAuotmaticRecording: true });
  }

  protected async openPresentation(): Promise<void> {
    this.projectsService.project = this.item.project as SalesProject;
    await this.navController.navigateForward('/presentation');
  }

  protected openCustomerContacts(event: Event): Promise<void> {
    return this.contactInfoService.open(event, this.item.project);
  }

  private async openTimes(recording: object): Promise<void> {
    const { project: projectInfo, scheduleBlockId, schedule } = this.item;
    this.navParams.navParams = {
      projectInfo,
      scheduleBlockId,
      schedule,
      // The day of the agenda, not today: a recording may go on past midnight.
      currentDate: this.currentDate,
      page: '/timesheet-tabs',
      ...recording,
    };
    await this.navController.navigateForward('/project-times');
  }
}

const siteNameOf = ({ project, siteName, customerName, address }: TimelineItem): string =>
  tellingSiteName(project instanceof SalesProject ? project.siteDetails?.name : siteName, address, customerName);
