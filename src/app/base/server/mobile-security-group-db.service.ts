import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { Column } from '../store/table-types';
import { TableService } from '../store/table.service';
import { MobileSecurityGroup } from './mobile-security-group';

const RIGHTS = [
  'general',
  'serviceGeneral',
  'serviceAssets',
  'serviceInvoicing',
  'serviceQuotes',
  'quoteAndSales',
  'timesheet',
  'stock',
];

@Injectable({ providedIn: 'root' })
export class MobileSecurityGroupDBService extends TableService<MobileSecurityGroup> {
  readonly DB_KEY = 'Mobile-Security-Group';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    ...RIGHTS.map((colName): Column => ({ colName, type: 'text', isIndex: false })),
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): MobileSecurityGroup {
    return new MobileSecurityGroup(record);
  }
}
