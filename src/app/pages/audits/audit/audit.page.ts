/*
 * Runs the questions of the chosen audits and submits the outcome. The parameters left by the page
 * before fill AuditFillingService, and AuditFlow is built on that service. Answers from the
 * template go through the flow, while a drawn signature goes straight to the filling service. In
 * the end done() passes the overall status of the flow to SubmitAuditsService, which works on the
 * same filling service because this page provides both. A failed submission leaves the page open,
 * so that it can be tried again with the same state.
 */
import { ChangeDetectionStrategy, Component, ViewChild, inject } from '@angular/core';
import type { ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AuditFillingService } from '../../../areas/audits/audit-filling.service';
import { AuditFlow } from '../../../areas/audits/audit-flow';
import {
  AUDIT_TITLES,
  AuditQuestion,
  AuditRunParams,
  OfferedOption,
  RESPONSE_TYPE_FOLDER,
} from '../../../areas/audits/to-do-audit';
import { AlertService } from '../../../base/basics/alert.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { WindowService } from '../../../base/basics/window.service';
import { MessageComponent } from '../../../components/message/message.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SignaturePadComponent } from '../../../components/signature/signature-pad.component';
import { AuditQuestionComponent } from './audit-question.component';
import { SubmitAuditsService } from './submit-audits.service';

/** Asks the questions of the chosen audits one after the other, and has the answers signed. */
@Component({
  selector: 'audit-page',
  templateUrl: './audit.page.html',
  styleUrl: './audit.page.scss',
  imports: [
    AuditQuestionComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonToolbar,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    SignaturePadComponent,
    TranslatePipe,
  ],
  providers: [AuditFillingService, SubmitAuditsService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AuditPage implements ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  /**
   * Provided by this component, so a new page starts with a new instance, and SubmitAuditsService
   * gets this same one.
   */
  private readonly run = inject(AuditFillingService);
  /**
   * Also lives as long as the page. It remembers how far a failed submission came, which is what
   * lets done() be called again.
   */
  private readonly submission = inject(SubmitAuditsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly windowService = inject(WindowService);

  @ViewChild(IonContent) private readonly content!: IonContent;
  /**
   * Undefined while the template doesn't show the pad. The methods that use it with "!" may
   * therefore run only from the pad's own part of the template.
   */
  @ViewChild(SignaturePadComponent) private readonly pad?: SignaturePadComponent;

  private readonly params = this.navParamsService.read<AuditRunParams>();
  protected readonly pageTitle = AUDIT_TITLES[this.params.auditType];
  protected readonly isQuote = this.params.projectInfo.isQuote;
  protected readonly flow: AuditFlow;
  protected readonly RESPONSE_TYPE_FOLDER = RESPONSE_TYPE_FOLDER;
  /** Whether something is drawn on the signature pad. */
  protected hasSignature = false;
  /** Whether the signature was confirmed. The page then shows the results. */
  protected hasSigned = false;
  /**
   * True from the start of done() until it fails. It blocks a second submission and also goBack().
   */
  protected isSubmitting = false;

  /**
   * True while goBack() asks or navigates, so that a second tap neither opens another question nor
   * pops another page.
   */
  private isLeaving = false;

  constructor() {
    // Has to come before the flow is created, because the flow gets this service and should find
    // it filled.
    this.run.initAuditComplition(this.params);
    this.flow = new AuditFlow(this.run, this.params.auditQuestions);
  }

  ionViewWillLeave(): void {
    // Ionic calls this before the page leaves, so it covers going back as well as the navigation
    // after a submission.
    this.flow.pause();
  }

  protected async openDescription(message: string): Promise<void> {
    await this.windowService.open(MessageComponent, { title: this.translate.instant('Description'), message });
  }

  protected answer(question: AuditQuestion, option?: OfferedOption): void {
    // Without an option, the answer counts as "Other".
    this.flow.answerQuestion(question, option);
    // The scrolling isn't awaited. It only brings the top of the content back into view, since the
    // user may have scrolled down to answer.
    void this.content.scrollToTop();
  }

  protected next(isSkipped = false): void {
    this.flow.nextQuestion(isSkipped);
    void this.content.scrollToTop();
  }

  protected lastQuestion(): void {
    // Leaving the signature step resets the flag, so a signature has to be drawn again before it
    // is true.
    this.hasSignature = false;
    this.flow.lastQuestion();
    void this.content.scrollToTop();
  }

  protected async drawComplete(): Promise<void> {
    this.hasSignature = true;
    // Stores the drawing as soon as it is complete, not in done(). The assertions hold because a
    // finished stroke means that the pad is shown and has a drawing.
    await this.run.sign(this.pad!.getDrawing()!);
  }

  protected doClear(): void {
    this.pad!.clear();
    this.hasSignature = false;
  }

  /** Asks before it leaves the page, because the answers so far are stored nowhere. */
  protected async goBack(): Promise<void> {
    // During a submission the page must stay, because a failure is reported here and tried again
    // from here.
    if (this.isLeaving || this.isSubmitting) return;
    this.isLeaving = true;
    const title = this.translate.instant('Your answers will be discarded.');
    const proceedText = this.translate.instant('Discard');
    // No question is needed if nothing was answered, or if the answers are already queued. The
    // latter happens when a later step of the submission failed: the warning that answers will be
    // discarded would then be untrue.
    const isFree = this.submission.isQueued || !this.flow.hasAnswers;
    // Thanks to the short circuit, the dialog opens only if there is something to lose. After
    // leaving, isLeaving stays true; only a refusal resets it, so that the button works again.
    if (isFree || (await this.alertService.confirm({ type: 'discard', title, proceedText })))
      await this.navController.pop();
    else this.isLeaving = false;
  }

  protected async done(): Promise<void> {
    // Checked and set before the first await, so two quick taps can't both get through.
    if (this.isSubmitting) return;
    this.isSubmitting = true;
    // The error message of an earlier try stays until it is closed, so a new try removes it.
    void this.toastService.dismissToast();
    const log = `[AuditPage] done() Audit Page ${this.translate.instant(this.pageTitle)}`;
    this.logService.log(`${log} finished:`);
    try {
      // On a retry the submission skips the steps that succeeded before. This relies on the same
      // service instance and on the flow giving the same status again.
      await this.submission.submit(this.params, this.flow.groupAuditStatus);
      // Reached only if every step succeeded. isSubmitting stays true, so nothing can be submitted
      // again while the page is leaving.
      await this.navController.navigateBack('/audits');
    } catch (error) {
      this.logService.err(`${log} error: `, error);
      // This text is English in every language.
      await this.toastService.presentToast(
        'An error occurs while submitting the Audit',
        ToastOptions.untilClosed('bottom'),
      );
      // Allows another try. It comes after the message, so the page is unlocked once the toast
      // call has finished.
      this.isSubmitting = false;
    }
  }
}
