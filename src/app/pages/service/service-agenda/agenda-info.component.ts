import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { AgendaItemTS } from '../../../areas/agenda/agenda-item-ts';
import { AgendaTSService } from '../../../areas/agenda/agenda-ts.service';
import { MobileStatusName } from '../../../areas/company/mobile-status';
import { ProjectStatusService } from '../../../areas/company/project-status.service';
import { TimesheetEmployeesService } from '../../../areas/company/timesheet-employees.service';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { RunningBlockActionsService } from '../../../areas/time/running-block-actions.service';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { translatable } from '../../../base/basics/translatable';
import { UserService } from '../../../base/server/user.service';
import { ContactInfoComponent } from '../../../components/app-contact-info/contact-info.component';
import { MapService } from '../../../components/app-selection-map/map.service';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { WorkOpenerService } from './work-opener.service';

interface Status {
  label: string;
  name: string;
  color?: string;
}

/** More about a job or quote of the agenda. It closes with the address that the agenda then opens. */
@Component({
  selector: 'agenda-info',
  templateUrl: './agenda-info.component.html',
  styleUrl: './agenda-info.component.scss',
  imports: [
    ContactInfoComponent,
    IonButton,
    IonItem,
    IonLabel,
    IonList,
    IonSegment,
    IonSegmentButton,
    PreventDoubleClickDirective,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AgendaInfoComponent implements OnInit {
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly employeesService = inject(TimesheetEmployeesService);
  private readonly eventService = inject(EventService);
  private readonly mapService = inject(MapService);
  private readonly popoverController = inject(PopoverController);
  private readonly projectStatusService = inject(ProjectStatusService);
  private readonly runningBlockActions = inject(RunningBlockActionsService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly userService = inject(UserService);
  private readonly workNotesService = inject(WorkNotesService);
  private readonly workOpener = inject(WorkOpenerService);

  @Input({ required: true }) item!: AgendaItemTS;
  /** The day that the agenda shows. */
  @Input({ required: true }) currentDate!: string;

  protected contentSegments: 'about' | 'contacts' = 'about';
  protected contacts!: ReturnType<AgendaTSService['getContactDetails']>;
  protected statuses: Status[] = [];
  protected dueDate = '';
  protected employeeName = '';
  protected notes: { title: string; text: string }[] = [];
  protected isReadOnly = true;
  protected canTravel = false;

  async ngOnInit(): Promise<void> {
    const { project, schedule } = this.item;
    this.contacts = this.agendaTSService.getContactDetails(project);
    this.dueDate = project.dueDate ? formatDate(project.dueDate, 'DD/MM/YYYY') : '';
    this.notes = [
      {
        title: project.isQuote ? translatable('Quote description') : translatable('Job description'),
        text: project.notes,
      },
      {
        title: translatable('Cost centre description'),
        text: project.getCostCenterNote(schedule?.associatedId) ?? '',
      },
    ].filter(({ text }) => text);
    this.statuses = await this.getStatuses();
    this.employeeName = await this.getOtherTechnician();
    this.isReadOnly = await this.agendaTSService.isClosed(project);
    this.canTravel =
      !!schedule &&
      !this.isReadOnly &&
      this.currentDate === formatDate() &&
      !(await this.scheduleBlockTSService.onIsRecording());
  }

  private async getStatuses(): Promise<Status[]> {
    const { project, schedule } = this.item;
    const status = (await this.projectStatusService.loadData()).find(({ tarVEXId }) => tarVEXId === project.status);
    const projectStatus = {
      label: project.isQuote ? translatable('Quote status') : translatable('Job status'),
      name: status?.name ?? MobileStatusName.NotStarted,
      color: status?.color,
    };
    const [costCenter, ...others] = project.getCostCenters();
    // Each cost centre has a mobile status of its own, so there is no single one to show.
    if (!schedule && others.length) return [projectStatus];
    const of = [project, schedule, schedule ? null : costCenter, this.currentDate] as const;
    const mobileStatus = {
      label: translatable('Mobile status'),
      name: (await this.agendaTSService.getMobileStatusName(...of)) ?? MobileStatusName.NotStarted,
      color: await this.agendaTSService.getMobileStatusColor(...of),
    };
    return [mobileStatus, projectStatus];
  }

  private async getOtherTechnician(): Promise<string> {
    const { technicianId } = this.item.project;
    if (!technicianId || technicianId === (await this.userService.getEmployeeId())) return '';
    return (await this.employeesService.getBytarVEXId(technicianId))?.name ?? '';
  }

  protected async openNote({ title, text: notes }: { title: string; text: string }): Promise<void> {
    await this.workNotesService.open({ notes, title, isReadOnly: true });
  }

  /**
   * Opens the job or quote. If the agenda shows another day than today, the technician first chooses the day for a job,
   * but not for a quote.
   */
  protected async openProject(): Promise<void> {
    const { item, currentDate } = this;
    const address = await this.workOpener.prepare(item, currentDate, !item.project.isQuote);
    if (address) await this.popoverController.dismiss(address);
  }

  protected async startTravelAndNavigate(): Promise<void> {
    const { address, project, schedule, scheduleBlockId } = this.item;
    const travel = this.timeTravelService.startTravel(project, schedule!, { date: this.currentDate, scheduleBlockId });
    if (!(await this.runningBlockActions.write(travel))) return;
    await this.popoverController.dismiss();
    this.eventService.publish('EVENT_SERVICE_REFRESH_AGENDA');
    if (address) await this.mapService.openMap(address);
  }
}
