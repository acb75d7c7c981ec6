import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { ServiceLevel } from './service-level';

@Injectable({ providedIn: 'root' })
export class ServiceLevelsService extends TableService<ServiceLevel> {
  readonly DB_KEY = 'Service-Levels';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ServiceLevel {
    return new ServiceLevel(record);
  }

  /** True when none of them is missing here. */
  async isNewServiceLevel(tarVEXIds: number[]): Promise<boolean> {
    return !(await this.getIdsNotExists(tarVEXIds)).length;
  }
}
