import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { takeCopy } from '../../../areas/sales/sales-project-download.service';
import { isSameAmount, isSignatureWaiting, signedSaleOf, totalOf } from '../../../areas/sales/signed-sale';
import { AlertService } from '../../../base/basics/alert.service';
import { translatable } from '../../../base/basics/translatable';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';

const SIGN_AGAIN = translatable('Have it signed again');
const SEND_SIGNATURE = translatable('Send the signature as it was given');

/** The office may change a sale while the customer signs it. */
@Injectable()
export class ChangedAmountService {
  private readonly alertService = inject(AlertService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly numbersService = inject(NumbersService);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);

  /**
   * Compares what the customer has read or signed with what the server asks for by now. False where he must see that
   * first: the page then shows the server's copy, and his signature waits for him or the technician's word.
   */
  async isAccepted(project: SalesProject, copy: SalesProject): Promise<boolean> {
    const isSigned = isSignatureWaiting(project);
    const before = isSigned ? project.signed!.totalInc : totalOf(project);
    copy.moduleName = project.moduleName;
    const total = totalOf(copy);
    if (isSameAmount(before, total)) return true;
    takeCopy(project, copy);
    if (isSigned) project.signed = { ...signedSaleOf(project), totalInc: before };
    await this.projectsService.saveProject(project);
    return isSigned ? this.maySendSignature(project, before, total) : this.tell(project, before, total);
  }

  private async maySendSignature(project: SalesProject, signed: number, total: number): Promise<boolean> {
    const text = this.translate.instant('The customer has signed {{signed}}. In tarVEX the quote comes to {{total}}.', {
      signed: this.format(project, signed),
      total: this.format(project, total),
    });
    return (await this.nextSteps.ask(text, [SIGN_AGAIN, SEND_SIGNATURE], 'warning')) === SEND_SIGNATURE;
  }

  private async tell(project: SalesProject, before: number, total: number): Promise<false> {
    await this.alertService.present({
      title: this.translate.instant('Prices have changed'),
      message: this.translate.instant('The total was {{before}}. With the prices in tarVEX it is {{total}}.', {
        before: this.format(project, before),
        total: this.format(project, total),
      }),
    });
    return false;
  }

  private format({ companyId }: SalesProject, amount: number): string {
    return this.numbersService.formatCurrency(amount, { companyId });
  }
}
