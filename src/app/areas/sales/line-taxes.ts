import { Taxes } from '../prices/taxes';
import type { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { PriceBookItem, PriceBookLine, Pricing, lineOf, stockItemOf, unitPriceOf } from './price-book-lines';

/** Of a cost centre, or of the project that gives them to a new one. */
export type OwnTaxCodes = Pick<CostCenter, 'itemTaxCodeTarVEXId' | 'labourTaxCodeTarVEXId'>;

/** What "Add" makes of an item, and what it costs then. `codes` are those of the option, or of the project for a new one. */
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

/** A new line takes the tax codes that the cost centre has of its own. */
export function takeTaxCode(line: CostCenterItem, codes: OwnTaxCodes): void {
  const own = line instanceof CostCenterLabourItem ? codes.labourTaxCodeTarVEXId : codes.itemTaxCodeTarVEXId;
  if (own > 0) line.salesTaxCodeId = own;
}

/** What it costs with its tax. The price book knows its own prices with tax by the default tax code only. */
export function taxNewLine(line: CostCenterItem, { itemTaxCodeTarVEXId }: OwnTaxCodes, taxes: Taxes): void {
  const price = priceInc(line, taxes);
  if (itemTaxCodeTarVEXId > 0) taxUnitPrices(line, taxes);
  const isOfPriceBook = itemTaxCodeTarVEXId <= 0 && hasAddon(line) && stockItemOf(line).isAddonEnabled;
  line.setSellPriceInc(price && isOfPriceBook ? unitPriceOf(line).priceInc : price);
}

/** After its tax code was changed. */
export function taxAnew(line: CostCenterItem, taxes: Taxes): void {
  const price = priceInc(line, taxes);
  if (!price) return;
  line.setSellPriceInc(price);
  taxUnitPrices(line, taxes);
}

const priceInc = (line: CostCenterItem, taxes: Taxes): number =>
  taxes.add(line.sellPrice, line.salesTaxCodeId, line instanceof CostCenterLabourItem);

/** Those that the line takes when its add-on is switched. */
export function taxUnitPrices(line: CostCenterItem, taxes: Taxes): void {
  if (!hasAddon(line)) return;
  const prices = line instanceof CostCenterCatalogItem ? line : line.prebuildItem;
  prices.addonSellPriceInc = taxes.add(prices.addonSellPrice, line.salesTaxCodeId);
  prices.regularSellPriceInc = taxes.add(prices.regularSellPrice, line.salesTaxCodeId);
}

const hasAddon = (line: CostCenterItem): line is CostCenterCatalogItem | CostCenterPrebuildItem =>
  line instanceof CostCenterCatalogItem || line instanceof CostCenterPrebuildItem;
