import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { CreateInvoiceService } from '../../../areas/billing/create-invoice.service';
import { InvoiceParams } from '../../../areas/billing/invoice-info';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { SalesProject } from '../../../areas/sales/sales-project';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';

interface Step {
  success: boolean;
  message?: string;
}

/** Has a job invoiced and opens the invoice, or tells why there is none and what can be done then. */
@Injectable()
export class NewInvoiceService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly createInvoiceService = inject(CreateInvoiceService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** `prepare` sends what the server must know before. True when the technician would rather go to his schedule. */
  async create(
    project: ProjectTS | SalesProject,
    categoryId: number | undefined,
    params: Omit<InvoiceParams, 'invoiceInfo' | 'companyID'>,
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
        ? await this.createInvoiceService.createInvoice(project, categoryId)
        : { ...prepared, invoiceInfo: undefined };
      await this.loadingService.dismiss();
      if (result.success && result.invoiceInfo) {
        const invoice: InvoiceParams = { ...params, invoiceInfo: result.invoiceInfo, companyID: project.companyId! };
        this.navParamsService.navParams = { ...invoice };
        await this.navController.navigateForward('/invoice');
        return false;
      }
      const choice = await this.askWhatNext(result.message || 'Unable to create invoice.');
      if (choice !== 'retry') return choice === 'schedule';
    }
  }

  private async askWhatNext(header: string): Promise<string | undefined> {
    const icon = 'chevron-forward';
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      cssClass: 'warning',
      header,
      subHeader: this.translate.instant('What would you like to do next?'),
      buttons: [
        { icon, text: this.translate.instant('Try again'), role: 'retry' },
        { icon, text: this.translate.instant('Go to schedule'), role: 'schedule' },
        { icon, text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    return (await sheet.onDidDismiss()).role;
  }
}
