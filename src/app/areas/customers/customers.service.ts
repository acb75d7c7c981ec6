import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { Customer } from './customer';
import { MadeHereTableService } from './made-here-table.service';

@Injectable({ providedIn: 'root' })
export class CustomersService extends MadeHereTableService<Customer> {
  readonly DB_KEY = 'Customers';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'isCompany', type: 'int', isIndex: false },
    { colName: 'customerFullName', type: 'text', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Customer {
    return new Customer(record);
  }
}
