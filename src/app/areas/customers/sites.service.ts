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

  /**
   * The sites of a customer, sorted by name. For a customer that the server doesn't know yet, these are the ones that
   * were made for him on this device.
   */
  getCustomerSites({ id, tarVEXId }: Pick<Customer, 'id' | 'tarVEXId'>): Promise<Site[]> {
    const isOfCustomer = tarVEXId ? { whereClauseCond: [belongsTo(tarVEXId)] } : { filters: { newCustomerId: id } };
    return this.get({ ...isOfCustomer, sortBy: [({ name }) => name?.toLowerCase()] });
  }
}

/**
 * Finds the sites of a customer. The column holds a list such as [7,12], in which the ids 1 and 2 must not be found.
 */
const belongsTo = (customerId: number): Condition => ({
  where: 'clientIds GLOB ?',
  value: [`*[[,]${customerId}[],]*`],
  test: ({ clientIds }) => clientIds.includes(customerId),
});
