import { Injectable, inject } from '@angular/core';
import { EventService } from '../../base/basics/event.service';
import { CommonService } from '../../base/server/common.service';
import { Membership } from '../customers/membership';
import { CostCenter } from './cost-center';
import { CostCenterMembershipItem } from './cost-center-membership-item';
import { ProjectsService } from './project.service';
import { SalesProject } from './sales-project';

/** What the customer chooses of a project that is presented: stored at once, and queued for the server. */
@Injectable({ providedIn: 'root' })
export class CustomerChoiceService {
  private readonly commonService = inject(CommonService);
  private readonly eventService = inject(EventService);
  private readonly projectsService = inject(ProjectsService);

  /**
   * Stores whether the customer takes an option. One that he doesn't take stays in a quote as optional, but is deleted
   * from a job on the server.
   */
  selectCostCenter(project: SalesProject, costCenter: CostCenter, isSelected: boolean): Promise<void> {
    costCenter.isSelected = isSelected;
    if (project.isQuote) costCenter.type = isSelected ? 'Primary' : 'Optional';
    project.updateCostCenter(costCenter);
    return this.save(project);
  }

  /** Sells a membership in place of the one that was chosen before. */
  addMembershipCostCenter(
    project: SalesProject,
    membership: Membership,
    setupCostCenterTarVEXId: number,
  ): Promise<void> {
    project.deleteMembershipCostCenters();
    const item = Object.assign(new CostCenterMembershipItem(), {
      membershipTarVEXId: membership.tarVEXId,
      name: membership.name,
      discount: membership.discount,
      duration: membership.durationNumber,
      sellPrice: membership.sellPrice,
      sellPriceInc: membership.sellPriceInc,
      salesTaxCodeId: membership.salesTaxCodeTarVEXId,
      originalSalesTaxCodeId: membership.salesTaxCodeTarVEXId,
    });
    item.setQty(1);
    const costCenter = Object.assign(new CostCenter(), {
      moduleName: project.moduleName,
      setupCostCenterTarVEXId,
      name: 'Membership',
      type: 'Primary',
      isMembership: true,
      isSelected: true,
      memberships: [item],
    });
    costCenter.updateTotals();
    // This must be the section that `cost-center-message.ts` names in the address of a new cost centre.
    const section = project.sections.find(({ isVariation }) => !isVariation) ?? project.sections[0];
    section.addCostCenter(costCenter);
    return this.updateProjectMembership(project, membership, true);
  }

  /**
   * Takes back the sale of a membership. The customer keeps his own, if any, and its discount counts if `isApplied` is
   * true.
   */
  useOwnMembership(project: SalesProject, own: Membership | undefined, isApplied: boolean): Promise<void> {
    project.deleteMembershipCostCenters();
    return this.updateProjectMembership(project, own, isApplied);
  }

  updateProjectMembership(
    project: SalesProject,
    membership: Membership | undefined,
    isMembershipApplied: boolean,
  ): Promise<void> {
    const { tarVEXId = 0, discount = 0 } = membership ?? {};
    project.projectMembership = { tarVEXId, discount, isMembershipApplied };
    project.updateCostCentersTotals(null, project.moduleName === 'QS');
    this.eventService.publish('EVENT_PRESENTATION_PROJECT_MODIFIED', project);
    return this.save(project);
  }

  private async save(project: SalesProject): Promise<void> {
    // A large project takes a while to store: the choice shows first.
    await this.commonService.sleep(50);
    await this.projectsService.saveProject(project);
  }
}
