import { Injectable, inject } from '@angular/core';
import { PlantsService } from './plants.service';
import { TimesheetEmployeesService } from './timesheet-employees.service';

/** Whom time can be recorded for: technicians, contractors and plant. */
@Injectable({ providedIn: 'root' })
export class WorkerNamesService {
  private readonly employeesService = inject(TimesheetEmployeesService);
  private readonly plantsService = inject(PlantsService);

  /** Whose id is also that of some plant counts as the person. */
  async getName(id: number): Promise<string> {
    const workers = [...(await this.employeesService.get()), ...(await this.plantsService.get())];
    return workers.find(({ tarVEXId }) => tarVEXId === id)?.name ?? `#${id}`;
  }
}
