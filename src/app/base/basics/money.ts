export interface PricedValue {
  taxInc: number;
  taxExc: number;
}

/** Rounds the number as it is written, a half away from zero: 1.005 gives 1.01, though its binary value is smaller. */
export function roundAmount(amount: number, decimals = 2): number {
  const [digits, exponent = 0] = String(Math.abs(amount)).split('e');
  const rounded = Math.round(Number(`${digits}e${Number(exponent) + decimals}`)) / 10 ** decimals;
  return amount < 0 && rounded ? -rounded : rounded;
}

/** The server writes an amount as a number or as a text such as $1,234.50. */
export const readAmount = (amount: number | string): number => Number(String(amount).replace(/[$,]/g, '')) || 0;

const formats = new Map<string, Intl.NumberFormat>();

/** The amount as an American writes it, with the currency's short symbol right before the digits. */
export function formatMoney(amount: number, currency: string): string {
  const format =
    formats.get(currency) ??
    new Intl.NumberFormat('en-US', { style: 'currency', currency, currencyDisplay: 'narrowSymbol' });
  formats.set(currency, format);
  const rounded = roundAmount(amount, format.resolvedOptions().maximumFractionDigits);
  return format.format(rounded).replace('\u00a0', '');
}
