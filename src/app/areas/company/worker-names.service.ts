import { Injectable, inject } from '@angular/core';
import { PlantsService } from './plants.service';
import { TimesheetEmployeesService } from './timesheet-employees.service';

/** The names of everybody that time can be recorded for: technicians, contractors and plant. */
@Injectable({ providedIn: 'root' })
export class WorkerNamesService {
  private readonly employeesService = inject(TimesheetEmployeesService);
  private readonly plantsService = inject(PlantsService);

  /** The names by id. If a person and some plant have the same id, the name is that of the person. */
  async getNames(): Promise<Map<number, string>> {
    const workers = [...(await this.plantsService.get()), ...(await this.employeesService.get())];
    return new Map(workers.map(({ tarVEXId, name }) => [tarVEXId!, name]));
  }

  async getName(id: number): Promise<string> {
    return (await this.getNames()).get(id) ?? `#${id}`;
  }
}
