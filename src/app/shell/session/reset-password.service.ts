import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoadingService } from '../../base/basics/loading.service';
import { APIService } from '../../base/server/api.service';
import { StandardResponse } from '../../base/server/standard-response';

/** Asks the tenant server to send the e-mail for resetting a forgotten password. */
@Injectable({ providedIn: 'root' })
export class ResetPasswordService {
  private readonly apiService = inject(APIService);
  private readonly loadingService = inject(LoadingService);
  private readonly translate = inject(TranslateService);

  async sendEmailResetPassword(body: { Email: string }): Promise<StandardResponse> {
    await this.loadingService.present();
    try {
      const answer = await this.apiService.post<StandardResponse | null>('companies/0/resetPassword/?module=CM', body);
      if (!answer) return { success: false, message: this.translate.instant('No response from the server.') };
      return { success: answer.success, message: answer.message };
    } finally {
      await this.loadingService.dismiss();
    }
  }
}
