import { TaxCode } from './tax-code';

/** Adds tax to prices and takes it off, by the tax codes that were read when this was made. */
export class Taxes {
  constructor(private readonly taxCodes: TaxCode[]) {}

  add(price: number | string, taxCodeId?: number | null, isLabour = false): number {
    const { rate } = this.find(taxCodeId, isLabour) ?? {};
    return rate === undefined ? Number(price) : Number(price) + (Number(price) * rate) / 100;
  }

  remove(price: number | string, taxCodeId?: number | null, isLabour = false): number {
    const { rate } = this.find(taxCodeId, isLabour) ?? {};
    return rate === undefined ? Number(price) : (100 * Number(price)) / (100 + rate);
  }

  /** An id that matches nothing means no tax; without an id the company's default applies. */
  private find(taxCodeId: number | null | undefined, isLabour: boolean): TaxCode | undefined {
    if (taxCodeId && taxCodeId > 0) return this.taxCodes.find(({ tarVEXId }) => tarVEXId === taxCodeId);
    return this.taxCodes.find(
      ({ archived, isLabourDefault, isPartDefault }) => !archived && (isLabour ? isLabourDefault : isPartDefault),
    );
  }
}
