import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Quote } from '../../../areas/projects/quote';
import { QuotesService } from '../../../areas/projects/quotes.service';
import { TimesheetProjectsAPIService } from '../../../areas/projects/timesheet-projects-api.service';
import { ProjectSenderService } from '../../../areas/sales/project-sender.service';
import { QuoteService } from '../../../areas/sales/quote.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { SalesProjectDownloadService } from '../../../areas/sales/sales-project-download.service';
import { isSignatureWaiting, signedSaleOf } from '../../../areas/sales/signed-sale';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { translatable } from '../../../base/basics/translatable';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { APIService, SILENT } from '../../../base/server/api.service';
import { UserService } from '../../../base/server/user.service';
import { ChangedAmountService } from '../../../components/changed-amount/changed-amount.service';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';

interface Acceptance {
  isAccepted: boolean;
  /** The customer's order number. Undefined if it was not changed. */
  orderNo?: string;
}

const getQuery = () => `?module=QS&appVersion=${UserService.appVersion}`;

/** Sends what the customer has accepted of a quote in Service. For Sales, `SaleSendingService` does that. */
@Injectable()
export class QuoteSubmissionService {
  private readonly api = inject(APIService);
  private readonly changedAmount = inject(ChangedAmountService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly projectSender = inject(ProjectSenderService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly quoteService = inject(QuoteService);
  private readonly quotesService = inject(QuotesService);
  private readonly translate = inject(TranslateService);

  /** False if sending failed and the technician has given up, or if the customer must see another amount first. */
  async submitQuote(project: SalesProject, acceptance: Acceptance): Promise<boolean> {
    for (;;) {
      let copy: SalesProject | undefined;
      const send = async () => {
        copy = await this.sendChanges(project, acceptance);
      };
      let failure = await this.whileBusy(send);
      if (copy && !(await this.changedAmount.isAccepted(project, copy))) return false;
      if (copy && isSignatureWaiting(project)) failure = await this.whileBusy(() => this.sendSignature(project));
      if (!failure) return true;
      this.logService.err('submitQuote()', failure.error);
      if (this.errors.isExpiredSession(failure.error)) return false;
      if (!(await this.nextSteps.askToRetry(this.errors.getReason(failure.error)))) return false;
    }
  }

  /** Downloads the quote as the review page shows it. Undefined if that fails. */
  async downloadQuote({ companyId, tarVEXId }: SalesProject): Promise<Quote | undefined> {
    await this.show(translatable('Updating quote info...'));
    try {
      const quote = await this.projectsAPI.downloadProject(companyId, tarVEXId, true, 'QS');
      if (!quote) return undefined;
      // A stored quote with unsent changes stays: what the technician did on its card counts for more.
      const stored = await this.quotesService.getBytarVEXId(tarVEXId);
      if (!stored?.draft) await this.quotesService.updateRecordByTarvexId(quote as Quote);
      return quote as Quote;
    } catch (error) {
      this.logService.err('downloadQuote()', error);
      return undefined;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async whileBusy(work: () => Promise<unknown>): Promise<{ error: unknown } | undefined> {
    const failure = await work().then(
      () => undefined,
      (error: unknown) => ({ error }),
    );
    await this.loadingService.dismiss();
    return failure;
  }

  /**
   * Sends the changes. If the quote is accepted, returns the server's copy: the office may have changed its options.
   */
  private async sendChanges(
    project: SalesProject,
    { isAccepted, orderNo }: Acceptance,
  ): Promise<SalesProject | undefined> {
    const { companyId, tarVEXId } = project;
    await this.show(translatable('Sending to tarVEX...'));
    await this.projectSender.sendProjectMessages(project);
    if (orderNo !== undefined) {
      await this.show(translatable('Submitting order no...'));
      const url = `companies/${companyId}/quotes/${tarVEXId}${getQuery()}`;
      await this.api.patch(url, { OrderNo: orderNo }, SILENT);
    }
    return isAccepted ? this.projectDownload.getProject(project, tarVEXId) : undefined;
  }

  private async sendSignature(project: SalesProject): Promise<void> {
    await this.show(translatable('Submitting signature...'));
    const result = await this.quoteService.processQuoteSignature(project, getQuery());
    if (!result?.success) throw result?.message ?? '';
    project.signed = { ...signedSaleOf(project), isSent: true };
  }

  private show(text: string): Promise<void> {
    return this.loadingService.updateContentOrPresent(this.translate.instant(text));
  }
}
