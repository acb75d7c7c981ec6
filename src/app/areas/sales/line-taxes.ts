import { Taxes } from '../prices/taxes';
import type { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { PriceBookItem, PriceBookLine, Pricing, lineOf, stockItemOf, unitPriceOf } from './price-book-lines';

/** The tax codes that are set on a cost centre, or on a project, whose new cost centres take them over. */
export type OwnTaxCodes = Pick<CostCenter, 'itemTaxCodeTarVEXId' | 'labourTaxCodeTarVEXId'>;

/**
 * Makes the line that "Add" would make of an item, with its price. `codes` are the tax codes of the option, or those of
 * the project if there is no option yet.
 */
export function newLineOf(
  item: PriceBookItem,
  qty: number,
  pricing: Pricing,
  codes?: OwnTaxCodes | null,
  isAddonApplied = false,
): PriceBookLine {
  const line = lineOf(item, qty, pricing, isAddonApplied);
  if (!pricing.taxes || !codes) return line;
  takeTaxCode(line, codes);
  taxNewLine(line, codes, pricing.taxes);
  return line;
}

/** Gives a new line the tax code that is set on its cost centre, if any. */
export function takeTaxCode(line: CostCenterItem, codes: OwnTaxCodes): void {
  const own = line instanceof CostCenterLabourItem ? codes.labourTaxCodeTarVEXId : codes.itemTaxCodeTarVEXId;
  if (own > 0) line.salesTaxCodeId = own;
}

/**
 * Sets the price of a new line including tax. The price book's own prices including tax are right only for the default
 * tax code.
 */
export function taxNewLine(line: CostCenterItem, { itemTaxCodeTarVEXId }: OwnTaxCodes, taxes: Taxes): void {
  const price = priceInc(line, taxes);
  if (itemTaxCodeTarVEXId > 0) taxUnitPrices(line, taxes);
  const isOfPriceBook = itemTaxCodeTarVEXId <= 0 && hasAddon(line) && stockItemOf(line).isAddonEnabled;
  line.setSellPriceInc(price && isOfPriceBook ? unitPriceOf(line).priceInc : price);
}

/** Works out the prices including tax again after the tax code of a line was changed. */
export function taxAnew(line: CostCenterItem, taxes: Taxes): void {
  const price = priceInc(line, taxes);
  if (!price) return;
  line.setSellPriceInc(price);
  taxUnitPrices(line, taxes);
}

const priceInc = (line: CostCenterItem, taxes: Taxes): number =>
  taxes.add(line.sellPrice, line.salesTaxCodeId, line instanceof CostCenterLabourItem);

/** Works out both unit prices of a line including tax: the one with its add-on and the one without. */
export function taxUnitPrices(line: CostCenterItem, taxes: Taxes): void {
  if (!hasAddon(line)) return;
  const prices = line instanceof CostCenterCatalogItem ? line : line.prebuildItem;
  prices.addonSellPriceInc = taxes.add(prices.addonSellPrice, line.salesTaxCodeId);
  prices.regularSellPriceInc = taxes.add(prices.regularSellPrice, line.salesTaxCodeId);
}

const hasAddon = (line: CostCenterItem): line is CostCenterCatalogItem | CostCenterPrebuildItem =>
  line instanceof CostCenterCatalogItem || line instanceof CostCenterPrebuildItem;
