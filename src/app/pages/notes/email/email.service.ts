import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { SalesProject } from '../../../areas/sales/sales-project';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { APIService } from '../../../base/server/api.service';

/** As the server takes it. */
interface QuoteEmail {
  To: string[];
  FormId: number;
  FormTemplateType: string;
  Subject: string;
  /** As notes are stored. */
  Body: string;
}

interface EmailResult {
  success: boolean;
  /** Why it was not sent. Empty where the technician has been told. */
  message: string;
}

/** Has the server send a quote to the customer. */
@Injectable()
export class EmailService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly translate = inject(TranslateService);

  /** The last one that got no answer. Tried again, the server knows it by its id and sends it once. */
  private unanswered = { email: '', id: '' };

  async emailQuote(quoteId: number, email: QuoteEmail, companyId: number): Promise<EmailResult> {
    if (!(await this.networkService.ensureOnline())) return { success: false, message: '' };
    await this.loadingService.present();
    const content = JSON.stringify(email);
    if (this.unanswered.email !== content) this.unanswered = { email: content, id: crypto.randomUUID() };
    const { id: apiMessageId } = this.unanswered;
    try {
      const url = `companies/${companyId}/quotes/${quoteId}/forms/email/`;
      const answer = await this.api.post<EmailResult | null>(url, email, { apiMessageId });
      this.unanswered.email = '';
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
