import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Zone } from './zone';

@Injectable({ providedIn: 'root' })
export class ZonesService extends TableService<Zone> {
  private readonly configService = inject(ConfigService);

  readonly DB_KEY = 'Zones';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Zone {
    return new Zone(record);
  }

  /** Companies that share their customers share their zones, too. */
  async getOfCompany(companyId: number): Promise<Zone[]> {
    const isShared = !companyId || (await this.configService.isSharedCustomers());
    return this.get({ filters: isShared ? {} : { companyId }, sortBy: ['name'] });
  }
}
