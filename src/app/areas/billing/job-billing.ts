/** What a cost centre or membership costs, and how much of that was invoiced before. */
export interface BilledPart {
  taxExc: number;
  taxInc: number;
  alreadyInvoiced: number;
}

export interface InvoiceTotals {
  subTotal: number;
  tax: number;
  alreadyInvoiced: number;
  /** What is left to be invoiced, with tax. */
  total: number;
}

export function getInvoiceTotals(parts: BilledPart[]): InvoiceTotals {
  const sumOf = (field: keyof BilledPart) => parts.reduce((sum, part) => sum + Number(part[field] || 0), 0);
  const subTotal = sumOf('taxExc');
  const taxInc = sumOf('taxInc');
  const alreadyInvoiced = sumOf('alreadyInvoiced');
  return { subTotal, tax: taxInc - subTotal, alreadyInvoiced, total: taxInc - alreadyInvoiced };
}

/** A cost centre or a membership in the list. A membership has no `costCenter`, and can't be opened. */
export interface BillingRow<CostCenter = unknown> extends BilledPart {
  name: string;
  costCenter?: CostCenter;
  isLocked: boolean;
  /** Whether other hours are billed than were worked. */
  isTimeDifferent: boolean;
}

export interface BillingSection<Row = BillingRow> {
  tarVEXId: number;
  name: string;
  isVariation: boolean;
  rows: Row[];
}

export interface AccountingCategory {
  Id: number;
  Name: string;
}
