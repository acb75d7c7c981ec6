import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { sortedBy } from '../../base/store/sorted-by';
import { Plant } from './plant';
import { PlantsService } from './plants.service';
import { SetupService } from './setup.service';
import { TimesheetEmployee } from './timesheet-employee';
import { TimesheetEmployeesService } from './timesheet-employees.service';

export interface TechnicianFilter {
  companyId?: number | null;
  /**
   * Whether the time is for an activity. If companies share their defaults, the lists then hold people of all the
   * user's companies.
   */
  isActivity?: boolean;
  /** Lists only people and plant that are assigned to this cost centre. */
  setupCostCenterID?: number;
  /** The user, who is listed in any case. */
  loggedInUser?: TimesheetEmployee;
  /** The employee who records the time. The lists leave him out. */
  recordedBy?: number;
}

export interface TechnicianLists {
  employees: TimesheetEmployee[];
  contractors: TimesheetEmployee[];
  plants: Plant[];
}

/** The people and plant that time can be recorded for, sorted by name. */
@Injectable({ providedIn: 'root' })
export class TechnicianListsService {
  private readonly configService = inject(ConfigService);
  private readonly plantsService = inject(PlantsService);
  private readonly setupService = inject(SetupService);
  private readonly timesheetEmployeesService = inject(TimesheetEmployeesService);

  async getLists(filter: TechnicianFilter): Promise<TechnicianLists> {
    const { companyId, setupCostCenterID, loggedInUser, recordedBy } = filter;
    const [people, plants, shared] = await Promise.all([
      this.timesheetEmployeesService.get(),
      this.plantsService.get(),
      filter.isActivity ? this.getCompaniesThatShare() : undefined,
    ]);
    const companies = shared ?? [companyId || 0];
    const isAssigned = (ids: number[]) => setupCostCenterID === undefined || ids.includes(setupCostCenterID);
    const listed = people.filter(
      person =>
        person.tarVEXId !== recordedBy &&
        person.assignedCompanies.some(id => companies.includes(id)) &&
        isAssigned(person.assignedCostCentreIds),
    );
    if (loggedInUser && !listed.some(({ tarVEXId }) => tarVEXId === loggedInUser.tarVEXId)) listed.push(loggedInUser);
    // Plant belongs to one company. If companies share their defaults, all of them may use it for an activity.
    const isOfCompany = (plant: Plant) =>
      shared ? shared.includes(companyId || 0) : plant.companyId === (companyId || 0);
    return {
      employees: byName(listed.filter(({ isContractor }) => !isContractor)),
      contractors: byName(listed.filter(({ isContractor }) => isContractor)),
      plants: byName(plants.filter(plant => isOfCompany(plant) && isAssigned(plant.assignedCostCentersIDs))),
    };
  }

  private async getCompaniesThatShare(): Promise<number[] | undefined> {
    const companies = await this.setupService.getMultiCompany();
    if (!companies || !(await this.configService.isSharedDefaults())) return undefined;
    return companies.assignedCompanies.map(({ id }) => id);
  }
}

const byName = <T extends { name: string }>(records: T[]) => sortedBy(records, [({ name }) => name.toLowerCase()]);
