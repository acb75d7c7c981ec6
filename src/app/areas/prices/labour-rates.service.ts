import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { LabourRate } from './labour-rate';

@Injectable({ providedIn: 'root' })
export class LabourRatesService extends TableService<LabourRate> {
  private readonly configService = inject(ConfigService);

  readonly DB_KEY = 'LabourRates';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'isRemoved', type: 'int', isIndex: false },
    { colName: 'customerTemplate', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): LabourRate {
    return new LabourRate(record);
  }

  /** The items whose labour rate still exists and serves the company. */
  async filterArchivedLabourRates<Item extends { tarVEXId: number }>(
    items: Item[],
    labourRates: LabourRate[],
    companyId: number,
  ): Promise<Item[]> {
    const isShared = await this.configService.isSharedDefaults();
    const usable = labourRates.filter(rate => !rate.isRemoved && (isShared || rate.companyId === companyId));
    return items.filter(({ tarVEXId }) => usable.some(rate => rate.tarVEXId === tarVEXId));
  }
}
