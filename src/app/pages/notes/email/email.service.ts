import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ProjectPostMessage } from '../../../areas/sales/project-message';
import { wholeProject } from '../../../areas/sales/sale-changes';
import { SalesProject } from '../../../areas/sales/sales-project';
import { formatDate } from '../../../base/basics/dates';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { APIService } from '../../../base/server/api.service';
import { Unanswered } from '../../../base/server/unanswered';

/** The body of the request to the server. */
interface QuoteEmail {
  To: string[];
  FormId: number;
  FormTemplateType: string;
  Subject: string;
  /** The message as HTML, like notes. */
  Body: string;
}

interface EmailResult {
  success: boolean;
  /** Why the e-mail was not sent. Empty if the technician has been told already. */
  message: string;
}

/** Asks the server to email a quote to the customer. */
@Injectable({ providedIn: 'root' })
export class EmailService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly translate = inject(TranslateService);

  private readonly emails = new Unanswered('quote e-mails');

  /** The customer gets an e-mail only once, even if the server's answer is lost and the technician sends it again. */
  async emailQuote(quote: SalesProject, email: QuoteEmail): Promise<EmailResult> {
    if (!(await this.networkService.ensureOnline())) return { success: false, message: '' };
    await this.loadingService.present();
    const url = `companies/${quote.companyId}/quotes/${quote.tarVEXId}/forms/email/`;
    // After a change of the quote, the same text counts as a new e-mail, and so it does on another day.
    const { body: content } = new ProjectPostMessage(null, wholeProject(quote));
    const post = (apiMessageId: string) => this.api.post<EmailResult | null>(url, email, { apiMessageId });
    try {
      const answer = await this.emails.send({ url, email, content, date: formatDate() }, post);
      if (!answer) return { success: false, message: this.translate.instant('No response from the server.') };
      const { success, message } = answer;
      return { success, message: message || this.errors.getDefaultMessage() };
    } catch (error) {
      this.logService.err('emailQuote()', error);
      return { success: false, message: this.errors.isExpiredSession(error) ? '' : this.errors.getReason(error) };
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /** The addresses of those whom the customer has named for quotes. */
  getEmailRecepient({ customerDetails }: SalesProject): string[] {
    const contacts = customerDetails?.contacts.flatMap(({ quoteContacts }) => quoteContacts) ?? [];
    return contacts.map(({ email }) => email).filter(Boolean);
  }
}
