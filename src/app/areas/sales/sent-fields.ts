import { ifSet } from '../../base/queue/if-set';
import type { CostCenter } from './cost-center';
import type { CostCenterCatalogItem } from './cost-center-catalog-item';
import type { CostCenterLabourItem } from './cost-center-labour-item';
import type { CostCenterOneOffItem } from './cost-center-one-off-item';
import type { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import type { OwnTaxCodes } from './line-taxes';
import type { SalesProject } from './sales-project';

// The fields that are sent when a record of a sale is changed: always all of them, whichever has changed.

export const taxCodesOf = ({ itemTaxCodeTarVEXId, labourTaxCodeTarVEXId }: OwnTaxCodes): object =>
  ifSet({ ItemTaxCodeId: itemTaxCodeTarVEXId, LabourTaxCodeId: labourTaxCodeTarVEXId });

export const membershipIdOf = ({ projectMembership: { isMembershipApplied, tarVEXId } }: SalesProject): number =>
  (isMembershipApplied && tarVEXId) || -1;

export const fieldsOfProject = (project: SalesProject): object => ({
  Description: project.description,
  Notes: project.notes,
  ...taxCodesOf(project),
  MembershipId: membershipIdOf(project),
});

/** Only a quote has options of two types. */
export const fieldsOfOption = (option: CostCenter, isQuote?: boolean): object => ({
  Name: option.name,
  Description: option.description,
  ...(isQuote && { Type: option.type }),
  ...taxCodesOf(option),
  ...ifSet({ CostCenter: option.setupCostCenterTarVEXId }),
});

export const fieldsOfItem = ({ qty, isAddonApplied }: CostCenterCatalogItem | CostCenterPrebuildItem) => ({
  Total: { Qty: qty },
  IsAddOnApplied: isAddonApplied,
});

export const fieldsOfOneOff = ({ isMaterial, description, sellPrice, salesTaxCodeId, qty }: CostCenterOneOffItem) => ({
  Type: isMaterial ? 'Material' : 'Labour',
  Description: description,
  SellPrice: sellPrice,
  SalesTaxCode: salesTaxCodeId,
  Total: { Qty: qty },
});

export const fieldsOfLabour = ({ isAutoCalculated, salesTaxCodeId, qty }: CostCenterLabourItem) => ({
  IsAutoCalculated: isAutoCalculated,
  SalesTaxCode: salesTaxCodeId,
  Total: { Qty: qty },
});
