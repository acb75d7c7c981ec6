import { MessageConfiguration } from '../../base/basics/message-configuration';
import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { ifSet } from '../../base/queue/if-set';
import { entityOf } from '../../base/queue/message-entity';
import { UserService } from '../../base/server/user.service';
import { newCatalogueItem } from './catalogue-item-message';
import { CostCenter } from './cost-center';
import { newLabourItem } from './labour-item-message';
import { newPrebuildItem } from './prebuild-item-message';
import { SalesProject } from './sales-project';
import { fieldsOfOneOff, fieldsOfOption, taxCodesOf } from './sent-fields';

class CostCenterEntity extends entityOf('cost-center', CostCenter) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.moduleName = this.entityObj['moduleName'];
  }

  override getURL(withId: boolean): string {
    const { projectObj: project, entityObj } = this;
    if (!(project instanceof SalesProject)) return '';
    const { isQuote, tarVEXId, sections } = project;
    const section = withId
      ? (sections.find(({ costCenters }) => costCenters.some(({ id }) => id === this.id)) ??
        // A cost centre that is being deleted may already be missing from the project.
        sections.find(section => section.tarVEXId === entityObj['sectionID']) ??
        sections[0])
      : sections.find(({ isVariation }) => !isVariation);
    const path = section ? `/sections/${section.tarVEXId}/costCenters/${withId ? this.tarVEXId : ''}` : '';
    const query = `?module=${this.moduleName}&appVersion=${UserService.appVersion}`;
    return `/${isQuote ? 'quotes' : 'jobs'}/${tarVEXId}${path}${query}`;
  }
}

/** A cost centre with all that it holds. */
export function newCostCenter(costCenter: CostCenter, { isQuote, serviceFeeId }: SalesProject): object {
  const [membership] = costCenter.memberships;
  return {
    CostCenter: costCenter.setupCostCenterTarVEXId,
    ...ifSet({ Name: costCenter.name, Description: costCenter.description }),
    ...(isQuote && { Type: costCenter.type }),
    ...taxCodesOf(costCenter),
    Catalogs: costCenter.catalogs.map(newCatalogueItem),
    Prebuilds: costCenter.serviceFeesApplied
      ? [{ PrebuildItem: serviceFeeId, Total: { Qty: 1 }, IsAddOnApplied: false }]
      : costCenter.prebuilds.map(newPrebuildItem),
    OneOffs: costCenter.oneOffs.map(fieldsOfOneOff),
    Labors: costCenter.labors.map(newLabourItem),
    ...(membership && {
      Memberships: { MembershipId: membership.membershipTarVEXId, SalesTaxCodeId: membership.salesTaxCodeId },
    }),
  };
}

export class CostCenterPostMessage extends PostMessage(CostCenterEntity) {
  override bodyOf(costCenter: CostCenter): object {
    const { projectObj } = this.entity;
    return projectObj instanceof SalesProject ? newCostCenter(costCenter, projectObj) : {};
  }
}

export class CostCenterPatchMessage extends PatchMessage(CostCenterEntity) {
  override bodyOf(costCenter: CostCenter): object {
    return fieldsOfOption(costCenter, !!this.entity.projectObj['isQuote']);
  }
}

export class CostCenterDeleteMessage extends DeleteMessage(CostCenterEntity) {}
