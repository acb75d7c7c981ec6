import { flag, listOf, local, model, modelOf, number, text, uuid, value } from '../../base/store/model';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterMembershipItem } from './cost-center-membership-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { Totals } from './totals';

type CostCenterType = 'Primary' | 'Optional';

interface ItemLists {
  catalog: CostCenterCatalogItem[];
  prebuild: CostCenterPrebuildItem[];
  labor: CostCenterLabourItem[];
  oneoff: CostCenterOneOffItem[];
  membership: CostCenterMembershipItem[];
}

type ItemKind = keyof ItemLists;

/** A priced part of a sales project, which the sales pages call an option. */
export class CostCenter extends model(
  {
    id: uuid(),
    tarVEXId: number('Id'),
    setupCostCenterTarVEXId: number('SetupCostCenterId'),
    name: text('Name'),
    isLocked: flag('IsLocked'),
    isLabourTimeMatched: flag('IsLabourTimeMatched').as('IsHazard'),
    alreadyInvoiced: number('AlreadyInvoiced'),
    displayOrder: number('DisplayOrder'),
    type: value<CostCenterType | ''>('Type', ''),
    /** The description as HTML. */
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
    /** Whether the customer takes this option, so that it is billed. */
    isSelected: local<boolean>(),
    sectionName: local<string>(),
    sectionID: local<number>(),
    /** Whether a new cost centre is created with the service fee of its project instead of its own pre-builds. */
    serviceFeesApplied: local<boolean>(),
    hasEmployeeAccess: local<boolean>(),
    /** The labour lines from when they matched the hours worked. They show whether the present lines still do. */
    resolvedLabour: local<CostCenterLabourItem[]>().notRestored(),
  },
  'setItemTaxCodeTarVEXId',
  'setLabourTaxCodeTarVEXId',
) {
  getIsMembershipCostCenter(): boolean {
    return this.isMembership;
  }

  /**
   * The items of a single kind are a list. Several kinds, or all if none is named, are an object with a list for each.
   */
  getItems<Kind extends ItemKind>(kinds: [Kind]): ItemLists[Kind];
  getItems<Kind extends ItemKind = ItemKind>(kinds?: Kind[]): Pick<ItemLists, Kind>;
  getItems(kinds: ItemKind[] = []): CostCenterItem[] | Partial<ItemLists> {
    // The totals are added up in this order.
    const lists: ItemLists = {
      catalog: this.catalogs,
      prebuild: this.prebuilds,
      labor: this.labors,
      oneoff: this.oneOffs,
      membership: this.memberships,
    };
    if (kinds.length === 1) return lists[kinds[0]];
    return kinds.length ? Object.fromEntries(kinds.map(kind => [kind, lists[kind]])) : lists;
  }

  /**
   * Adds an item and updates the totals. `discount` and `fee` are in percent. A labour rate that already has a line is
   * not added again.
   */
  addItem(item: CostCenterItem, discount?: number, fee?: number): void {
    const isThere =
      item instanceof CostCenterLabourItem && this.labors.some(({ laborTypeId }) => laborTypeId === item.laborTypeId);
    if (!isThere) this.itemsLike(item).push(item);
    this.updateTotals(discount, fee);
  }

  deleteItem(item: CostCenterItem, discount?: number, fee?: number): void {
    const items = this.itemsLike(item);
    if (!items.length) return;
    if (items.includes(item)) items.splice(items.indexOf(item), 1);
    this.updateTotals(discount, fee);
  }

  /** Updates the totals after an item was changed. */
  updateItem(item: CostCenterItem, discount?: number, fee?: number): void {
    if (this.itemsLike(item).length) this.updateTotals(discount, fee);
  }

  updateTotals(discount?: number, fee?: number): void {
    this.totals = this.getItemsTotals(discount, fee);
  }

  /** The sum of all lines, each rounded to the cent as it is shown. The discount doesn't apply to memberships. */
  getItemsTotals(discount = 0, fee = 0): Totals {
    const { membership, ...others } = this.getItems();
    const parts = [this.getTotalsOf(Object.values(others).flat(), discount + fee), this.getTotalsOf(membership, fee)];
    const totals = new Totals();
    totals.setTaxExc(parts[0].taxExc + parts[1].taxExc);
    totals.setTaxInc(parts[0].taxInc + parts[1].taxInc);
    return totals;
  }

  /** The sum of these items, each reduced by `percent` and then rounded to the cent. */
  getTotalsOf(items: CostCenterItem[], percent = 0): Totals {
    const totals = new Totals();
    totals.setTaxExc(this.processItemTotals(items, false, percent));
    totals.setTaxInc(this.processItemTotals(items, true, percent));
    return totals;
  }

  processItemTotals(items: CostCenterItem[], withTax = false, percent = 0): number {
    return items.reduce((sum, { totals }) => sum + totals.less(percent)[withTax ? 'taxInc' : 'taxExc'], 0);
  }

  getLabourTotals(discount = 0): Totals {
    return this.getTotalsOf(this.labors, discount);
  }

  /** The items that take the labour tax code. */
  getLabourItems(): CostCenterItem[] {
    return [
      ...this.labors,
      ...this.oneOffs.filter(({ isMaterial }) => !isMaterial),
      ...this.prebuilds.filter(({ isServiceFee }) => isServiceFee),
    ];
  }

  /** The items that take the tax code of parts. */
  getPartItems(): CostCenterItem[] {
    return [
      ...this.catalogs,
      ...this.prebuilds.filter(({ isServiceFee }) => !isServiceFee),
      ...this.oneOffs.filter(({ isMaterial }) => isMaterial),
      ...this.memberships,
    ];
  }

  setItemTaxCodeTarVEXId(id: number): void {
    this.itemTaxCodeTarVEXId = id;
    for (const item of this.getPartItems()) {
      if (id > 0) item.setSalesTaxCodeId(id);
      else item.resetSalesTaxCodeId();
    }
  }

  setLabourTaxCodeTarVEXId(id: number): void {
    this.labourTaxCodeTarVEXId = id;
    if (id > 0) for (const item of this.getLabourItems()) item.setSalesTaxCodeId(id);
  }

  isLabourAutoCalc(): boolean {
    return this.labors.every(({ isAutoCalculated }) => isAutoCalculated);
  }

  /** Hours that the catalogue items and pre-builds take. */
  getLabourTimeFromItems(): number {
    const hours = this.catalogs.reduce((sum, { stockItem, qty }) => sum + stockItem.estimatedTime * qty, 0);
    return this.prebuilds.reduce((sum, item) => sum + item.getLabourTime(), hours);
  }

  private itemsLike(item: CostCenterItem): CostCenterItem[] {
    if (item instanceof CostCenterPrebuildItem) return this.prebuilds;
    if (item instanceof CostCenterCatalogItem) return this.catalogs;
    if (item instanceof CostCenterOneOffItem) return this.oneOffs;
    if (item instanceof CostCenterLabourItem) return this.labors;
    return item instanceof CostCenterMembershipItem ? this.memberships : [];
  }
}
