import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { ScheduleRate } from './schedule-rate';

/** The rates at which work is recorded. */
@Injectable({ providedIn: 'root' })
export class ScheduleRatesService extends KeptTableService<ScheduleRate> {
  private readonly configService = inject(ConfigService);

  readonly DB_KEY = 'ScheduleRates-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ScheduleRate {
    return new ScheduleRate(record);
  }

  /** The rates for work on a job or quote. If none of them is meant for the app, only the first one. */
  async getScheduleRates(companyId?: number | null): Promise<ScheduleRate[]> {
    const rates = (await this.getOfCompany(companyId)).filter(({ activityOnly }) => activityOnly === false);
    return shownOrFirst(rates);
  }

  async getDefault(companyId?: number | null): Promise<ScheduleRate | undefined> {
    return (await this.getScheduleRates(companyId))[0];
  }

  /** `id` may be a text, because selectors give it as one. */
  async getScheduleRateById(id: number | string, companyId?: number | null): Promise<ScheduleRate | undefined> {
    return (await this.getOfCompany(companyId)).find(({ tarVEXId }) => tarVEXId === Number(id));
  }

  async getActivityScheduleRates(companyId?: number | null): Promise<ScheduleRate[]> {
    return shownOrFirst(await this.getOfCompany(companyId));
  }

  private async getOfCompany(companyId?: number | null): Promise<ScheduleRate[]> {
    const rates = await this.loadData();
    if (!companyId || (await this.configService.isSharedDefaults())) return rates;
    return rates.filter(rate => rate.companyId === companyId);
  }
}

function shownOrFirst(rates: ScheduleRate[]): ScheduleRate[] {
  const shown = rates.filter(({ showInMobile }) => showInMobile === true);
  return shown.length ? shown : rates.slice(0, 1);
}
