import { BilledPart, getInvoiceTotals } from './job-billing';

it.each<[string, Partial<BilledPart>[], number[]]>([
  [
    'what was invoiced before is left out',
    [
      { taxExc: 100, taxInc: 110, alreadyInvoiced: 20 },
      { taxExc: 50, taxInc: 55 },
    ],
    [150, 15, 20, 145],
  ],
  ['totals may come as texts', [{ taxExc: '100.50' as never, taxInc: '110.55' as never }], [100.5, 10.05, 0, 110.55]],
  ['a job without anything on it', [], [0, 0, 0, 0]],
])('%s', (_, parts, [subTotal, tax, alreadyInvoiced, total]) => {
  const totals = getInvoiceTotals(parts as BilledPart[]);
  expect(totals.subTotal).toBeCloseTo(subTotal);
  expect(totals.tax).toBeCloseTo(tax);
  expect(totals.alreadyInvoiced).toBe(alreadyInvoiced);
  expect(totals.total).toBeCloseTo(total);
});
