import { Injectable } from '@angular/core';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { ServiceLevel } from './service-level';

@Injectable({ providedIn: 'root' })
export class ServiceLevelsService extends KeptTableService<ServiceLevel> {
  readonly DB_KEY = 'Service-Levels';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ServiceLevel {
    return new ServiceLevel(record);
  }

  override async getBytarVEXId(id: number): Promise<ServiceLevel | undefined> {
    return (await this.loadData()).find(({ tarVEXId }) => tarVEXId === id);
  }

  /** Despite its name, true if the phone has all of these service levels, and false if one is new. */
  async isNewServiceLevel(tarVEXIds: number[]): Promise<boolean> {
    return !(await this.getIdsNotExists(tarVEXIds)).length;
  }
}
