import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { failureText } from '../basics/failure-text';
import { LoadingService } from '../basics/loading.service';
import { ApiMessageErrorService } from './api-message-error.service';
import { APIService } from './api.service';
import { StandardResponse } from './standard-response';
import { Unanswered } from './unanswered';

interface SupportRequest {
  Subject: string;
  Log: string;
  Description: string;
  FullName: string;
  Email: string;
  Phone: string;
  BuildURL: string;
  DeviceInfo: string;
}

/** Asks the software's support for help, through the tenant server. */
@Injectable({ providedIn: 'root' })
export class ContactFormService {
  private readonly apiService = inject(APIService);
  private readonly apiMessageErrorService = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly translate = inject(TranslateService);

  private readonly unanswered = new Unanswered('support requests');

  /** Never fails: the result tells why nothing was sent. */
  async sendContactForm(request: SupportRequest): Promise<StandardResponse> {
    await this.loadingService.present();
    try {
      const post = (apiMessageId: string) =>
        this.apiService.post<StandardResponse | null>('companies/0/contactSupport/?module=CM', request, {
          apiMessageId,
        });
      // The log grows with every try. With its text, a second try would count as another request.
      const answer = await this.unanswered.send({ ...request, Log: !!request.Log }, post);
      return answer || { success: false, message: this.translate.instant('No response from the server.') };
    } catch (failure) {
      const isTold = this.apiMessageErrorService.isExpiredSession(failure);
      return { success: false, message: isTold ? '' : this.apiMessageErrorService.getReason(failureText(failure)) };
    } finally {
      await this.loadingService.dismiss();
    }
  }
}
