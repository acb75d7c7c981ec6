import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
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

  /** The audits for a cost centre of the company's setup. None if they can't be read. */
  async getDepartmentAuditIds(departmentId: number): Promise<AuditCategoryDepartment[]> {
    try {
      return await this.get({ filters: { departmentId } });
    } catch (error) {
      this.logService.err('getDepartmentAuditIds() super.get() in audit-category-department service ', error);
      return [];
    }
  }
}
