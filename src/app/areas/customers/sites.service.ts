import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column, Condition } from '../../base/store/table-types';
import { Customer } from './customer';
import { MadeHereTableService } from './made-here-table.service';
import { Site } from './site';

@Injectable({ providedIn: 'root' })
export class SitesService extends MadeHereTableService<Site> {
  readonly DB_KEY = 'Sites';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'newCustomerId', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'clientIds', type: 'text', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Site {
    return new Site(record);
  }

  /** By name. Of a customer that is not on the server yet, those that were made for it here. */
  getCustomerSites({ id, tarVEXId }: Pick<Customer, 'id' | 'tarVEXId'>): Promise<Site[]> {
    const isOfCustomer = tarVEXId ? { whereClauseCond: [belongsTo(tarVEXId)] } : { filters: { newCustomerId: id } };
    return this.get({ ...isOfCustomer, sortBy: [({ name }) => name?.toLowerCase()] });
  }
}

/** The column holds a list such as [7,12], in which 1 and 2 are nobody. */
const belongsTo = (customerId: number): Condition => ({
  where: 'clientIds GLOB ?',
  value: [`*[[,]${customerId}[],]*`],
  test: ({ clientIds }) => clientIds.includes(customerId),
});
