import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { TimesheetEmployee } from './timesheet-employee';

@Injectable({ providedIn: 'root' })
export class TimesheetEmployeesService extends TableService<TimesheetEmployee> {
  readonly DB_KEY = 'TimesheetEmployees-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'assignedCompanies', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): TimesheetEmployee {
    return new TimesheetEmployee(record);
  }

  /** The name of an employee, or an empty text if nobody has the id. */
  async getEmployeeNameById(id: number): Promise<string> {
    try {
      return (await this.getBytarVEXId(id))?.name ?? '';
    } catch (error) {
      this.logService.err(`getEmployeeNameById() ${id}`, error);
      return '';
    }
  }
}
