import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { NumbersService } from '../../areas/prices/numbers.service';
import { deletedByOffice } from '../../areas/sales/project-changes.service';
import { ProjectsService } from '../../areas/sales/project.service';
import { ConversionBody, ConversionResult, QuoteService } from '../../areas/sales/quote.service';
import { SalesProject } from '../../areas/sales/sales-project';
import { SalesProjectDownloadService, takeCopy } from '../../areas/sales/sales-project-download.service';
import { isSameAmount, isSignatureWaiting, signedSaleOf, totalOf } from '../../areas/sales/signed-sale';
import { AlertService } from '../../base/basics/alert.service';
import { LoadingService } from '../../base/basics/loading.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { NextStepsService } from '../next-steps/next-steps.service';

const CHANGE = translatable('The total was {{before}}. With the prices in tarVEX it is {{total}}.');
const SIGN_AGAIN = translatable('Have it signed again');
const CONVERT = translatable('Convert to a job');
const CANCEL = translatable('Cancel');
const SEND_SIGNATURE = translatable('Send the signature as it was given');
const SEND_UNSIGNED = translatable('Send without a signature');

/**
 * Tells the technician when the office has changed the price of a sale while the customer signed it, or before it
 * becomes a job.
 */
@Injectable({ providedIn: 'root' })
export class ChangedAmountService {
  private readonly alertService = inject(AlertService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly numbersService = inject(NumbersService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly projectsService = inject(ProjectsService);
  private readonly quoteService = inject(QuoteService);
  private readonly translate = inject(TranslateService);

  /**
   * Takes the server's copy over into the project, and tells whether the sale can be sent on. If the amount has
   * changed, the customer must see the new one first. If he has signed already, the technician decides.
   */
  async isAccepted(project: SalesProject, copy: SalesProject): Promise<boolean> {
    const isSigned = isSignatureWaiting(project);
    const change = await this.takeChange(project, copy);
    if (!change) return true;
    if (isSigned) {
      const text = this.translate.instant(
        'The customer has signed {{signed}}. In tarVEX the quote comes to {{total}}.',
        { signed: change.before, total: change.total },
      );
      const step = await this.nextSteps.ask(text, [SIGN_AGAIN, SEND_SIGNATURE, SEND_UNSIGNED], 'warning');
      if (step === SEND_UNSIGNED) await this.projectsService.saveProject(Object.assign(project, { signature: '' }));
      return step === SEND_SIGNATURE || step === SEND_UNSIGNED;
    }
    await this.alertService.present({
      title: this.translate.instant('Prices have changed'),
      message: this.translate.instant(CHANGE, change),
    });
    return false;
  }

  /**
   * Converts a quote to a job. If the office has changed the amount since the customer agreed to it, the technician
   * reads both amounts first. Gives nothing if he cancels.
   */
  async convert(project: SalesProject, body: ConversionBody): Promise<ConversionResult | undefined> {
    await this.loadingService.updateContentOrPresent(this.translate.instant('Converting to a job...'));
    try {
      const copy = await this.projectDownload.getProject(project, project.tarVEXId);
      const change = await this.takeChange(project, copy);
      if (change) {
        await this.loadingService.dismiss();
        const text = this.translate.instant(CHANGE, change);
        const isAgreed = (await this.nextSteps.ask(text, [CONVERT, CANCEL], 'warning')) === CONVERT;
        return isAgreed ? await this.convert(project, body) : undefined;
      }
    } catch (error) {
      // The quote may be gone because an earlier try has converted it. The next request tells.
      if (!deletedByOffice(error)) return { success: false, message: this.errors.getReason(error) };
    }
    return this.quoteService.processConvertQuoteToJob(project, body);
  }

  /**
   * Takes the server's copy over into the project. Gives the old and the new amount if the price has changed since the
   * customer read or signed it.
   */
  private async takeChange(
    project: SalesProject,
    copy: SalesProject,
  ): Promise<{ before: string; total: string } | undefined> {
    const isSigned = isSignatureWaiting(project);
    const before = isSigned ? project.signed!.totalInc : totalOf(project);
    takeCopy(project, copy);
    if (isSigned) project.signed = { ...project.signed, ...signedSaleOf(project), totalInc: before };
    const total = totalOf(project);
    if (isSameAmount(before, total)) return undefined;
    await this.projectsService.saveProject(project);
    const { companyId } = project;
    const format = (amount: number) => this.numbersService.formatCurrency(amount, { companyId });
    return { before: format(before), total: format(total) };
  }
}
