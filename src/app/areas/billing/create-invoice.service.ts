import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { APIService } from '../../base/server/api.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { Unanswered } from '../../base/server/unanswered';
import { UserService } from '../../base/server/user.service';
import { ProjectTS } from '../projects/project-ts';
import { SalesProject } from '../sales/sales-project';
import { InvoiceInfo } from './invoice-info';

interface Creation {
  success: boolean;
  invoiceInfo?: InvoiceInfo;
  /** Why there is no invoice, in words. */
  message?: string;
}

/** What the server does with the invoices of a job, at once. */
@Injectable({ providedIn: 'root' })
export class CreateInvoiceService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly logService = inject(LogService);
  private readonly userService = inject(UserService);

  private readonly unanswered = new Unanswered<{ jobID: number; categoryID?: number }>();

  /** Of all that the job holds and that was not invoiced yet. A lost answer makes no second one. */
  async createInvoice({ companyId, tarVEXId }: ProjectTS | SalesProject, categoryID?: number): Promise<Creation> {
    const body = { jobID: tarVEXId!, ...(categoryID && { categoryID }) };
    const url = `companies/${companyId}/invoice/?${await this.getQuery()}`;
    try {
      const answer = await this.unanswered.send(body, apiMessageId =>
        this.api.post<Creation & { error?: unknown }>(url, body, { apiMessageId }),
      );
      return answer.success || !answer.error
        ? answer
        : { success: false, message: this.errors.getReason(answer.error) };
    } catch (error) {
      this.logService.err(`createInvoice() api.post url: ${url}  `, error);
      return { success: false, message: this.errors.getReason(error) };
    }
  }

  private async getQuery(): Promise<string> {
    return `module=IV&appVersion=${(await this.userService.get())?.appVersion ?? ''}`;
  }
}
