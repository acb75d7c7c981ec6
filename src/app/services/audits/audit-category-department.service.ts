import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { AuditCategoryDepartment } from './audit-category-department';

@Injectable({ providedIn: 'root' })
export class AuditCategoryDepartmentService extends TableService<AuditCategoryDepartment> {
  readonly DB_KEY = 'Audit-Category-Departments';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'departmentId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AuditCategoryDepartment {
    return new AuditCategoryDepartment(record);
  }
}
