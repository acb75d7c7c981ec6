import { CustomerLabourRate } from '../customers/customer-labour-rate';
import { CatalogueItem } from '../prices/catalogue-item';
import { LabourRate } from '../prices/labour-rate';
import { PrebuildItem } from '../prices/prebuild-item';
import { PricingTier } from '../prices/pricing-tier';
import { Taxes } from '../prices/taxes';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterCatalogStockItem } from './cost-center-catalog-stock-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { CostCenterPrebuildStockItem } from './cost-center-prebuild-stock-item';
import { SalesProject } from './sales-project';

export type PriceBookItem = CatalogueItem | PrebuildItem | LabourRate | CustomerLabourRate;
export type PriceBookLine = CostCenterCatalogItem | CostCenterPrebuildItem | CostCenterLabourItem;

/** What the price of an item depends on. */
export interface Pricing {
  project: SalesProject | null;
  tier: PricingTier | null;
  /** Missing if the tax codes can't be read. */
  taxes?: Taxes;
}

/** What one unit sells at, not rounded. */
export interface SellPrice {
  priceExc: number;
  priceInc: number;
}

export function lineOf(item: PriceBookItem, qty: number, pricing: Pricing, isAddonApplied = false): PriceBookLine {
  const line =
    item instanceof CatalogueItem
      ? catalogueLineOf(item, qty, pricing, isAddonApplied)
      : item instanceof PrebuildItem
        ? prebuildLineOf(item, pricing, isAddonApplied)
        : CostCenterLabourItem.of(item);
  line.setQty(qty);
  return line;
}

function catalogueLineOf(
  item: CatalogueItem,
  qty: number,
  { project, tier }: Pricing,
  isAddonApplied: boolean,
): CostCenterCatalogItem {
  const setting = item.getItemPricingTierSetting(project);
  const isAddonEnabled = !!setting?.isAddonEnabled;
  const { taxExc, taxInc } = item.getItemSellPrice(project, tier, qty);
  const { addonSellPrice = 0, addonSellPriceInc = 0 } = setting ?? {};
  const isWithAddon = isAddonApplied && isAddonEnabled;
  const { attachments, estimatedTime, favourite, name, partNo, salesTaxCodeId, tarVEXId, uomId } = item;
  return Object.assign(new CostCenterCatalogItem(), {
    isAutoCalculated: true,
    isAddonApplied,
    salesTaxCodeId,
    sellPrice: isWithAddon ? addonSellPrice : taxExc,
    sellPriceInc: isWithAddon ? addonSellPriceInc : taxInc,
    regularSellPrice: taxExc,
    regularSellPriceInc: taxInc,
    addonSellPrice,
    addonSellPriceInc,
    stockItem: Object.assign(new CostCenterCatalogStockItem(), {
      attachments,
      estimatedTime,
      favourite,
      isAddonEnabled,
      name,
      partNo,
      salesTaxCodeId,
      tarVEXId,
      uomTarvexId: uomId,
    }),
  });
}

function prebuildLineOf(item: PrebuildItem, pricing: Pricing, isAddonApplied: boolean): CostCenterPrebuildItem {
  const { isAddonEnabled, isServiceFee, salesTaxCodeId, time } = item;
  const unitPrices = unitPricesOf(item, pricing);
  const { priceExc, priceInc } = prebuildPrice(item, pricing, isAddonApplied && isAddonEnabled);
  const { addonLabour, addonLabourDefaultsTicked, addonLabourInc, addonMaterialSellPriceDefaultsTicked } = item;
  const { addonTime, attachments, flatRate, labourDefaultsTicked, materialSellPriceDefaultsTicked } = item;
  const { description, name, partNo, tarVEXId } = item;
  return Object.assign(new CostCenterPrebuildItem(), {
    isAddonApplied,
    isServiceFee,
    salesTaxCodeId,
    estimatedTime: time,
    sellPrice: priceExc,
    sellPriceInc: priceInc,
    prebuildItem: Object.assign(new CostCenterPrebuildStockItem(), {
      addonLabour,
      addonLabourDefaultsTicked,
      addonLabourInc,
      addonMaterialSellPriceDefaultsTicked,
      addonTime,
      attachments,
      flatRate,
      isAddonEnabled,
      labourDefaultsTicked,
      materialSellPriceDefaultsTicked,
      description,
      name,
      partNo,
      salesTaxCodeId,
      tarVEXId,
      time,
      ...unitPrices,
    }),
  });
}

/** The data of the catalogue item or pre-build that is stored with a line. */
export const stockItemOf = (line: CostCenterCatalogItem | CostCenterPrebuildItem) =>
  line instanceof CostCenterCatalogItem ? line.stockItem : line.prebuildItem;

