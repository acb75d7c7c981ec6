import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { UserService } from '../../base/server/user.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { choicesOf } from './block-choices';
import { cutOut } from './block-parts';
import { DiscardQuestionService } from './discard-question.service';
import { MissingProjectsService } from './missing-projects.service';
import { Schedule } from './schedule';
import { RunningBlock, ScheduleBlockTSService } from './schedule-block-ts.service';
import { SchedulesDbService } from './schedules-db.service';
import { StoppedRecording, StoppedRecordingsService } from './stopped-recordings.service';

/**
 * Starts, changes and ends the one recording that can run. Each write answers whether it was stored. If not, the
 * technician is told.
 */
@Injectable({ providedIn: 'root' })
export class RunningBlockActionsService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly discardQuestion = inject(DiscardQuestionService);
  private readonly logService = inject(LogService);
  private readonly missingProjects = inject(MissingProjectsService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly stoppedRecordings = inject(StoppedRecordingsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /**
   * Whether another recording may begin. If one is running, the technician decides. Before he goes to it, `leave` may
   * keep him here.
   */
  async makeWay(leave: () => Promise<boolean> = async () => true): Promise<boolean> {
    if (!(await this.scheduleBlockTSService.read())) return true;
    const icon = 'chevron-forward';
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      cssClass: 'warning',
      header: this.translate.instant('Time block is already running.'),
      subHeader: this.translate.instant('What would you like to do next?'),
      buttons: [
        { icon, text: this.translate.instant('Go to running time block'), role: 'open' },
        { icon, text: this.translate.instant('Discard running time block'), role: 'discard' },
        { icon, text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    const { role } = await sheet.onDidDismiss();
    if (role === 'open' && (await leave())) await this.openRunningBlock();
    return role === 'discard' && this.discardQuestion.ask();
  }

  start(running: RunningBlock): Promise<boolean> {
    return this.write(this.scheduleBlockTSService.store(running));
  }

  change(fields: Partial<RunningBlock>): Promise<boolean> {
    return this.write(this.scheduleBlockTSService.mutate(running => ({ ...running, ...fields })));
  }

  /** Ends the recording. Its time stays stored until it is submitted or discarded. */
  stop(recording: StoppedRecording): Promise<boolean> {
    const keeping = this.keepTravel(recording).then(() => this.stoppedRecordings.keep(recording));
    return this.write(keeping.then(() => this.scheduleBlockTSService.delete()));
  }

  /**
   * Keeps the travel before work that was recorded in Service. It may be stored only with the recording, which is about
   * to be deleted. Where the start of the work was moved back, the travel gets shorter.
   */
  private async keepTravel(work: StoppedRecording): Promise<void> {
    const running = await this.scheduleBlockTSService.read();
    if (!running?.schedule) return;
    const card = new Schedule(running.schedule);
    const stored = await this.schedulesDbService.getSchedulesByDate(card.date);
    const known = stored.find(schedule => schedule.getKey() === card.getKey())?.jobcardBlocks ?? [];
    const travels = card.jobcardBlocks.filter(travel => !known.some(block => block.isSameTime(travel)));
    for (const travel of travels.flatMap(one => cutOut(one, work)))
      await this.stoppedRecordings.keep({
        id: travel.id,
        date: card.date,
        startTime: travel.startTime!,
        endTime: travel.endTime!,
        projectInfo: running.projectInfo ?? null,
        choices: choicesOf(travel),
      });
  }

  /** Corrects the start and the end of a recording that has stopped, or of typed time that is kept like one. */
  correct(id: string, { startTime, endTime }: Record<'startTime' | 'endTime', string | null>): Promise<boolean> {
    return this.write(this.stoppedRecordings.change(id, { startTime: startTime!, endTime: endTime! }));
  }

  /** Keeps typed time that has no job yet. Once there is a job, the page of its times does that. */
  keepTyped(typed: StoppedRecording): Promise<boolean> {
    return this.write(this.stoppedRecordings.keepTyped(typed));
  }

  discard(id: string, isRunning: boolean): Promise<boolean> {
    const discarding = this.stoppedRecordings.deleteById(id);
    return this.write(isRunning ? discarding.then(() => this.scheduleBlockTSService.delete()) : discarding);
  }

  async write(change: Promise<void>): Promise<boolean> {
    try {
      await change;
      return true;
    } catch (error) {
      // `false` means that there was no position, although the company insists on one. Nothing has changed, and the
      // technician knows why.
      if (error === false) return false;
      this.logService.err('The running time block could not be stored', error);
      const text = this.translate.instant(
        'The recording could not be stored on this device. Please check its free space.',
      );
      await this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
      return false;
    }
  }

  /** Opens the card of the running recording, with the agenda of Service beneath it, or else the page of its times. */
  async openRunningBlock(isAgendaShown = false): Promise<void> {
    const running = await this.scheduleBlockTSService.getDbData();
    if (!running) return;
    if (running.schedule) {
      const card = await this.prepareCard(running);
      if (isAgendaShown) return void (await this.navController.navigateForward(card));
      this.navParamsService.navParams['navToOtherPage'] = card;
      return void (await this.navController.navigateRoot('/service-tabs'));
    }
    const { date: currentDate } = running;
    const projectInfo = running.projectInfo && (await this.missingProjects.getStored(running.projectInfo));
    this.navParamsService.navParams = this.userService.isServiceModule
      ? { projectInfo, currentDate, page: '/service-tabs', moduleName: 'SE' }
      : { projectInfo, currentDate, page: '/timesheet-tabs' };
    // Each address is new, so that a new page is created.
    const address = projectInfo ? `/project-times/${projectInfo['tarVEXId']}-${Date.now()}` : '/schedule-block';
    await this.navController.navigateForward(address);
  }

  /** Hands over what the card of the recording needs, and gives the address of that card. */
  private async prepareCard({ projectInfo: record, schedule, scheduleBlockId }: RunningBlock): Promise<string> {
    const projectInfo = await this.missingProjects.getStored(record!);
    await this.projectTables.for(projectInfo).checkAndSave(projectInfo);
    const { associatedId, date: currentDate } = schedule!;
    const costCenter = projectInfo.getCostCenterById(associatedId);
    this.navParamsService.navParams = {
      projectInfo,
      schedule: new Schedule(schedule!),
      costCenter,
      currentDate,
      scheduleBlockId,
      isRunningTimerClicked: true,
    };
    return `/service-${projectInfo.isQuote ? 'quote' : 'job'}-cards/${associatedId}`;
  }
}
