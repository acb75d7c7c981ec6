import { SlicePipe } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  OnDestroy,
  OnInit,
  Output,
  SimpleChanges,
  inject,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';
import { Subscription, interval } from 'rxjs';
import { ProjectTS } from '../../areas/projects/project-ts';
import { BlockChoices, choicesOf } from '../../areas/time/block-choices';
import { dayOf } from '../../areas/time/block-parts';
import { DiscardQuestionService } from '../../areas/time/discard-question.service';
import { RunningBlockActionsService } from '../../areas/time/running-block-actions.service';
import { ScheduleBlock } from '../../areas/time/schedule-block';
import { RunningBlock, ScheduleBlockTSService, nowFor } from '../../areas/time/schedule-block-ts.service';
import { StoppedRecordingsService } from '../../areas/time/stopped-recordings.service';
import { TimeSelectionUtils, endOn, minutesOf } from '../../areas/time/time-selection-utils.service';
import { DateTimeService } from '../../base/basics/date-time.service';
import { addDays, formatDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { AnimateDirective } from '../animate/animate.directive';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { BlockTimesComponent } from './block-times.component';
import { TimeSpan } from './manual-time-entry.component';
import { TimeFieldComponent } from './time-field.component';

/** Times as "YYYY-MM-DD HH:mm", or null if there is none yet. */
export interface EnteredTimes {
  /** The date of the start. A recording can end on a later one. */
  currentDate: string;
  startTime: string | null;
  endTime: string | null;
}

type EntryMode = 'Manual' | 'Recording' | 'Neither';

/** Records the time of a block, or lets the technician enter it. The page puts the time into the block. */
@Component({
  selector: 'timeselection',
  templateUrl: './time-selection.component.html',
  styleUrl: './time-selection.component.scss',
  imports: [
    AnimateDirective,
    BlockTimesComponent,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    PreventDoubleClickDirective,
    SlicePipe,
    TimeFieldComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimeSelectionComponent implements OnChanges, OnInit, OnDestroy {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly discardQuestion = inject(DiscardQuestionService);
  private readonly eventService = inject(EventService);
  private readonly runningBlockActions = inject(RunningBlockActionsService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly stoppedRecordings = inject(StoppedRecordingsService);
  private readonly timeSelectionUtils = inject(TimeSelectionUtils);

  @Input() projectInfo?: ProjectTS | null;
  /** The company for which the time will be, while there is no project yet. */
  @Input() companyId?: number;
  /** Whether this is used in Timesheet. In Service, it always opens with times to enter. */
  @Input() isTimesheet = true;
  @Input() scheduleBlock?: ScheduleBlock | null;
  @Input() currentDate = formatDate();
  @Input() isActivity = false;
  @Input() startAuotmaticRecording = false;
  @Input() endAuotmaticRecording = false;

  /** The times of a block that has a project. */
  @Output() readonly saveTimes = new EventEmitter<EnteredTimes & { projectTimeHasEdits: boolean }>();
  /** The times of a block that has no project yet. */
  @Output() readonly createNewSchedule = new EventEmitter<EnteredTimes & { isRecording: boolean }>();
  @Output() readonly deleteTimeBlock = new EventEmitter<void>();

  /** What shows: times to enter, a recording, or the choice between the two. Undefined until that is known. */
  protected mode?: EntryMode;
  protected canRecord = false;
  protected minuteValues = '';
  protected times!: EnteredTimes;
  /** Whether the time goes past midnight. An end that isn't after the start is then on the next day. */
  protected isOvernight = false;
  protected recordedTime = '';

  /**
   * The id under which the recording is kept. A page without a block takes it over from the recording that it shows.
   */
  private blockId!: string;
  private running?: RunningBlock;
  private clock?: Subscription;
  private readonly subscriptions = new Subscription();

  async ngOnInit(): Promise<void> {
    const { EVENT_TIMESHEET_IS_RECORDING_CHANGE } = this.eventService.events;
    this.subscriptions.add(EVENT_TIMESHEET_IS_RECORDING_CHANGE.subscribe(() => void this.checkRecording()));
    this.canRecord = this.currentDate === formatDate();
    this.blockId = this.scheduleBlock?.id ?? crypto.randomUUID();
    await this.loadSteps();
    await this.open();
  }

  async ngOnChanges({ companyId }: SimpleChanges): Promise<void> {
    if (companyId && !companyId.firstChange) await this.loadSteps();
  }

  ngOnDestroy(): void {
    this.subscriptions.unsubscribe();
  }

  protected show(mode: EntryMode, times: Partial<EnteredTimes> = {}): void {
    this.clock?.unsubscribe();
    this.mode = mode;
    this.times = { currentDate: this.currentDate, startTime: null, endTime: null, ...times };
    const { currentDate, startTime, endTime } = this.times;
    this.isOvernight = !!endTime && endTime > endOn(currentDate, '00:00');
    this.recordedTime = startTime && endTime ? this.dateTimeService.recordedTime(startTime, endTime) : '0:00:00';
  }

  protected setTimes({ startTime, endTime }: TimeSpan): void {
    const { currentDate } = this.times;
    this.show('Manual', {
      currentDate,
      startTime: startTime && `${currentDate} ${startTime}`,
      endTime: endTime && this.endAt(endTime, startTime),
    });
    this.tell(true);
    const { blockId: id, projectInfo, times } = this;
    if (!projectInfo && times.startTime && times.endTime)
      void this.runningBlockActions.keepTyped({
        id,
        date: currentDate,
        startTime: times.startTime,
        endTime: times.endTime,
        projectInfo: null,
      });
    // Corrects time that is already stored. New time for a job is stored on the page of the job's times.
    else void this.runningBlockActions.correct(id, times);
  }

  protected async record(): Promise<boolean> {
    const running = await this.startRecording();
    if (running) this.showRecording(running);
    return !!running;
  }

  protected async moveStart(time: string): Promise<void> {
    if (time === timeOfDay(this.times.startTime!)) return;
    const startTime = this.startAt(time);
    const currentDate = dayOf(startTime);
    Object.assign(this.times, { currentDate, startTime });
    this.tell(false);
    // Work that began in Service stays with its card. Any other recording belongs to the day of its start.
    await this.runningBlockActions.change(this.running!.schedule ? { startTime } : { startTime, date: currentDate });
  }

  protected async stop(chosenEnd?: string): Promise<void> {
    const { currentDate } = this.times;
    const start = timeOfDay(this.times.startTime!);
    const end = chosenEnd ? this.endAt(chosenEnd, start) : this.timeSelectionUtils.roundedEnd(nowFor(this.running!));
    const earliest = endOn(currentDate, this.timeSelectionUtils.endAfter(start));
    this.show('Manual', { ...this.times, endTime: end > earliest ? end : earliest });
    if (!chosenEnd) this.recordedTime = this.getRecordedTime();
    this.tell(true);
    const { startTime, endTime } = this.times as Record<'startTime' | 'endTime', string>;
    const projectInfo = this.projectInfo ?? null;
    const times = { date: currentDate, startTime, endTime };
    await this.runningBlockActions.stop({ id: this.blockId, ...times, projectInfo, choices: this.getChoices() });
  }

  protected async confirmDiscard(): Promise<void> {
    if (await this.discardQuestion.ask()) await this.discard();
  }

  private async discard(): Promise<void> {
    const wasRecording = this.mode === 'Recording';
    this.show('Neither');
    this.deleteTimeBlock.emit();
    await this.runningBlockActions.discard(this.blockId, wasRecording);
  }

  private async loadSteps(): Promise<void> {
    await this.timeSelectionUtils.initialiseBaseTime(this.projectInfo, this.companyId);
    const companyId = await this.timeSelectionUtils.getCompanyId(this.projectInfo, this.companyId);
    this.minuteValues = await this.scheduleBlockTSService.getMinuteValues(companyId);
  }

  /**
   * Begins or ends a recording if the page was opened for that. Otherwise shows what runs, or what was entered before.
   */
  private async open(): Promise<void> {
    if (!this.isTimesheet)
      return this.show('Manual', { startTime: `${this.currentDate} ${this.timeSelectionUtils.roundedNow()}` });

    const running = await this.scheduleBlockTSService.getDbData();
    if (this.subscriptions.closed) return;
    const isFirst = !this.timeSelectionUtils.hasOpened;
    this.timeSelectionUtils.hasOpened = true;
    const isOurs = !!running && this.isOfThisBlock(running);
    if (isFirst && this.startAuotmaticRecording && !isOurs) {
      if (!(await this.record())) this.show('Neither');
      return;
    }
    // A page without a block shows whatever runs.
    if (running && (isOurs || !this.scheduleBlock?.id)) {
      this.showRecording(running);
      if (isFirst && this.endAuotmaticRecording && isOurs) await this.stop();
      // After a restart of the app, the block has another local id, which the recording must get.
      else if (isOurs) await this.runningBlockActions.change({ scheduleBlockId: this.blockId });
      return;
    }
    if (!this.scheduleBlock && !this.projectInfo && (await this.showStopped())) return;
    this.showEntered();
  }

  private isOfThisBlock(running: RunningBlock): boolean {
    const { startTime, endTime } = this.scheduleBlock ?? {};
    // A block with an end is not being recorded: it was typed, or recorded earlier.
    if (endTime) return false;
    // A block with only a start may be what is being recorded, or the gap after the last block of a day.
    if (startTime && (running.scheduleBlockId ?? this.blockId) !== this.blockId) return false;
    return this.scheduleBlockTSService.isScheduleBlockRunning(running, this.projectInfo, this.currentDate);
  }

  private showEntered(): void {
    const { startTime = null, endTime = null } = this.scheduleBlock ?? {};
    this.show(startTime || endTime ? 'Manual' : 'Neither', {
      startTime,
      // The server may write an end at midnight with the date of the block instead of the next day.
      endTime: endTime === `${this.currentDate} 00:00` ? endOn(this.currentDate, '00:00') : endTime,
    });
  }

  private async startRecording(): Promise<RunningBlock | undefined> {
    if (!this.canRecord || !(await this.runningBlockActions.makeWay())) return undefined;
    // If the page was left open overnight, it still has the day before.
    const date = formatDate();
    const running: RunningBlock = {
      date,
      startTime: this.timeSelectionUtils.roundedNow(),
      actualStartDate: date,
      actualStartTime: formatDate(null, 'HH:mm:ss'),
      zone: formatDate(null, 'Z'),
      isEnded: false,
      // The agenda of Service shows only recordings with this flag. Of those that begin here, it shows the ones of
      // activities.
      isServiceModule: this.isActivity,
      projectInfo: this.projectInfo ?? null,
      scheduleBlockId: this.blockId,
      choices: this.getChoices(),
    };
    return (await this.runningBlockActions.start(running)) ? running : undefined;
  }

  private getChoices(): BlockChoices | undefined {
    return this.scheduleBlock ? choicesOf(this.scheduleBlock) : undefined;
  }

  private showRecording(running: RunningBlock): void {
    const startTime = this.dateTimeService.convertDateAndTimeToDateTime(running.date!, running.startTime)!;
    if (!this.scheduleBlock) this.blockId = running.scheduleBlockId ?? this.blockId;
    this.show('Recording', { currentDate: dayOf(startTime), startTime });
    this.running = running;
    this.clock = interval(1000).subscribe(() => this.count());
    this.subscriptions.add(this.clock);
    this.count();
    this.tell(false);
  }

  /** Shows time of this day that still has no project. False if there is none. */
  private async showStopped(): Promise<boolean> {
    const stopped = (await this.stoppedRecordings.get()).find(
      ({ date, projectInfo }) => date === this.currentDate && !projectInfo,
    );
    if (!stopped) return false;
    const { id, startTime, endTime } = stopped;
    this.blockId = id;
    this.show('Manual', { startTime, endTime });
    this.tell(false);
    return true;
  }

  /** Stops showing a recording that another page has ended. */
  private async checkRecording(): Promise<void> {
    if (this.mode !== 'Recording') return;
    const running = await this.scheduleBlockTSService.getDbData();
    if (this.mode === 'Recording' && running?.actualStartTime !== this.running!.actualStartTime) this.show('Neither');
  }

  private count(): void {
    this.recordedTime = this.getRecordedTime();
    this.isOvernight = formatDate() > this.times.currentDate;
  }

  private getRecordedTime(): string {
    const { date, actualStartDate = date, actualStartTime, zone = '' } = this.running!;
    return this.dateTimeService.recordedTime(`${actualStartDate} ${actualStartTime}${zone}`, null);
  }

  /**
   * A start that is moved to another time of day, with its date. If that is 18 hours or more from the actual start, it
   * has crossed midnight.
   */
  private startAt(time: string): string {
    const { actualStartDate, actualStartTime } = this.running!;
    const hours = (minutesOf(time) - minutesOf(actualStartTime!)) / 60;
    return `${addDays(actualStartDate!, -Math.trunc(hours / 18))} ${time}`;
  }

  /** An end with its date: the next day, if the end isn't after the start. */
  private endAt(time: string, start: string | null): string {
    const { currentDate } = this.times;
    const isSameDay = this.timeSelectionUtils.isTimeValid(start, time);
    return isSameDay ? endOn(currentDate, time) : `${formatDate(endOn(currentDate, '00:00'))} ${time}`;
  }

  private tell(projectTimeHasEdits: boolean): void {
    if (this.projectInfo) this.saveTimes.emit({ ...this.times, projectTimeHasEdits });
    else this.createNewSchedule.emit({ ...this.times, isRecording: this.mode === 'Recording' });
  }
}

const timeOfDay = (time: string) => time.slice(-'HH:mm'.length);
