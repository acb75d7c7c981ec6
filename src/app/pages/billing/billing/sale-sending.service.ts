import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { deletedByOffice } from '../../../areas/sales/project-changes.service';
import { ProjectSenderService } from '../../../areas/sales/project-sender.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { QuoteService } from '../../../areas/sales/quote.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { SalesProjectDownloadService } from '../../../areas/sales/sales-project-download.service';
import { isSignatureWaiting, signedSaleOf } from '../../../areas/sales/signed-sale';
import { AlertService } from '../../../base/basics/alert.service';
import { formatDate } from '../../../base/basics/dates';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { ChangedAmountService } from '../../../components/changed-amount/changed-amount.service';
import { CANCEL, NextStepsService, RETRY } from '../../../components/next-steps/next-steps.service';
import { AgendaAPIService } from '../../../shell/download/agenda-api.service';
import { TableDownloadsService } from '../../../shell/download/table-downloads.service';

const SCHEDULE = translatable('Go to schedule');
const EMAIL = translatable('Email quote');
const CONVERT = translatable('Convert to a job');
/** The two buttons after a quote could not be converted to a job. */
const RETRY_CONVERSION = translatable('Try Again');
const TO_SCHEDULE = translatable('Go to Schedule');

/** What the technician can do if the office has deleted something. */
const DELETE_TOO = translatable({
  line: 'If the office has deleted that line, delete it here, too.',
  option: 'If the office has deleted that option, delete it here, too.',
  project: 'If the office has deleted it, delete it under "Drafts", too.',
});

