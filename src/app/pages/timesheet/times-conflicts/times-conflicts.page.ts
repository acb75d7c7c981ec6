import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewDidEnter } from '@ionic/angular';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { DayTime, DayTimesService } from '../../../areas/agenda/day-times.service';
import { SCHEDULE_ACTIVITY } from '../../../areas/time/schedule';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { UserService } from '../../../base/server/user.service';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { DiscardTimeService } from '../times/discard-time.service';

/** Lists blocks that overlap, so that the technician can correct or discard them until none does. */
@Component({
  selector: 'page-times-conflicts',
  templateUrl: './times-conflicts.page.html',
  styleUrl: './times-conflicts.page.scss',
  imports: [IonBackButton, IonButton, IonButtons, IonCard, IonContent, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimesConflictsPage implements OnInit, ViewDidEnter {
  private readonly dayTimesService = inject(DayTimesService);
  private readonly discardTimeService = inject(DiscardTimeService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly toastService = inject(ToastService);
  private readonly userService = inject(UserService);
  private readonly workNotesService = inject(WorkNotesService);

  private readonly currentDate = this.navParams.get<string>('currentDate');
  finalConflicts = this.navParams.get<DayTime[]>('conflicts');

  protected readonly SCHEDULE_ACTIVITY = SCHEDULE_ACTIVITY;
  /**
   * The ids of the day's blocks that were not part of the conflict. Any other block was part of it, or comes from an
   * edit made here.
   */
  private others: string[] = [];
  private test?: Promise<void>;

  constructor() {
    // The page that publishes this event still lies over this one. So this page only closes when it shows again.
    inject(EventService)
      .events.UPDATED_SCHEDULES.pipe(takeUntilDestroyed())
      .subscribe(() => (this.test = this.testAgain()));
  }

  async ngOnInit(): Promise<void> {
    const ids = this.finalConflicts.map(({ scheduleBlockId }) => scheduleBlockId);
    const times = await this.dayTimesService.getTimes(this.currentDate);
    this.others = times.flatMap(({ scheduleBlockId: id }) => (ids.includes(id) ? [] : id));
  }

  async ionViewDidEnter(): Promise<void> {
    if (!this.test) return;
    await this.test;
    await this.closeIfSolved();
  }

  protected async openProject({ project: projectInfo, scheduleBlockId, schedule }: DayTime): Promise<void> {
    this.navParams.navParams = {
      projectInfo,
      scheduleBlockId,
      schedule,
      isConflictEditing: true,
      moduleName: await this.userService.getCurrentModule('TS'),
      currentDate: this.currentDate,
    };
    await this.navController.navigateForward('/project-times');
  }

  protected async openWorkNotesModal({ scheduleType, schedule }: DayTime): Promise<void> {
    const isActivity = scheduleType === SCHEDULE_ACTIVITY;
    const notes = isActivity ? schedule.scheduleNotes : schedule.workOrderNotes;
    await this.workNotesService.open({ notes, isActivity, isReadOnly: true });
  }

  protected onConfirmDiscard(time: DayTime): Promise<void> {
    return this.discardTimeService.onConfirmDiscard(time, async () => {
      await this.testAgain();
      await this.closeIfSolved();
    });
  }

  /** Looks for conflicts again, because an edit may have led to a new one. */
  private async testAgain(): Promise<void> {
    const times = await this.dayTimesService.getTimes(this.currentDate);
    const own = times.filter(({ scheduleBlockId }) => !this.others.includes(scheduleBlockId));
    this.finalConflicts = times.filter(
      ({ conflictId }) => conflictId && own.some(time => time.conflictId === conflictId),
    );
  }

  private async closeIfSolved(): Promise<void> {
    if (this.finalConflicts.length) return;
    void this.toastService.presentToast('Conflict has been solved', new ToastOptions(false, 'bottom'));
    await this.navController.pop();
  }
}
