import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService, FormattedError } from '../../base/server/api.service';
import { GONE, Unanswered } from '../../base/server/unanswered';
import { CostCentrePlace, StockItemService } from './stock-item.service';

interface OneOffLine {
  Description: string;
  SalesTaxCode: number;
  Total: { Qty: number };
  Type: 'Material' | 'Labour';
  /** The price of one unit, either without tax or, in `SellPriceInc`, with tax. */
  SellPrice?: number;
  SellPriceInc?: number;
}

/**
 * Adds and changes one-off lines of a cost centre, on the server at once. One-off lines are typed in, not chosen from a
 * list.
 */
@Injectable({ providedIn: 'root' })
export class OneOffApiService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly stockItemService = inject(StockItemService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private readonly newLines = new Unanswered('one-off lines');

  /**
   * Changes the line with `lineId`, or adds a new one (for `thing` see `Unanswered`). Tells the technician if that
   * fails.
   */
  async submit(
    place: CostCentrePlace,
    isInvoicing: boolean,
    body: OneOffLine,
    thing: string,
    lineId?: number,
  ): Promise<boolean> {
    await this.loadingService.present({ content: this.translate.instant('Submitting to tarVEX...') });
    try {
      if (lineId) await this.api.patch(this.routeTo(place, isInvoicing, lineId), body);
      else await this.add(place, isInvoicing, body, thing);
      return true;
    } catch (error) {
      this.logService.err('A one-off item was not saved.', error);
      if (!this.errors.isExpiredSession(error))
        void this.toastService.presentToast(
          this.translate.instant('Unable to save the item'),
          ToastOptions.untilClosed(),
        );
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async add(place: CostCentrePlace, isInvoicing: boolean, body: OneOffLine, thing: string): Promise<void> {
    const send = async (apiMessageId: string, earlier: object[]) => {
      const made = await this.api.post<{ Id: number } | null>(this.routeTo(place, isInvoicing), body, { apiMessageId });
      if (!made || !earlier.length) return;
      const route = this.routeTo(place, isInvoicing, made.Id);
      await this.api.patch(route, body, { throwFullError: true }).catch((error: FormattedError) => {
        throw error.status === 404 ? GONE : error;
      });
    };
    await this.newLines.send(body, send, thing);
  }

  private routeTo(place: CostCentrePlace, isInvoicing: boolean, lineId: number | '' = ''): string {
    const { companyId, projectId, sectionId, costCenterId, isQuote } = place;
    const { projectType, moduleName } = this.stockItemService.setModulenameAndProjectType(isQuote, isInvoicing);
    const costCentre = `${projectType}/${projectId}/sections/${sectionId}/costCenters/${costCenterId}`;
    return `companies/${companyId}/${costCentre}/oneOffs/${lineId}?module=${moduleName}`;
  }
}
