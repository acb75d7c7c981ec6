/*
 * Builds a MobileStatus from a record; as it declares no DB_STRUCTURE of its own, the one from
 * TableService applies.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { MobileStatus } from './mobile-status';

@Injectable({ providedIn: 'root' })
export class MobileStatusesService extends TableService<MobileStatus> {
  readonly DB_KEY = 'MobileStatuses-Sevice';

  createObject(record: ServerRecord): MobileStatus {
    return new MobileStatus(record);
  }
}
