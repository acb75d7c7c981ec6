import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { CreateInvoiceService } from '../../../areas/billing/create-invoice.service';
import { InvoiceParams } from '../../../areas/billing/invoice-info';
import { InvoiceTotals } from '../../../areas/billing/job-billing';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { SalesProject } from '../../../areas/sales/sales-project';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { NextStepsService, RETRY } from '../../../components/next-steps/next-steps.service';

const SCHEDULE = translatable('Go to schedule');
const CANCEL = translatable('Cancel');

interface Step {
  success: boolean;
  message?: string;
}

/**
 * Lets the server invoice a job and opens the invoice. If there is none, tells the technician why and what he can do.
 */
@Injectable()
export class NewInvoiceService {
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /**
   * Creates the invoice and opens it. Before that, `prepare` sends the server any changes that the invoice needs.
   * Returns true if the technician chooses to go to his schedule instead.
   */
  async create(
    project: ProjectTS | SalesProject,
    categoryId: number | undefined,
    { alreadyInvoiced, total: jobTotal }: InvoiceTotals,
    params: Omit<InvoiceParams, 'invoiceInfo' | 'companyID' | 'jobTotal'>,
    prepare: () => Promise<Step> = async () => ({ success: true }),
  ): Promise<boolean> {
    for (;;) {
      if (!(await firstValueFrom(this.networkService.isOnline$))) {
        await this.toastService.presentToast(
          this.translate.instant(
            'To continue to invoicing you must be online, please establish an internet connection and try again.',
          ),
        );
        return false;
      }
      await this.loadingService.present({ content: this.translate.instant('Creating invoice...') });
      const prepared = await prepare();
      const result = prepared.success
        ? await this.createInvoiceService.createInvoice(project, alreadyInvoiced, categoryId)
        : { ...prepared, invoiceInfo: undefined };
      await this.loadingService.dismiss();
      if (result.success && result.invoiceInfo) {
        const { invoiceInfo } = result;
        const invoice: InvoiceParams = { ...params, jobTotal, invoiceInfo, companyID: project.companyId! };
        this.navParamsService.navParams = { ...invoice };
        await this.navController.navigateForward('/invoice');
        return false;
      }
      const text = result.message || 'Unable to create invoice.';
      if (this.errors.isExpiredSession(text)) return false;
      const step = await this.nextSteps.ask(text, [RETRY, SCHEDULE, CANCEL], 'warning');
      if (step !== RETRY) return step === SCHEDULE;
    }
  }
}
