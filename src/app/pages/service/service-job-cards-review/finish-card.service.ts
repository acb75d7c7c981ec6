import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { CostCenterLabourAPIService } from '../../../areas/billing/cost-center-labour-api.service';
import { QuoteAcceptanceService } from '../../../areas/billing/quote-acceptance.service';
import { SalesProjectDownloadService } from '../../../areas/sales/sales-project-download.service';
import { OpenCard } from '../../../areas/service/open-card';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { Finish, StopWorkResult, TimeTravelService } from '../../../areas/service/time-travel.service';
import { formatDate } from '../../../base/basics/dates';
import { failureText } from '../../../base/basics/failure-text';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NOT_SAVED } from '../../../base/queue/api-message-intake.service';
import { ForegroundResult, InvoiceApiMessageService } from '../../../base/queue/invoice-api-message.service';
import { CommonService } from '../../../base/server/common.service';
import { ServerRecord } from '../../../base/store/server-record';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { UnsentSaleService } from './unsent-sale.service';

/** Ends the work on a card that was reviewed, and leads on to the agenda or to the invoice. */
@Injectable()
export class FinishCardService {
  private readonly commonService = inject(CommonService);
  private readonly invoiceApiMessageService = inject(InvoiceApiMessageService);
  private readonly labourAPI = inject(CostCenterLabourAPIService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly openCards = inject(OpenCardsService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly quoteAcceptance = inject(QuoteAcceptanceService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsentSale = inject(UnsentSaleService);

  /** Set once the finish is queued. If the server's answer is awaited, it may still be missing. */
  finished?: StopWorkResult;

  /**
   * Whether the bill was opened before. Only set with older servers, because only there can the technician come back
   * from it.
   */
  private wasBilled = false;

  /**
   * Finishes a card and opens the next page. `next` is called instead, once the server has the card. After a refusal,
   * this can be called again, and then only sends what is left.
   */
  async finish(card: OpenCard, finish: Finish, next?: (currentDate: string) => Promise<void>): Promise<void> {
    const isAwaited = finish.isInvoicing || !!next;
    this.finished ??= await this.stopWork(card, { ...finish, isAwaited });
    if (!this.finished) return;
    if (!isAwaited) return this.openAgenda();
    const { success, data } = await this.sendMessages();
    if (!success) return;
    if (next) await next(this.hasPassedMidnight() ? formatDate() : card.currentDate);
    else await this.navigateNextPage(data);
  }

  async openAgenda(): Promise<void> {
    if (this.hasPassedMidnight()) this.navParamsService.navParams['currentDate'] = formatDate();
    await this.navController.navigateRoot('/service-tabs');
  }

  private async stopWork(card: OpenCard, finish: Finish): Promise<StopWorkResult | undefined> {
    const { projectInfo, schedule } = card;
    try {
      if (finish.isInvoicing && !(await this.unsentSale.canContinue(projectInfo))) return undefined;
      const finished = await this.timeTravelService.stopWork(projectInfo, schedule, finish);
      card.schedule = finished.schedule;
      // The finish is queued by now, so an error here must not make it fail.
      await this.openCards
        .forget(card)
        .catch(error => this.logService.err('The finished card was not forgotten', error));
      if (projectInfo.isQuote) await this.quoteAcceptance.forget(projectInfo);
      return finished;
    } catch (error) {
      // The company requires a position, and there is none. The technician has been told.
      if (error === false) return undefined;
      this.logService.err(`stopWorkAndFinish() timeTravelService.stopWork projectID: ${projectInfo.tarVEXId}`, error);
      const text = this.translate.instant(NOT_SAVED);
      void this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
      return undefined;
    }
  }

  private async sendMessages(): Promise<ForegroundResult> {
    let result: ForegroundResult;
    do {
      await this.loadingService.updateContentOrPresent(this.translate.instant('Sending to tarVEX...'));
      result = await this.invoiceApiMessageService
        .invoiceForegroundSyncing()
        .catch(error => ({ success: false, message: failureText(error), data: null }))
        .finally(() => this.loadingService.dismiss());
    } while (!result.success && (await this.nextSteps.askToRetry(result.message ?? '')));
    return result;
  }

  private async navigateNextPage(answer: ForegroundResult['data']): Promise<void> {
    if (answer?.['IsJobFullyInvoiced'])
      await this.toastService.presentToast(this.translate.instant('Job is already fully invoiced'));
    // If there is no answer, the technician has discarded the card in the window "Data errors".
    if (!answer || answer['IsJobFullyInvoiced']) return this.openAgenda();
    const isNewBilling = await this.commonService.isMobileAPIVersionGTE('12.0');
    if (this.wasBilled) await this.readAnew(answer['SalesJob']);
    this.wasBilled = !isNewBilling;
    this.navParamsService.navParams = {
      job: isNewBilling ? answer['Project'] : await this.projectDownload.read(answer['SalesJob'], false),
      accountingCategories: answer['AccountingCategories'] ?? [],
      workOrderNotes: this.finished!.schedule.workOrderNotes,
      isNavToCurrentDate: this.hasPassedMidnight(),
    };
    await this.navController.navigateForward(isNewBilling ? '/billing-for-invoicing' : '/service-billing-overview');
  }

  /** Reads the bill again, because the answer to the card lacks what was changed on the bill since. */
  private async readAnew({ Id, CompanyId }: ServerRecord): Promise<void> {
    await this.loadingService.present();
    await this.labourAPI.getSalesModuleJob(Id, CompanyId).finally(() => this.loadingService.dismiss());
  }

  private hasPassedMidnight(): boolean {
    return !!this.finished?.hadRunningBlock && this.finished.hadMultiDayBlocks;
  }
}
