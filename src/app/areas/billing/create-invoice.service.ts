import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatDate } from '../../base/basics/dates';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { roundAmount } from '../../base/basics/money';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { ApiMessageErrorService, ErrorCode } from '../../base/server/api-message-error.service';
import { APIService, FormattedError, RequestOptions, SILENT } from '../../base/server/api.service';
import { GONE, Unanswered } from '../../base/server/unanswered';
import { UserService } from '../../base/server/user.service';
import { ProjectTS } from '../projects/project-ts';
import { ProjectSenderService } from '../sales/project-sender.service';
import { SalesProject } from '../sales/sales-project';
import { InvoiceInfo } from './invoice-info';
import { PaymentsService, missingIn } from './payments.service';

interface Creation {
  success: boolean;
  invoiceInfo?: InvoiceInfo;
  /** Why there is no invoice, if the server says so. */
  message?: string;
}

/**
 * Makes, reads, changes and e-mails the invoices of a job. All of it happens on the server at once and is never queued.
 */
@Injectable({ providedIn: 'root' })
export class CreateInvoiceService {
  private readonly api = inject(APIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly messageSender = inject(TimeSheetAPIMessageService);
  private readonly paymentsService = inject(PaymentsService);
  private readonly projectSender = inject(ProjectSenderService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  private readonly creations = new Unanswered('invoices');
  private readonly emails = new Unanswered('invoice e-mails');

  /** Sends the waiting changes of a project at once, up to the first failure. `message` then says why. */
  async sendProjectMessages(project: SalesProject): Promise<{ success: boolean; message: string }> {
    try {
      await this.projectSender.sendProjectMessages(project, { untilFailure: true });
      project.draft = false;
      return { success: true, message: '' };
    } catch (error) {
      this.logService.err('sendProjectMessages()', error);
      return { success: false, message: this.errors.getReason(error) };
    }
  }

  /**
   * Invoices all that the job holds and that was not invoiced yet. `alreadyInvoiced` tells a second try from a new
   * invoice, even if the category was changed.
   */
  async createInvoice(
    project: ProjectTS | SalesProject,
    alreadyInvoiced: number,
    categoryID?: number,
  ): Promise<Creation> {
    const { companyId, tarVEXId } = project;
    const jobID = tarVEXId!;
    const body = { jobID, ...(categoryID && { categoryID }) };
    const url = `companies/${companyId}/invoice/?${await this.getQuery()}`;
    const post = async (apiMessageId: string, earlier: object[]) => {
      const answer = await this.api.post<Creation & { error?: unknown }>(url, body, { apiMessageId, ...SILENT });
      // The server may have repeated its answer to an earlier try. The invoice may have been paid since.
      if (earlier.length && answer.invoiceInfo)
        answer.invoiceInfo = await this.readInvoice(project, answer.invoiceInfo.invoiceID, SILENT).catch(error => {
          const { errorCode, status } = error as FormattedError;
          throw status === 404 || errorCode === ErrorCode.invoiceNotFound ? GONE : error;
        });
      return answer;
    };
    try {
      const answer = await this.creations.send({ jobID, alreadyInvoiced }, post);
      return answer.success ? answer : { success: false, message: this.getReason(answer.error) };
    } catch (error) {
      this.logService.err(`createInvoice() api.post url: ${url}  `, error);
      return { success: false, message: this.getReason(error) };
    }
  }

  /** Tells the technician if the invoice can't be read. */
  async getInvoiceInfo(project: ProjectTS, invoiceId: number): Promise<InvoiceInfo | undefined> {
    try {
      return await this.readInvoice(project, invoiceId);
    } catch (error) {
      this.logService.err('getInvoiceInfo() error:', error);
      const text = this.translate.instant('Something went wrong. Please try again later.');
      if (!this.errors.isExpiredSession(error)) await this.toastService.presentToast(text, ToastOptions.untilClosed());
      return undefined;
    }
  }

  async saveDescription(companyId: number | null, invoiceID: number, description: string): Promise<boolean> {
    await this.loadingService.present({ content: this.translate.instant('Submitting invoice changes...') });
    try {
      const query = await this.getQuery();
      await this.api.patch(`companies/${companyId}/invoice/multiple/?${query}`, { invoiceID, description });
      return true;
    } catch (error) {
      this.logService.err('submitInvoice() api.patch', error);
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /**
   * Whether the e-mail went out. After a lost answer, another try on the same day sends no second one, unless the
   * invoice or the addresses have changed.
   */
  async emailInvoice(
    { description, invoiceID, jobID, totals }: InvoiceInfo,
    emails: string[],
    companyId: number | null,
  ): Promise<boolean> {
    await this.loadingService.present({ content: this.translate.instant('Sending email...') });
    const body = { invoiceID, jobID, emails };
    const url = `companies/${companyId}/emailInvoice/?module=IV`;
    const post = (apiMessageId: string) => this.api.post<{ success?: boolean } | null>(url, body, { apiMessageId });
    const due = Number(totals.invoiceAmount);
    const answer = await this.emails
      .send({ ...body, description: description ?? '', due, date: formatDate() }, post)
      .catch(error => this.logService.err('emailInvoice() api.post in create invoice ', error));
    await this.loadingService.dismiss();
    return !!answer?.success;
  }

  /** The server's reason for a failure. Empty if it gives none. */
  private getReason(error: unknown): string {
    const reason = this.errors.getReason(error);
    return Object(error).errorCode || reason !== this.errors.getDefaultMessage() ? reason : '';
  }

  /** Reads an invoice, and takes off what the customer has paid and the server doesn't know yet. */
  private async readInvoice(
    { companyId, tarVEXId }: ProjectTS | SalesProject,
    invoiceId: number,
    options?: RequestOptions,
  ): Promise<InvoiceInfo> {
    for (const { entityType, id } of await this.apiMessageDbService.getTimesheetPendingMessages())
      if (entityType === 'payment') await this.messageSender.sendNow(id);
    const query = `${await this.getQuery()}&invoiceID=${invoiceId}&projectID=${tarVEXId}`;
    // The waiting payments are read before the invoice. Otherwise, a payment that arrives in between would be missing
    // in both.
    const waiting = await this.paymentsService.getWaiting(invoiceId);
    const invoice = await this.api.get<InvoiceInfo>(`companies/${companyId}/invoice/?${query}`, options);
    const due = Number(invoice.totals.invoiceAmount);
    const unsentPayments = missingIn(due, waiting);
    if (!unsentPayments) return invoice;
    const invoiceAmount = roundAmount(due - unsentPayments);
    return { ...invoice, unsentPayments, totals: { ...invoice.totals, invoiceAmount } };
  }

  private async getQuery(): Promise<string> {
    return `module=IV&appVersion=${(await this.userService.get())?.appVersion ?? ''}`;
  }
}
