import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { TravelRate } from './travel-rate';

@Injectable({ providedIn: 'root' })
export class TravelRatesService extends TableService<TravelRate> {
  readonly DB_KEY = 'TravelRates-Service';

  createObject(record: ServerRecord): TravelRate {
    return new TravelRate(record);
  }
}
