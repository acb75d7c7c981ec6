import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { AlertController } from '@ionic/angular/alert-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { forgottenLengthOf } from '../../../areas/time/forgotten-length';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { Schedule } from '../../../areas/time/schedule';
import { BlockTimes, CostCenterTime, ScheduleBlock } from '../../../areas/time/schedule-block';
import { SharedTimesService } from '../../../areas/time/shared-times.service';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { AlertService } from '../../../base/basics/alert.service';
import { LogService } from '../../../base/basics/log.service';
import { mergeNotes } from '../../../base/basics/notes';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { UserError } from '../../../base/basics/user-error';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { TechnicianSelectionService } from '../../../components/technician-selection/technician-selection.service';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { SplitTimeService } from './split-time/split-time.service';

/** How long a toast with two sentences stays, in milliseconds. */
const READING_TIME = 8000;

export const NOT_SAVED = translatable('This device could not save your times. Please try again.');

export const STILL_PLANNED = translatable('This visit is still planned. Once it is over, confirm it with “Done”.');

/** What can be done with the times on the page besides entering them. */
@Injectable()
export class ProjectTimesActions {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly alertController = inject(AlertController);
  private readonly alertService = inject(AlertService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly sharedTimes = inject(SharedTimesService);
  private readonly splitTimeService = inject(SplitTimeService);
  private readonly technicianSelection = inject(TechnicianSelectionService);
  private readonly timeSelectionUtils = inject(TimeSelectionUtils);
  private readonly times = inject(ProjectTimes);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly workNotesService = inject(WorkNotesService);

  /**
   * Where "Go to schedule" leads. This is read when the page opens, because other pages replace the parameters later.
   */
  private readonly rootPage = this.navParamsService.get('rootPage', '') || '/timesheet-tabs';
  private sheet?: HTMLIonActionSheetElement;

  /** "Done". What can't go into a schedule stays open, and the technician is told why. */
  async finish(block: ScheduleBlock): Promise<boolean> {
    if (!(await this.isMeant(block))) return false;
    const isSecondTap = block !== this.times.openBlock;
    try {
      await this.times.ProcessScheduleBlock(block);
      if (!isSecondTap && this.times.getPlan(block.id)) await this.tell(STILL_PLANNED);
      return true;
    } catch (error) {
      await this.tellFailure(error, NOT_SAVED);
      return false;
    }
  }

  /** Sets the times of a block that is recorded already. */
  async correct(times: BlockTimes, block: ScheduleBlock): Promise<void> {
    const before = block.asText();
    await this.times.newTimeSelected(times, block);
    const title = this.getDoubt(block);
    if (title && block.asText() !== before) await this.alertService.present({ title });
  }

  private async isMeant(block: ScheduleBlock): Promise<boolean> {
    const title = this.getDoubt(block);
    return !title || this.alertService.confirm({ title, proceedText: this.translate.instant('Done') });
  }

  /**
   * The question about time that is too long to be true: a recording was forgotten, or 11:30 was entered as "pm". There
   * is none about time that the office has planned.
   */
  private getDoubt({ hasChange, startTime, endTime }: ScheduleBlock): string | undefined {
    const length = hasChange && startTime && endTime ? forgottenLengthOf({ startTime, endTime }) : undefined;
    return (
      length && this.translate.instant('This recording is {{length}} long. Did you forget to stop it?', { length })
    );
  }

  /** Tells the technician why something has failed. `text` is shown if the error has no reason that he can read. */
  async tellFailure(error: unknown, text: string): Promise<void> {
    this.logService.err('[ProjectTimesPage]', error);
    const isExplained = error instanceof UserError;
    // A reason such as a missing signal may soon be untrue, so its toast closes by itself.
    await this.tell(isExplained ? error.message : text, !isExplained);
  }

  private async tell(text: string, isFailure = false): Promise<void> {
    const options = Object.assign(new ToastOptions(isFailure, 'bottom'), { duration: READING_TIME });
    await this.toastService.presentToast(this.translate.instant(text), options);
  }

  /** Asks what to do next after "Submit". `newBlock` opens another block on this page. */
  async actionSheetNext(isSaved: boolean, newBlock: () => void): Promise<void> {
    const news = [
      ...(isSaved ? [translatable('Recorded time has been saved.')] : []),
      ...(this.times.isToConfirm ? [STILL_PLANNED] : []),
    ];
    const { general, serviceAssets } = await this.securityGroupService.getUserSecurityGroup();
    const search = (projectType: string) => () => void this.navigateToProjectSearch(projectType);
    const entries: [isAllowed: unknown, text: string, handler: () => void][] = [
      [true, `${this.translate.instant('Add time for this')} ${this.translate.instant(this.times.kind)}`, newBlock],
      [general.allowJobSearch, this.translate.instant('Add time for another job'), search('job')],
      [true, this.translate.instant('Add time for another quote'), search('quote')],
      // The office can withhold activities by taking away either right.
      [
        general.createActivity && serviceAssets.allowCreateAssets,
        this.translate.instant('Add time for another activity'),
        search('activity'),
      ],
    ];
    const question = this.translate.instant('What would you like to do next?');
    this.sheet = await this.actionSheetController.create({
      mode: 'md',
      // A `subHeader` only shows below a header. Without news, the question is the header.
      ...(news.length
        ? {
            cssClass: isSaved ? 'success' : 'warning',
            header: news.map(text => this.translate.instant(text)).join(' '),
            subHeader: question,
          }
        : { header: question }),
      buttons: [
        ...entries.filter(([isAllowed]) => isAllowed).map(([, text, handler]) => ({ icon: 'add', text, handler })),
        {
          icon: 'chevron-forward',
          text: this.translate.instant('Go to schedule'),
          // The schedule needs no refresh from here, because it loads its day whenever it shows.
          handler: () => void this.navController.navigateRoot(this.rootPage),
        },
      ],
    });
    await this.sheet.present();
  }

  /** Called when the page is left. */
  async dismissSheet(): Promise<void> {
    await this.sheet?.dismiss();
  }

  /** Offers to split a saved block, or to record it for others, too. */
  async presentTimeblockMenu(block: ScheduleBlock): Promise<void> {
    const isOneStep = (block.hours ?? 0) * 60 <= this.timeSelectionUtils.scheduleFormat;
    const disabled = isOneStep || !this.times.projectInfo.isMultipleCostCenter();
    const buttons = [
      { text: 'Split time', htmlAttributes: { disabled }, handler: () => void this.openSplitTimeModal(block) },
    ];
    if (this.times.rights.duplicate)
      buttons.push({
        text: this.translate.instant('Duplicate time for technician/plant'),
        htmlAttributes: { disabled: false },
        handler: () => void this.selectDuplicateEmployees(block),
      });
    const header = this.translate.instant('Time block');
    const menu = await this.alertController.create({ cssClass: 'menu', header, buttons });
    await menu.present();
  }

  async openSplitTimeModal(block: ScheduleBlock): Promise<void> {
    const split = await this.splitTimeService.split(this.times, block, entry =>
      this.openWorkNotesModalFromOpenBlock(entry),
    );
    if (split) await this.times.addAndProcessScheduleBlock(split);
  }

  async selectDuplicateEmployees(block: ScheduleBlock): Promise<void> {
    const { isActivity, projectInfo } = this.times;
    const recordedBy = await this.userService.getEmployeeId();
    const options = { employeesSelected: block.employeeIds, companyId: projectInfo.companyId, isActivity, recordedBy };
    this.logService.log('[TimesForOthersLogs]', null, options);
    const chosen = await this.technicianSelection.select(options);
    this.logService.log('[TimesForOthersLogs]', null, chosen);
    if (!chosen) return;
    const submitted = chosen.filter(({ id }) => block.submittedFor?.includes(id));
    const ids = chosen.filter(one => !submitted.includes(one)).map(({ id }) => id);
    if (ids.join() !== block.employeeIds.join()) {
      block.employeeIds = ids;
      this.times.markEdited(block);
    }
    if (!submitted.length) return;
    const names = submitted.map(({ name }) => name).join(', ');
    const line = `${this.translate.instant('This time has already been submitted for:')} ${names}.`;
    const schedule = this.times.schedules.find(({ id }) => id === block.scheduleId);
    await this.sharedTimes.leadToOthers([line], block, projectInfo, schedule);
  }

  async openWorkNotesModal(schedule: Schedule): Promise<void> {
    if (this.times.isActivity) return this.openActivityNotesModalFromOpenBlock();
    const { associatedId, workOrderNotes } = schedule;
    await this.editNotes(associatedId, workOrderNotes, notes => {
      // The notes may have changed while they were edited: an answer to submitted time brings what the office has
      // written.
      schedule.workOrderNotes = mergeNotes(notes, [workOrderNotes ?? ''], schedule.workOrderNotes ?? '');
      return this.times.saveNotes(schedule);
    });
  }

  /**
   * Edits the notes on one cost centre of the open block. If that cost centre has no schedule on the day yet, the block
   * keeps the notes for the schedule that it will get.
   */
  async openWorkNotesModalFromOpenBlock(entry: CostCenterTime): Promise<void> {
    const { openBlock, schedules } = this.times;
    const schedule = schedules.find(({ associatedId }) => associatedId === entry.costCenterId);
    if (schedule) return this.openWorkNotesModal(schedule);
    await this.editNotes(entry.costCenterId, entry.workNotes, async notes => {
      entry.workNotes = notes;
      if (!openBlock?.costCenters?.includes(entry)) return;
      const card = await this.times.addCard(entry.costCenterId);
      if (!card) return this.times.markEdited(openBlock);
      card.workOrderNotes = notes;
      await this.times.saveNotes(card);
    });
  }

  async openActivityNotesModalFromOpenBlock(): Promise<void> {
    await this.editNotes(null, this.times.activityNotes, notes => this.times.setActivityNotes(notes));
  }

  /** Lets the technician change the notes of a cost centre, or of an activity, which has none. */
  private async editNotes(
    costCenterId: number | null,
    notes: string | null | undefined,
    change: (notes: string) => Promise<void>,
  ): Promise<void> {
    const { currentDate, isActivity, projectInfo } = this.times;
    const unsavedId = `times-notes ${projectInfo.tarVEXId} ${costCenterId} ${currentDate}`;
    const edited = await this.workNotesService.open({ notes, isActivity, unsavedId });
    if (edited?.notesHasChanged) await change(edited.notes);
  }

  private async navigateToProjectSearch(projectType: string): Promise<void> {
    const { currentDate, projectInfo } = this.times;
    this.navParamsService.navParams = {
      projectType,
      companyId: projectInfo.companyId,
      scheduleBlock: new ScheduleBlock(),
      currentDate,
      agendaDate: currentDate,
    };
    // A new address each time opens a new page.
    await this.navController.navigateForward(`/project-search/${Date.now()}`);
  }
}
