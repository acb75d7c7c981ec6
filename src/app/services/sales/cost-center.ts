/*
 * Describes one priced part of a project as a model, whose fields are declared together with the
 * server key they are read from, such as `Name` for `name`. The totals are a nested model, and the
 * five kinds of lines are lists, each with an item class of its own. Fields declared with `local`
 * name no server key, so the app itself has to fill them where they have no default.
 */
import { flag, listOf, local, model, modelOf, number, text, uuid, value } from '../store/model';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterMembershipItem } from './cost-center-membership-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { Totals } from './totals';

/**
 * The `type` field admits one more value beside these two, so `type !== 'Optional'` alone does not
 * prove that a cost center is primary.
 */
export type CostCenterType = 'Primary' | 'Optional';

/** A priced part of a sales project, which the sales pages call an option. */
export class CostCenter extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  setupCostCenterTarVEXId: number('SetupCostCenterId'),
  name: text('Name'),
  isLocked: flag('IsLocked'),
  isLabourTimeMatched: flag('IsLabourTimeMatched').as('IsHazard'),
  /** An amount. */
  alreadyInvoiced: number('AlreadyInvoiced'),
  displayOrder: number('DisplayOrder'),
  type: value<CostCenterType | ''>('Type', ''),
  /** Rich text. */
  description: text('Description'),
  notes: text('Notes'),
  isMembership: flag('IsMembership'),
  itemTaxCodeTarVEXId: number('ItemTaxCodeId'),
  labourTaxCodeTarVEXId: number('LabourTaxCodeId'),
  totals: modelOf('Totals', Totals),
  catalogs: listOf('Catalogs', CostCenterCatalogItem),
  prebuilds: listOf('Prebuilds', CostCenterPrebuildItem),
  labors: listOf('Labors', CostCenterLabourItem),
  oneOffs: listOf('OneOffs', CostCenterOneOffItem),
  memberships: listOf('Memberships', CostCenterMembershipItem),
  moduleName: local('SA'),
  /** For presentation and billing. */
  isSelected: local<boolean>(),
  sectionName: local<string>(),
  sectionID: local<number>(),
}) {}