/**
 * The price of one unit, with the add-on if the line has it. The labour of a pre-build is missing if the labour lines
 * of the cost centre charge for it.
 */
export function unitPriceOf(line: CostCenterCatalogItem | CostCenterPrebuildItem): SellPrice {
  const prices = line instanceof CostCenterCatalogItem ? line : line.prebuildItem;
  return line.isAddonApplied && stockItemOf(line).isAddonEnabled
    ? { priceExc: prices.addonSellPrice, priceInc: prices.addonSellPriceInc }
    : { priceExc: prices.regularSellPrice, priceInc: prices.regularSellPriceInc };
}

/** What the option charges for one unit of a line, including the labour of a pre-build. */
export function linePrice(line: PriceBookLine, costCenter?: CostCenter | null): SellPrice {
  if (line instanceof CostCenterPrebuildItem) return prebuildLinePrice(line, costCenter);
  return line instanceof CostCenterCatalogItem && line.isAddonApplied && line.stockItem.isAddonEnabled
    ? { priceExc: line.addonSellPrice, priceInc: line.addonSellPriceInc }
    : { priceExc: line.sellPrice, priceInc: line.sellPriceInc };
}

function prebuildLinePrice(line: CostCenterPrebuildItem, costCenter?: CostCenter | null): SellPrice {
  const own = unitPriceOf(line);
  const labour = line.getLabourTimePrice(costCenter);
  return { priceExc: own.priceExc + labour.priceExc, priceInc: own.priceInc + labour.priceInc };
}

/** Updates the unit prices of a line from the price book, if that still has the item. */
export function refreshUnitPrices(
  line: CostCenterCatalogItem | CostCenterPrebuildItem,
  item: CatalogueItem | PrebuildItem | undefined,
  pricing: Pricing,
): void {
  if (line instanceof CostCenterPrebuildItem && item instanceof PrebuildItem)
    Object.assign(line.prebuildItem, unitPricesOf(item, pricing));
  if (line instanceof CostCenterCatalogItem && line.isAutoCalculated && item instanceof CatalogueItem) {
    const { taxExc, taxInc } = item.getItemSellPrice(pricing.project, pricing.tier, line.qty);
    Object.assign(line, { regularSellPrice: taxExc, regularSellPriceInc: taxInc });
  }
}

function unitPricesOf(item: PrebuildItem, pricing: Pricing) {
  const regular = prebuildPrice(item, pricing, false);
  const addon = prebuildPrice(item, pricing, true);
  return {
    addonSellPrice: addon.priceExc,
    addonSellPriceInc: addon.priceInc,
    regularSellPrice: regular.priceExc,
    regularSellPriceInc: regular.priceInc,
  };
}

/**
 * The selling price of one pre-build. The project's markup is added to default materials. Default labour is left out,
 * because the labour lines of the cost centre charge for it.
 */
export function prebuildPrice(item: PrebuildItem, { project }: Pricing, isWithAddon: boolean): SellPrice {
  const markup = 1 + (project?.getMaterialMarkup() ?? 0) / 100;
  const hasDefaults = !item.flatRate;
  const sum = (own: SellPrice, materials: SellPrice, isLabourDefault: boolean): SellPrice => ({
    priceExc: materials.priceExc * markup + (isLabourDefault ? 0 : own.priceExc),
    priceInc: materials.priceInc * markup + (isLabourDefault ? 0 : own.priceInc),
  });
  const tierPrice = (): SellPrice => {
    const tierId = project?.getPricingTierTarVEXId();
    const { priceExc = 0, priceInc = 0 } =
      item.pricingTiersPrice.find(({ pricingTierId }) => pricingTierId === tierId) ?? {};
    return { priceExc, priceInc };
  };

  if (isWithAddon) {
    const own = { priceExc: item.addonSellPrice, priceInc: item.addonSellPriceInc };
    const materials = { priceExc: item.addonMaterials, priceInc: item.addonMaterialsInc };
    if (hasDefaults && item.addonMaterialSellPriceDefaultsTicked)
      return sum(own, materials, item.addonLabourDefaultsTicked);
    return hasDefaults && item.addonSellBasedOnBuildTicked ? tierPrice() : own;
  }
  const own = { priceExc: item.regularSellPrice, priceInc: item.regularSellPriceInc };
  const materials = { priceExc: item.materials, priceInc: item.materialsInc };
  if (hasDefaults && item.materialSellPriceDefaultsTicked) return sum(own, materials, item.labourDefaultsTicked);
  return hasDefaults && item.sellBasedOnBuildTicked && item.labourDefaultsTicked ? tierPrice() : own;
}
