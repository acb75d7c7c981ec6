import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { APIService } from '../../base/server/api.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { Unanswered } from '../../base/server/unanswered';
import { UserService } from '../../base/server/user.service';
import { ProjectTS } from '../projects/project-ts';
import { ProjectSenderService } from '../sales/project-sender.service';
import { SalesProject } from '../sales/sales-project';
import { InvoiceInfo } from './invoice-info';

interface Creation {
  success: boolean;
  invoiceInfo?: InvoiceInfo;
  /** Why there is no invoice, in words, where the server says so. */
  message?: string;
}

/** What the server does with the invoices of a job, at once, and what it must know before. */
@Injectable({ providedIn: 'root' })
export class CreateInvoiceService {
  private readonly api = inject(APIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly messageSender = inject(TimeSheetAPIMessageService);
  private readonly projectSender = inject(ProjectSenderService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  private readonly unanswered = new Unanswered<{ jobID: number }>();

  /** Sends at once what waits of a project, up to the first failure. The message says why. */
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

  /** Of all that the job holds and that was not invoiced yet. A lost answer makes no second one, whatever its category. */
  async createInvoice({ companyId, tarVEXId }: ProjectTS | SalesProject, categoryID?: number): Promise<Creation> {
    const jobID = tarVEXId!;
    const body = { jobID, ...(categoryID && { categoryID }) };
    const url = `companies/${companyId}/invoice/?${await this.getQuery()}`;
    try {
      const answer = await this.unanswered.send({ jobID }, apiMessageId =>
        this.api.post<Creation & { error?: unknown }>(url, body, {
          apiMessageId,
          throwFullError: true,
          skipOfflineAlert: true,
        }),
      );
      return answer.success ? answer : { success: false, message: this.getReason(answer.error) };
    } catch (error) {
      this.logService.err(`createInvoice() api.post url: ${url}  `, error);
      return { success: false, message: this.getReason(error) };
    }
  }

  /** Nothing where it didn't come, as the technician has been told. */
  async getInvoiceInfo({ companyId, tarVEXId }: ProjectTS, invoiceId: number): Promise<InvoiceInfo | undefined> {
    const query = `${await this.getQuery()}&invoiceID=${invoiceId}&projectID=${tarVEXId}`;
    try {
      await this.sendPayments();
      return await this.api.get<InvoiceInfo>(`companies/${companyId}/invoice/?${query}`);
    } catch (error) {
      this.logService.err('getInvoiceInfo() error:', error);
      const text = this.translate.instant('Something went wrong. Please try again later.');
      if (!this.errors.isExpiredSession(error)) await this.toastService.presentToast(text);
      return undefined;
    }
  }

  /** Whether the server has it. */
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

  /** Tells the technician whether it went out. */
  async emailInvoice({ invoiceID, jobID }: InvoiceInfo, emails: string[], companyId: number | null): Promise<void> {
    await this.loadingService.present({ content: this.translate.instant('Sending email...') });
    const body = { invoiceID, jobID, emails };
    const answer = await this.api
      .post<{ success?: boolean } | null>(`companies/${companyId}/emailInvoice/?module=IV`, body)
      .catch(error => this.logService.err('emailInvoice() api.post in create invoice ', error));
    await this.loadingService.dismiss();
    const text = answer?.success
      ? translatable('Invoice has been emailed')
      : translatable('Invoice has not been emailed');
    await this.toastService.presentToast(this.translate.instant(text));
  }

  /** Empty where the server gives none. */
  private getReason(error: unknown): string {
    const reason = this.errors.getReason(error);
    return Object(error).errorCode || reason !== this.errors.getDefaultMessage() ? reason : '';
  }

  /** Otherwise the invoice would ask for what the customer has just paid. */
  private async sendPayments(): Promise<void> {
    for (const { entityType, id } of await this.apiMessageDbService.getTimesheetPendingMessages())
      if (entityType === 'payment') await this.messageSender.sendNow(id);
  }

  private async getQuery(): Promise<string> {
    return `module=IV&appVersion=${(await this.userService.get())?.appVersion ?? ''}`;
  }
}