/** Ends a sale: sends it, and leads on to its e-mail, to the job that a quote becomes, or to the schedule. */
@Injectable()
export class SaleSendingService {
  private readonly agendaAPI = inject(AgendaAPIService);
  private readonly alertService = inject(AlertService);
  private readonly changedAmount = inject(ChangedAmountService);
  private readonly downloads = inject(TableDownloadsService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly projectSender = inject(ProjectSenderService);
  private readonly projectsService = inject(ProjectsService);
  private readonly quoteService = inject(QuoteService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /**
   * Sends a sale. `navigateToEmailPage` then opens the e-mail page. After "Try again" that page doesn't open: the
   * technician chooses what to do next.
   */
  async sendToTarVEX(project: SalesProject, isAllowEmailQuote: boolean, navigateToEmailPage = false): Promise<void> {
    let copy: SalesProject | undefined;
    let failure = await this.whileBusy(project, async () => (copy = await this.sendChanges(project)));
    if (copy && !(await this.changedAmount.isAccepted(project, copy))) return;
    if (copy) failure = await this.whileBusy(project, () => this.finish(project));
    if (this.errors.isExpiredSession(failure)) return;
    if (failure) {
      // "Cancel" leaves the billing page open, because the technician may have to change something there first.
      const step = await this.nextSteps.ask(failure, [RETRY, CANCEL, SCHEDULE], 'warning');
      if (step === RETRY) await this.sendToTarVEX(project, isAllowEmailQuote);
      if (step === SCHEDULE) await this.nextSteps.openSchedule();
    } else if (navigateToEmailPage) {
      await this.navController.navigateForward('/email');
    } else if (project.isQuote) {
      await this.askWhatNext(project, isAllowEmailQuote);
    } else {
      const text = this.translate.instant('Job {{jobNo}} updated in tarVEX.', { jobNo: project.tarVEXId });
      void this.toastService.presentToast(text, new ToastOptions(false, 'bottom'));
      await this.nextSteps.openSchedule();
    }
  }

  async convertQuoteToJob(project: SalesProject): Promise<void> {
    if (!project.customerDetails?.isPONumberRequired || project.orderNo) return this.convert(project, {});
    await this.alertService.present(
      {
        type: 'confirm',
        title: this.translate.instant('PO number required'),
        message: this.translate.instant("Enter your customer's purchase order number."),
        requiresInput: true,
        inputName: 'PurchaseOrderNumber',
        inputPlaceHolder: this.translate.instant('Purchase order number'),
        proceedText: this.translate.instant('Continue'),
        proceedHandler: ({ PurchaseOrderNumber }) => {
          const PONumber = PurchaseOrderNumber.trim();
          return !!PONumber && this.convert(project, { PONumber });
        },
      },
      true,
    );
  }

  /** Does the work behind a loader. Returns why it failed, or an empty text. */
  private async whileBusy(project: SalesProject, work: () => Promise<unknown>): Promise<string> {
    await this.loadingService.present({ content: this.translate.instant('Sending to tarVEX...') });
    try {
      await work();
      return '';
    } catch (error) {
      this.logService.err('sendToTarVEX()', error);
      const reason = this.errors.getReason(error);
      const deleted = deletedByOffice(error);
      if (!deleted) return reason;
      if (deleted === 'project')
        await this.projectsService.updateProject(Object.assign(project, { isGone: true, draft: true }), true);
      return `${reason} ${this.translate.instant(DELETE_TOO[deleted])}`;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /** Sends the changes of a sale, and returns the server's copy of it. */
  private async sendChanges(project: SalesProject): Promise<SalesProject> {
    // The project is stored and queued before it is sent, so that the chosen options aren't lost without a network.
    await this.projectsService.updateProject(project);
    if (!(await firstValueFrom(this.networkService.isOnline$))) throw this.translate.instant('You need to be online');
    if (!project.tarVEXId) project.dueDate = formatDate();
    await this.projectSender.sendProjectMessages(project);
    return this.projectDownload.getProject(project, project.tarVEXId);
  }

  private async finish(project: SalesProject): Promise<void> {
    if (isSignatureWaiting(project)) {
      const answer = await this.quoteService.processQuoteSignature(project);
      if (!answer?.success) throw answer?.message || this.errors.getDefaultMessage();
      project.signed = { ...signedSaleOf(project), isSent: true };
    }
    await this.refresh(project);
  }

  /** Downloads what the server has made of the sale. All has been sent by now, so a failure is only logged. */
  private async refresh(project: SalesProject): Promise<void> {
    const { customerDetails: customer, companyId, tarVEXId } = project;
    const isQuote = !!project.isQuote;
    Object.assign(project, { draft: false, isGone: false });
    try {
      await this.projectsService.updateProject(project, true);
      if (customer) {
        const { tarVEXId: custId, isCompany } = customer;
        await this.downloads.downloadCustomers(true, { custId, isCompany, companyId });
      }
      await this.agendaAPI.downloadAgenda();
      const stored = await this.projectsService.get({ filters: { isQuote, tarVEXId }, returnFirst: true });
      if (stored) project.id = stored.id;
      // The download only brings what is due today. Any other project is stored here, because the billing page may
      // still change it.
      else await this.projectsService.store(project, true);
    } catch (error) {
      this.logService.err('The project was sent and not refreshed.', error);
    }
  }

  private async askWhatNext(project: SalesProject, isAllowEmailQuote: boolean): Promise<void> {
    const text = this.translate.instant('Quote {{quoteNo}} updated in tarVEX.', { quoteNo: project.tarVEXId });
    const steps = [...(isAllowEmailQuote ? [EMAIL] : []), CONVERT, SCHEDULE];
    const step = await this.nextSteps.ask(text, steps, 'success');
    if (step === EMAIL) await this.sendToTarVEX(project, isAllowEmailQuote, true);
    if (step === CONVERT) await this.convertQuoteToJob(project);
    if (step === SCHEDULE) await this.nextSteps.openSchedule();
  }

  private async convert(project: SalesProject, body: { PONumber?: string }): Promise<void> {
    const result = await this.changedAmount.convert(project, body);
    if (!result) {
      // Goes back to the billing page, where the customer reads the new amount. The e-mail page may lie over it.
      await this.navController.navigateBack('/billing');
      return;
    }
    const { success, message, job } = result;
    if (success) await this.takeJob(project);
    await this.loadingService.dismiss();
    if (this.errors.isExpiredSession(message)) return;
    if (!success) {
      const step = await this.nextSteps.ask(message, [RETRY_CONVERSION, TO_SCHEDULE], 'warning');
      if (step === RETRY_CONVERSION) await this.convertQuoteToJob(project);
      if (step === TO_SCHEDULE) await this.nextSteps.openSchedule();
      return;
    }
    this.quoteService.endConversion(project, job!, body);
    await this.nextSteps.openSchedule();
  }

  /** Deletes the quote, which is a job now, and downloads the job. If that fails, the job comes later. */
  private async takeJob(project: SalesProject): Promise<void> {
    try {
      await this.projectsService.delete({ filters: { isQuote: true, tarVEXId: project.tarVEXId } });
      await this.agendaAPI.downloadAgenda();
    } catch (error) {
      this.logService.err('The new job was not downloaded.', error);
    }
    project.isQuote = false;
  }
}
