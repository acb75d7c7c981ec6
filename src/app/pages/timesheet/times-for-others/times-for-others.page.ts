import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, DoCheck, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardHeader } from '@ionic/angular/ion-card-header';
import { IonCardTitle } from '@ionic/angular/ion-card-title';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { DiscardQuestionService } from '../../../areas/time/discard-question.service';
import { Schedule } from '../../../areas/time/schedule';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { OtherTechnician, OthersBlock, TimesForOthers } from '../../../areas/time/times-for-others.service';
import { AlertService } from '../../../base/basics/alert.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { RateSelectComponent } from '../../../components/rate-select/rate-select.component';
import { TechnicianSelectionService } from '../../../components/technician-selection/technician-selection.service';
import { BlockTimesComponent } from '../../../components/time-entry/block-times.component';
import { ManualTimeEntryComponent } from '../../../components/time-entry/manual-time-entry.component';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

/** Records, corrects and removes what others have worked on a cost centre that day. It works only online. */
@Component({
  selector: 'app-times-for-others',
  templateUrl: './times-for-others.page.html',
  styleUrl: './times-for-others.page.scss',
  imports: [
    AnimateDirective,
    BlockTimesComponent,
    DatePipe,
    IonButton,
    IonCard,
    IonCardHeader,
    IonCardTitle,
    IonContent,
    IonFab,
    IonFabButton,
    IonIcon,
    ManualTimeEntryComponent,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    RateSelectComponent,
    TranslatePipe,
  ],
  providers: [TimeSelectionUtils, TimesForOthers],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimesForOthersPage implements OnInit, DoCheck {
  private readonly alertService = inject(AlertService);
  private readonly discardQuestion = inject(DiscardQuestionService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly technicianSelection = inject(TechnicianSelectionService);
  protected readonly times = inject(TimesForOthers);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly workNotesService = inject(WorkNotesService);

  protected readonly project = this.navParamsService.get<ProjectTS>('projectInfo');
  protected readonly schedule = this.navParamsService.get<Schedule>('schedule');

  async ngOnInit(): Promise<void> {
    await this.times.open(this.project, this.schedule);
    await this.askServer(this.translate.instant('Loading...'), () => this.times.load());
  }

  ngDoCheck(): void {
    void this.times.keepTyped();
  }

  protected async goBack(): Promise<void> {
    if (!this.times.hasEdits()) return this.leave();
    await this.alertService.present(
      {
        type: 'discard',
        title: this.translate.instant('You have unsaved changes.'),
        proceedText: this.translate.instant('Discard changes'),
        proceedHandler: () => void this.leave(),
      },
      true,
    );
  }

  protected async addOthers(): Promise<void> {
    const { companyId } = this.project;
    const departmentId = this.project.getCostCenterDepartmentID(this.schedule.associatedId);
    const picked = await this.technicianSelection.pickOne(companyId, departmentId);
    if (picked) this.times.addOthers(picked);
  }

  protected async openWorkNotes(technician: OtherTechnician): Promise<void> {
    const unsavedId = `workOrderNotes ${this.schedule.getCardKey()} ${technician.id}`;
    const edited = await this.workNotesService.open({ notes: technician.worknotes, unsavedId });
    if (edited?.notesHasChanged) this.times.setWorkNotes(technician, edited.notes);
  }

  protected async onConfirmDiscard(technician: OtherTechnician, block: OthersBlock): Promise<void> {
    if (await this.discardQuestion.ask()) this.times.deleteTimeBlock(technician, block);
  }

  protected async submit(): Promise<void> {
    if (!this.times.hasEdits()) return this.leave();
    const isSubmitted = await this.askServer(this.translate.instant('Submitting changes...'), () =>
      this.times.submit(),
    );
    if (!isSubmitted) return;
    void this.toastService.presentToast(this.translate.instant('Submitted successfully to tarVEX.'));
    await this.leave();
  }

  private async leave(): Promise<void> {
    await this.times.forgetTyped();
    await this.navController.pop();
  }

  private async askServer<T>(content: string, ask: () => Promise<T>): Promise<T | undefined> {
    if (!(await this.networkService.ensureOnline())) return undefined;
    await this.loadingService.present({ content });
    try {
      return await ask();
    } catch (error) {
      await this.catchError(error);
      return undefined;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async catchError(error: unknown): Promise<void> {
    if (this.errors.isExpiredSession(error)) return;
    this.logService.err('[TimesForOthers] ERROR adding times for others: ', error);
    const text = this.translate.instant(this.times.getReason(error));
    await this.toastService.presentToast(text, ToastOptions.untilClosed());
  }
}
