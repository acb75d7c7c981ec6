/*
 * Copies the fields of one task into page state, lets the controls change that copy, and writes it
 * back on "Done" or when the user chooses to save before opening the prerequisite. `loadTask`
 * fills the state, both at the start and when the page switches to the prerequisite. The handlers
 * touch only the copy and set `hasEdits`, which decides whether leaving needs a question first.
 * `saveAndSubmit` stores the copy locally and then starts a sync without waiting for it, so a
 * finished save doesn't depend on the network.
 */
import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRange } from '@ionic/angular/ion-range';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { Task } from '../../../areas/tasks/task';
import { TasksAPIService } from '../../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../../areas/tasks/tasks-db.service';
import { CLOSED_STATUS_ID, TasksService } from '../../../areas/tasks/tasks.service';
import { AlertService } from '../../../base/basics/alert.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { UserService } from '../../../base/server/user.service';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { DatepickerButtonComponent } from '../../../components/datepicker-button/datepicker-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

/**
 * One task of a job or quote. The technician changes how far it is, and can open the task that has to be done before
 * it.
 */
@Component({
  selector: 'app-task-details',
  templateUrl: './task-details.page.html',
  styleUrl: './task-details.page.scss',
  imports: [
    AttachmentButtonComponent,
    DatePipe,
    DatepickerButtonComponent,
    IonButton,
    IonChip,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRange,
    IonSelect,
    IonSelectOption,
    IonToggle,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaskDetailsPage implements OnInit {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly alertService = inject(AlertService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly tasksAPIService = inject(TasksAPIService);
  private readonly tasksDBService = inject(TasksDBService);
  private readonly tasksService = inject(TasksService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly workNotesService = inject(WorkNotesService);

  /**
   * Read while the page is constructed, so whoever opens it sets the parameters before navigating.
   */
  private readonly page = this.navParamsService.get<string>('page');
  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  protected readonly statuses = this.tasksService.Statuses;

  /**
   * The record as it was opened. It is undefined until `loadTask` has finished, and the handlers
   * rely on it being there. They compare the entered status and date with it to detect edits.
   */
  protected task?: Task;
  protected title = '';
  /**
   * Once true, this stays true until `loadTask` resets it. Choosing the old status again doesn't
   * clear it.
   */
  protected hasEdits = false;

  protected statusID: number | null = null;
  /** How much of the task is done, in percent. */
  protected progress = 0;
  protected description = '';
  protected notes = '';
  /**
   * The state of the switch, kept apart from the date. It can be on while the date is null, namely
   * when a task is closed before its prerequisite.
   */
  protected setCompletion = false;
  /** The day of completion as `DD MMM YYYY`. */
  protected completionDate: string | null = null;

  /**
   * Undefined if the task has no prerequisite, but also if the prerequisite isn't found in the
   * database. The flag below tells the two apart: it is true in the first case and false in the
   * second.
   */
  protected prerequisiteTask?: Task;
  protected isPrerequisiteTaskCompleted = true;
  protected isPrerequisiteEditable = false;

  ngOnInit(): Promise<void> {
    return this.loadTask(this.navParamsService.get<Task>('task'));
  }

  /**
   * The prerequisite is awaited first. The fields below are then set without a pause, so values of
   * the previous task and the new one don't mix on the page.
   */
  private async loadTask(task: Task): Promise<void> {
    await this.loadPrerequisite(task);
    const { tarVEXId, subject, statusID, progress, description, notes, completedDate } = task;
    this.task = task;
    // Task 12 is shown as "Task #12" in the user's language. A task that has no number from the
    // server yet shows its subject.
    this.title = tarVEXId ? `${this.translate.instant('Task')} #${tarVEXId}` : subject;
    this.statusID = statusID;
    this.progress = progress ?? 0;
    this.description = description;
    this.notes = notes;
    // The stored `2025-02-03` becomes `03 Feb 2025` here, and `saveAndSubmit` turns it back.
    this.completionDate = this.dateTimeService.formatDatePicker(completedDate);
    this.setCompletion = !!this.completionDate;
    this.hasEdits = false;
  }

  /**
   * Both reads come before the assignments, so the three prerequisite fields change together.
   */
  private async loadPrerequisite({ prerequisiteID, projectID }: Task): Promise<void> {
    const prerequisite = prerequisiteID ? await this.tasksDBService.getBytarVEXId(prerequisiteID) : undefined;
    const employeeID = await this.userService.getEmployeeId();
    this.prerequisiteTask = prerequisite;
    // A prerequisite that is named but can't be found counts as not completed, so `updateStatus`
    // then sets no date.
    this.isPrerequisiteTaskCompleted =
      !prerequisiteID || (!!prerequisite && this.tasksService.isClosedStatus(prerequisite.statusID));
    // The prerequisite has to belong to the same project and be assigned to the user. Without a
    // record the second condition fails, so the result is false.
    this.isPrerequisiteEditable =
      prerequisite?.projectID === projectID && !!prerequisite?.assignedEmpIDs.includes(employeeID!);
  }

  /**
   * A closed status brings the other fields along: changing 5 to 8 on 3 February 2025 sets 100
   * percent, the switch and `03 Feb 2025`. An open status leaves progress and date as they are.
   */
  protected updateStatus(statusID: number): void {
    this.statusID = statusID;
    this.hasEdits ||= statusID !== this.task!.statusID;
    if (!this.tasksService.isClosedStatus(statusID)) return;
    this.progress = 100;
    this.setCompletion = true;
    // A date that is already there is kept. While the prerequisite is open, the task can be closed
    // but gets no date from here.
    if (this.isPrerequisiteTaskCompleted) this.completionDate ??= this.today;
  }

  /**
   * Switching on fills in what is missing for a completed task. Switching off takes away the date
   * and leaves status and progress alone.
   */
  protected onSetCompletion(isCompleted: boolean): void {
    const { completedDate, statusID } = this.task!;
    this.setCompletion = isCompleted;
    if (isCompleted) {
      this.progress = 100;
      this.completionDate ??= this.today;
      // Both the stored and the currently chosen status are looked at. A task with status 9, if
      // that counts as closed, keeps it instead of being moved to `CLOSED_STATUS_ID`.
      const isClosed = [statusID, this.statusID].some(id => this.tasksService.isClosedStatus(id));
      if (!completedDate && !isClosed) this.statusID = CLOSED_STATUS_ID;
    } else this.completionDate = null;
    // Both sides are in the picker's format and can be compared as text. Switching on a task that
    // still has its stored date is therefore no edit.
    this.hasEdits ||= this.completionDate !== this.dateTimeService.formatDatePicker(completedDate);
  }

  protected setCompletionDate(date: string | null): void {
    this.completionDate = date;
    this.hasEdits = true;
  }

  protected setProgress(progress: unknown): void {
    // An `ion-range` value can be a number or, with two knobs, a pair. The conversion fits the
    // single knob; a pair would become NaN.
    this.progress = Number(progress);
    this.hasEdits = true;
  }

  /**
   * `field` selects which text is passed to the editor and which one takes the result. The new
   * text stays on the page until the task is saved. Closing the editor without a change leaves
   * `hasEdits` alone.
   */
  protected async edit(field: 'description' | 'notes', title: string): Promise<void> {
    const result = await this.workNotesService.open({ project: this.task, notes: this[field], title });
    if (!result?.notesHasChanged) return;
    this[field] = result.notes;
    this.hasEdits = true;
  }

  protected async done(): Promise<void> {
    if (await this.saveAndSubmit()) await this.navController.navigateBack(this.page);
  }

  /** Stores the changes and sends them. False if they can't be stored: they stay on the page then. */
  private async saveAndSubmit(): Promise<boolean> {
    // The values are taken before the first await, so what is stored is the state at the moment of
    // the call.
    const { completionDate, description, notes, progress, statusID } = this;
    await this.loadingService.present({ content: this.translate.instant('Updating task...') });
    try {
      // A null date is passed on as null, which removes a stored date. The status name is looked
      // up by its id; if the list doesn't contain that id, the task keeps its former name.
      await this.tasksDBService.saveChanges(this.task!, {
        completedDate: completionDate && this.dateTimeService.convertToDBdateFormat(completionDate),
        description,
        notes,
        progress,
        statusID,
        status: this.statuses.find(({ id }) => id === statusID)?.status ?? this.task!.status,
      });
    } catch (error) {
      this.logService.err('[TaskDetailsPage] saveAndSubmit()', error);
      await this.toastService.presentToast(
        this.translate.instant('Something went wrong. Please try again later.'),
        ToastOptions.untilClosed(),
      );
      return false;
    } finally {
      // This also runs after the `return false` above, so the loader is removed on failure too.
      await this.loadingService.dismiss();
    }
    // Not awaited: the changes are stored by now, so a failing sync is just logged and the page
    // can close.
    this.tasksAPIService.triggerSync().catch(error => this.logService.err('[TaskDetailsPage] triggerSync()', error));
    return true;
  }

  /**
   * Without edits the other task opens at once. Otherwise the user decides first, because
   * `loadTask` overwrites everything entered on the page.
   */
  protected async openPrerequisiteTask(): Promise<void> {
    if (!this.hasEdits) return this.loadPrerequisiteTask();
    const sheet = await this.actionSheetController.create({
      header: this.translate.instant('You have made changes to this task.'),
      subHeader: this.translate.instant('Do you want to:'),
      buttons: [
        { text: this.translate.instant('Save and submit changes?'), role: 'save' },
        { text: this.translate.instant('Discard changes?'), role: 'discard' },
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    const { role } = await sheet.onDidDismiss();
    // Cancelling, or dismissing the sheet in some other way, stays on this task. So does a failed
    // save, which keeps the entries for another attempt.
    if (role === 'discard' || (role === 'save' && (await this.saveAndSubmit()))) await this.loadPrerequisiteTask();
  }

  /** Shows the other task on this page, so that "Done" still leads back to where the first one was opened. */
  private async loadPrerequisiteTask(): Promise<void> {
    // Kept in a local variable, because `loadTask` replaces `prerequisiteTask` with the
    // prerequisite of the newly shown task.
    const task = this.prerequisiteTask!;
    await this.tasksDBService.loadAssignedTechnicianNames([task]);
    await this.loadTask(task);
  }

  /**
   * Without edits the first condition is already true and no question is asked. With edits, the
   * page is left only if the user confirms.
   */
  protected async goBack(): Promise<void> {
    const isLeft =
      !this.hasEdits ||
      (await this.alertService.confirm(
        {
          type: 'discard',
          title: this.translate.instant('Changes will be discarded'),
          proceedText: this.translate.instant('Discard'),
        },
        true,
      ));
    if (isLeft) await this.navController.pop();
  }

  /**
   * Worked out at each use, so a page left open past midnight fills in the new day.
   */
  private get today(): string {
    return this.dateTimeService.formatDatePicker(this.dateTimeService.today())!;
  }
}
