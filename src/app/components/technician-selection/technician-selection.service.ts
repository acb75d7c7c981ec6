import { Injectable, inject } from '@angular/core';
import { TechnicianFilter } from '../../areas/company/technician-lists.service';
import { WindowService } from '../../base/basics/window.service';
import { UserService } from '../../base/server/user.service';
import { TechnicianSelectionPage } from './technician-selection.page';

export interface NamedId {
  id: number;
  name: string;
}

export interface TechnicianOptions extends Omit<TechnicianFilter, 'setupCostCenterID'> {
  employeesSelected?: number[];
  /** Set a kind to false to leave it out of the window. All others are offered. */
  loadOptions?: { employees?: boolean; contractors?: boolean; plants?: boolean };
  pageTitle?: string;
}

/** Lets the user choose technicians, contractors and plant. */
@Injectable({ providedIn: 'root' })
export class TechnicianSelectionService {
  private readonly userService = inject(UserService);
  private readonly windowService = inject(WindowService);

  /**
   * Lets the user pick another technician, or plant. Only those are offered that are assigned to the given type of cost
   * centre.
   */
  async pickOne(companyId: number | null, setupCostCenterID: number | null): Promise<NamedId | undefined> {
    const recordedBy = await this.userService.getEmployeeId();
    const filter: TechnicianFilter = { companyId, setupCostCenterID: setupCostCenterID ?? 0, recordedBy };
    return this.windowService.open(TechnicianSelectionPage, { filter, isTimesForOthers: true });
  }

  /** Lets the user tick several, and gives all that are ticked in the end. */
  select(options: TechnicianOptions): Promise<NamedId[] | undefined> {
    return this.windowService.open(TechnicianSelectionPage, { ...options, filter: options }, true);
  }
}
