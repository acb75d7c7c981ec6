import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { CreateInvoiceService } from '../../areas/billing/create-invoice.service';
import { InvoiceInfo } from '../../areas/billing/invoice-info';
import { ToastService } from '../../base/basics/toast.service';
import { NextStepsService } from '../../components/next-steps/next-steps.service';

/** Emails an invoice, and tells the technician whether it went out. He may have left its page by then. */
@Injectable({ providedIn: 'root' })
export class InvoiceEmailService {
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  async send(invoice: InvoiceInfo, emails: string[], companyId: number | null): Promise<void> {
    while (!(await this.createInvoiceService.emailInvoice(invoice, emails, companyId))) {
      const text = this.translate.instant('Invoice has not been emailed');
      if (!(await this.nextSteps.askToRetry(text))) return;
    }
    await this.toastService.presentToast(this.translate.instant('Invoice has been emailed'));
  }
}
