import { Injectable } from '@angular/core';
import { TimesheetEmployee } from '../../services/timesheet/timesheet-employee';

export interface NamedId {
  id: number;
  name: string;
}

export interface TechnicianOptions {
  companyId?: number | null;
  isActivity?: boolean;
  employeesSelected?: number[];
  /** Which of them are offered; all where nothing is said. */
  loadOptions?: { employees?: boolean; contractors?: boolean; plants?: boolean };
  loggedInUser?: TimesheetEmployee;
  pageTitle?: string;
}

/** Technicians, contractors and plant. */
@Injectable({ providedIn: 'root' })
export class TechnicianSelectionService {
  /** One of those who are assigned to the cost centre of the company's setup. */
  pickOne(_companyId: number | null, _setupCostCenterID: number | null): Promise<NamedId | undefined> {
    return Promise.resolve(undefined);
  }

  /** All that are ticked in the end. */
  select(_options: TechnicianOptions): Promise<NamedId[] | undefined> {
    return Promise.resolve(undefined);
  }
}
