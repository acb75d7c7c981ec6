import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { CreateInvoiceService } from '../../areas/billing/create-invoice.service';
import { InvoiceInfo, InvoiceParams } from '../../areas/billing/invoice-info';
import { ToastService } from '../../base/basics/toast.service';
import { StateManagementService } from '../../base/store/state-management.service';
import { NextStepsService } from '../../components/next-steps/next-steps.service';

/** Emails an invoice, and tells the technician whether it went out. He may have left its page by then. */
@Injectable({ providedIn: 'root' })
export class InvoiceEmailService {
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly stateManagement = inject(StateManagementService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /**
   * Tries until the e-mail is out or the technician gives up. Only then is the page of the invoice forgotten. If the app
   * ends before that, the next start returns to it.
   */
  async send(invoice: InvoiceInfo, emails: string[], companyId: number | null): Promise<void> {
    let isSent: boolean;
    do {
      isSent = await this.createInvoiceService.emailInvoice(invoice, emails, companyId);
    } while (!isSent && (await this.nextSteps.askToRetry(this.translate.instant('Invoice has not been emailed'))));
    await this.forgetPage(invoice);
    if (isSent) await this.toastService.presentToast(this.translate.instant('Invoice has been emailed'));
  }

  /** Forgets the page of an invoice, but not the page of another bill, which may have replaced it by now. */
  private async forgetPage({ invoiceID }: InvoiceInfo): Promise<void> {
    const kept = await this.stateManagement.get().catch(() => null);
    const { invoiceInfo } = (kept?.navParams ?? {}) as Partial<InvoiceParams>;
    if (invoiceInfo?.invoiceID === invoiceID) await this.stateManagement.forget();
  }
}
