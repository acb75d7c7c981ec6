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

  /** Which audits a department has; none where they can't be read. */
  async getDepartmentAuditIds(departmentId: number): Promise<AuditCategoryDepartment[]> {
    try {
      return await this.get({ filters: { departmentId } });
    } catch (error) {
      this.logService.err('getDepartmentAuditIds() super.get() in audit-category-department service ', error);
      return [];
    }
  }
}
