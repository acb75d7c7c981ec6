import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { TravelRate } from './travel-rate';

@Injectable({ providedIn: 'root' })
export class TravelRatesService extends KeptTableService<TravelRate> {
  private readonly configService = inject(ConfigService);

  readonly DB_KEY = 'TravelRates-Service';

  createObject(record: ServerRecord): TravelRate {
    return new TravelRate(record);
  }

  async getTravelRateByCompanyId(companyId: number): Promise<TravelRate[]> {
    const rates = await this.loadData();
    if (await this.configService.isSharedDefaults()) return rates;
    return rates.filter(rate => rate.companyId === companyId);
  }
}
