import { converted, model } from '../store/model';

/** An exact half goes away from zero, but 1.005 gives 1.00: its binary value is smaller, and the server's sums use that. */
const toCents = (amount: number | null = 0): number => Number(Number(amount).toFixed(2));

/** An amount without and with tax. */
export class Totals extends model({
  taxExc: converted('TaxExc', toCents),
  taxInc: converted('TaxInc', toCents),
}) {}
