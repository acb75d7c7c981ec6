import type { CostCenter } from './cost-center';
import { contentOf, linesOf } from './sale-lines';
import type { SalesProject } from './sales-project';

/** What a customer has signed, or accepted without a signature. */
export interface SignedSale {
  customer: string;
  /** The customer's server id, or 0 while he is new. */
  customerId: number;
  /** The options that the customer takes, with their lines and quantities, as a text to compare. */
  options: string;
  totalInc: number;
  /** When the customer signed (YYYY-MM-DD HH:mm). The signature may be sent much later. */
  signedAt?: string;
  /** Whether the server has the signature. */
  isSent?: boolean;
}

export const signedSaleOf = (project: SalesProject): SignedSale => ({
  customer: project.customerDetails?.getFullName() ?? '',
  customerId: project.customerDetails?.tarVEXId ?? 0,
  options: project.getProjectCostCenters(true).map(describe).sort().join('\n'),
  totalInc: totalOf(project),
});

/** The total of the chosen options, including tax. For a quote in Service, the office's totals count. */
export const totalOf = (project: SalesProject): number =>
  project.getProjectTotals(true, project.moduleName === 'QS').totalInc;

/**
 * Amounts that differ by less than one dollar or euro count as the same, because rounding can cause that: half a cent on
 * the price of a metre is 0.75 on 150 metres of cable.
 */
export const isSameAmount = (one: number, other: number): boolean => Math.abs(one - other) < 1;

/**
 * The signature, if the customer has signed what is chosen now. Empty if the choice, the customer or the amount has
 * changed since.
 */
export const signatureOf = (project: SalesProject): string =>
  isWhole(project, signedOf(project)) ? project.signature : '';

/** Whether a signature on this choice is still to be sent, even if the office has changed the amount since. */
export const isSignatureWaiting = (project: SalesProject): boolean =>
  isOfChoice(project, signedOf(project)) && !project.signed!.isSent;

/**
 * Whether the customer has accepted what is chosen now. If the amount has changed since he signed, this stays true
 * until the signature is sent, when the technician decides whether it counts.
 */
export const isAccepted = (project: SalesProject): boolean => {
  const sale = project.acceptance?.sale;
  return isWhole(project, sale) || (isOfChoice(project, sale) && isSignatureWaiting(project));
};

const signedOf = ({ isQuote, signature, signed }: SalesProject) => (isQuote && signature ? signed : undefined);

const isWhole = (project: SalesProject, sale?: SignedSale): boolean =>
  isOfChoice(project, sale) && isSameAmount(sale!.totalInc, totalOf(project));

function isOfChoice(project: SalesProject, sale?: SignedSale): boolean {
  if (!sale) return false;
  const { customer, customerId, options } = signedSaleOf(project);
  const isSameCustomer = !customerId || !sale.customerId || customerId === sale.customerId;
  return isSameCustomer && customer === sale.customer && options === sale.options;
}

const describe = (option: CostCenter): string =>
  [
    option.isMembership ? option.memberships.map(one => one.membershipTarVEXId).join() : option.name,
    ...linesOf(option)
      .map(line => `${line.qty.toFixed(2)} ${contentOf(line)}`)
      .sort(),
  ].join('; ');
