import { Injectable, inject } from '@angular/core';
import { EventService } from '../../base/basics/event.service';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ItemPricesService } from './item-prices.service';
import { ProjectsService, wholeProject } from './project.service';
import { SalesProject } from './sales-project';

@Injectable({ providedIn: 'root' })
export class ProjectTaxesService {
  private readonly eventService = inject(EventService);
  private readonly itemPricesService = inject(ItemPricesService);
  private readonly projectsService = inject(ProjectsService);

  /** All cost centres take over the tax codes of their project, and their lines the prices with that tax. */
  async apply(project: SalesProject): Promise<void> {
    const changes: MessageConfiguration[] = [];
    for (const costCenter of project.getProjectCostCenters()) {
      costCenter.setItemTaxCodeTarVEXId(project.itemTaxCodeTarVEXId);
      costCenter.setLabourTaxCodeTarVEXId(project.labourTaxCodeTarVEXId);
      await this.itemPricesService.recalculateEstimateTotal(costCenter);
      // Less what the project's membership saves.
      project.updateCostCentersTotals(costCenter);
      if (project.tarVEXId > 0) changes.push({ entityObj: costCenter, projectObj: project });
    }
    this.eventService.publish('EVENT_API_CREATE_MESSAGE', [...changes, wholeProject(project)]);
    await this.projectsService.updateProject(project);
  }
}
