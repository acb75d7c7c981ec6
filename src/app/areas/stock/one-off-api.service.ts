import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { Unanswered, isChangedSince } from '../../base/server/unanswered';
import { CostCentrePlace, StockItemService } from './stock-item.service';

interface OneOffLine {
  Description: string;
  SalesTaxCode: number;
  Total: { Qty: number };
  Type: 'Material' | 'Labour';
  /** One of the two, of one unit. */
  SellPrice?: number;
  SellPriceInc?: number;
}

/**
 * Writes a line that was typed in into a cost centre on the server at once. Each page has its own: what is sent there once
 * more after a lost answer is the same line, however it was corrected.
 */
@Injectable()
export class OneOffApiService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly stockItemService = inject(StockItemService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private readonly newLines = new Unanswered();

  /** With the id of a line this one is changed. False where it didn't arrive, as the technician has been told. */
  async submit(place: CostCentrePlace, isInvoicing: boolean, body: OneOffLine, lineId?: number): Promise<boolean> {
    await this.loadingService.present({ content: this.translate.instant('Submitting to tarVEX...') });
    try {
      if (lineId) await this.api.patch(this.routeTo(place, isInvoicing, lineId), body);
      else await this.add(place, isInvoicing, body);
      return true;
    } catch (error) {
      this.logService.err('A one-off item was not saved.', error);
      if (!this.errors.isExpiredSession(error))
        void this.toastService.presentToast(this.translate.instant('Unable to save the item'), new ToastOptions(true));
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async add(place: CostCentrePlace, isInvoicing: boolean, body: OneOffLine): Promise<void> {
    const route = this.routeTo(place, isInvoicing);
    const send = async (apiMessageId: string, earlier: object[]) => {
      const made = await this.api.post<{ Id: number } | null>(route, body, { apiMessageId });
      if (made && isChangedSince(earlier, body)) await this.api.patch(this.routeTo(place, isInvoicing, made.Id), body);
    };
    await this.newLines.send(body, send, route);
  }

  private routeTo(place: CostCentrePlace, isInvoicing: boolean, lineId: number | '' = ''): string {
    const { companyId, projectId, sectionId, costCenterId, isQuote } = place;
    const { projectType, moduleName } = this.stockItemService.setModulenameAndProjectType(isQuote, isInvoicing);
    const costCentre = `${projectType}/${projectId}/sections/${sectionId}/costCenters/${costCenterId}`;
    return `companies/${companyId}/${costCentre}/oneOffs/${lineId}?module=${moduleName}`;
  }
}
