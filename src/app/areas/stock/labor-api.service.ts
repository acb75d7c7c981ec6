import { Injectable, inject } from '@angular/core';
import { translatable } from '../../base/basics/translatable';
import { APIService } from '../../base/server/api.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { LabourRate } from '../prices/labour-rate';
import { Added, StockItemService } from './stock-item.service';

/** A labour line of a cost centre: a labour rate with its hours. */
export interface LabourLine {
  /** The server's id of the labour rate. */
  tarVEXId: number;
  salesTaxCodeId: number;
  time?: number | string | null;
  /** The server id of the line, once there is one. */
  dbID?: number;
}

export interface LabourPlace {
  companyID: number;
  projectId: number;
  sectionID: number;
  costcenterID: number;
  isQuote: boolean;
  isInvoicing: boolean;
  /** Whether the server works out the hours. */
  isAutoCalculateLabour: boolean;
}

/**
 * Changes the labour of a cost centre on the server at once. A function that writes gives false if something did not
 * arrive.
 */
@Injectable({ providedIn: 'root' })
export class LaborApiService {
  private readonly api = inject(APIService);
  private readonly stockItemService = inject(StockItemService);

  /** The labour rates that the customer pays for technicians. */
  async getRates(companyId: number, customerId: number, isInvoicing: boolean): Promise<LabourRate[]> {
    const module = isInvoicing ? 'IV' : 'QS';
    const route = `companies/${companyId}/customerLaborRates/?customerID=${customerId}&module=${module}`;
    const records = await this.api.get<ServerRecord[] | null>(route);
    return (records ?? []).map(record => fromServer(LabourRate, record));
  }

  submitLabour(lines: LabourLine[], place: LabourPlace): Promise<Added> {
    const body = lines.map(line => ({ LaborType: line.tarVEXId, ...changesOf(line, place) }));
    return this.stockItemService.addStock(this.routeTo(place, 'multiple/'), body);
  }

  submitUpdatedLabour(lines: LabourLine[], place: LabourPlace): Promise<boolean> {
    const body = lines.map(line => ({ Id: line.dbID, ...changesOf(line, place) }));
    return this.stockItemService.updateStock(this.routeTo(place, 'multiple/'), body);
  }

  /**
   * Deletes each of the lines, even if another one fails. The busy indicator stays: the caller has more to do, and
   * dismisses it.
   */
  async submitDeletedItems(lines: LabourLine[], place: LabourPlace): Promise<boolean> {
    await this.stockItemService.showLoading(translatable('Updating Data ...'));
    let areGone = true;
    for (const { dbID } of lines)
      if (!(await this.stockItemService.delete(this.routeTo(place, `${dbID}`)))) areGone = false;
    return areGone;
  }

  private routeTo(place: LabourPlace, line: string): string {
    const { companyID, projectId, sectionID, costcenterID, isQuote, isInvoicing } = place;
    const { projectType, moduleName } = this.stockItemService.setModulenameAndProjectType(isQuote, isInvoicing);
    const costCentre = `${projectType}/${projectId}/sections/${sectionID}/costCenters/${costcenterID}`;
    return `companies/${companyID}/${costCentre}/labors/${line}?module=${moduleName}`;
  }
}

const changesOf = ({ salesTaxCodeId, time }: LabourLine, { isAutoCalculateLabour }: LabourPlace) => ({
  IsAutoCalculated: isAutoCalculateLabour,
  SalesTaxCode: salesTaxCodeId,
  Total: { Qty: isAutoCalculateLabour ? 0 : Number(time || 0) },
});
