import { PricedValue } from '../../base/basics/money';
import { converted, model } from '../../base/store/model';

/**
 * Rounds to the cent, a half away from zero. 1.005 gives 1.00, because its binary value is a little less than 1.005.
 */
const toCents = (amount?: number | string | null): number => Number((Number(amount) || 0).toFixed(2));

/** An amount without and with tax. */
export class Totals extends model({
  taxExc: converted('TaxExc', toCents),
  taxInc: converted('TaxInc', toCents),
}) {
  /** The amount less `percent`, rounded to the cent. */
  less(percent: number): PricedValue {
    const rest = 1 - percent / 100;
    return { taxExc: toCents(this.taxExc * rest), taxInc: toCents(this.taxInc * rest) };
  }
}
