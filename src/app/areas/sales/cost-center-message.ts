import { EntityType } from '../../base/basics/entity-type';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { ifSet } from '../../base/queue/if-set';
import { entityOf } from '../../base/queue/message-entity';
import { UserService } from '../../base/server/user.service';
import { newCatalogueItem } from './catalogue-item-message';
import { CostCenter } from './cost-center';
import { newLabourItem } from './labour-item-message';
import { wholeOneOff } from './one-off-message';
import { newPrebuildItem } from './prebuild-item-message';
import { SalesProject } from './sales-project';

const ITEMS: readonly string[] = ['catalogue-item', 'pre-build-item', 'one-off', 'labour-item'] satisfies EntityType[];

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
        // It may have been taken out of the project before its deletion is queued.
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
    OneOffs: costCenter.oneOffs.map(wholeOneOff),
    Labors: costCenter.labors.map(newLabourItem),
    ...(membership && {
      Memberships: { MembershipId: membership.membershipTarVEXId, SalesTaxCodeId: membership.salesTaxCodeId },
    }),
  };
}

export const taxCodesOf = ({ itemTaxCodeTarVEXId, labourTaxCodeTarVEXId }: CostCenter | SalesProject) =>
  ifSet({ ItemTaxCodeId: itemTaxCodeTarVEXId, LabourTaxCodeId: labourTaxCodeTarVEXId });

export class CostCenterPostMessage extends PostMessage(CostCenterEntity) {
  override bodyOf(costCenter: CostCenter): object {
    const { projectObj } = this.entity;
    return projectObj instanceof SalesProject ? newCostCenter(costCenter, projectObj) : {};
  }

  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) || isOfLine(this, waiting);
  }
}

export class CostCenterPatchMessage extends PatchMessage(CostCenterEntity) {
  override bodyOf(costCenter: CostCenter): object {
    const { name, description, type, setupCostCenterTarVEXId } = costCenter;
    return {
      Name: name,
      Description: description,
      ...(this.entity.projectObj['isQuote'] && { Type: type }),
      ...taxCodesOf(costCenter),
      ...ifSet({ CostCenter: setupCostCenterTarVEXId }),
    };
  }

  /** Also its deletion: whoever changes it wants to keep it. */
  override replaces(waiting: ApiMessage): boolean {
    return this.isSameRecord(waiting);
  }
}

export class CostCenterDeleteMessage extends DeleteMessage(CostCenterEntity) {
  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) || isOfLine(this, waiting);
  }
}

/** A cost centre comes with all its items, and goes with them. */
const isOfLine = ({ entityId, entityParentOneId }: ApiMessage, waiting: ApiMessage) =>
  ITEMS.includes(waiting.entityType) &&
  waiting.entityParentOneId === entityParentOneId &&
  waiting.entityParentTwoId === entityId;
