import { Injectable, inject } from '@angular/core';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { CostCenter } from '../sales/cost-center';
import { ProjectCostCenter } from './project-cost-center';

/** A sales project, or a job or quote of Service. */
interface Project {
  sections: { costCenters: (CostCenter | ProjectCostCenter)[] }[];
}

/** Technicians work only in the cost centres that the office has assigned to them. */
@Injectable({ providedIn: 'root' })
export class CostCenterAccessService {
  private readonly userService = inject(UserService);

  /**
   * A copy of the project with only the cost centres in which the technician may work. If the project itself lacked the
   * others, storing or sending it would lose them.
   */
  async filterAvailableCostcentres<T extends Project>(project: T): Promise<T> {
    const copy = copyOf(project);
    await this.lockUnavailableCostcentres(copy);
    for (const section of copy.sections)
      section.costCenters = section.costCenters.filter(({ hasEmployeeAccess }) => hasEmployeeAccess);
    return copy;
  }

  async lockUnavailableCostcentres({ sections }: Project): Promise<void> {
    const assigned = (await this.userService.get())?.assignedCostCenters ?? [];
    for (const costCenter of sections.flatMap(({ costCenters }) => costCenters))
      costCenter.hasEmployeeAccess = assigned.includes(
        costCenter instanceof CostCenter ? costCenter.setupCostCenterTarVEXId : costCenter.departmentId,
      );
  }
}
