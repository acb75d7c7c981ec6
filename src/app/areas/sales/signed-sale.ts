import type { CostCenter } from './cost-center';
import { contentOf, linesOf } from './sale-lines';
import type { SalesProject } from './sales-project';

/** What a customer has put his name to, or accepted without one. */
export interface SignedSale {
  customer: string;
  /** His server id; 0 while he is new. */
  customerId: number;
  /** The options that he takes, with how much of what. */
  options: string;
  totalInc: number;
  /** The server has the signature. */
  isSent?: boolean;
}

export const signedSaleOf = (project: SalesProject): SignedSale => ({
  customer: project.customerDetails?.getFullName() ?? '',
  customerId: project.customerDetails?.tarVEXId ?? 0,
  options: project.getProjectCostCenters(true).map(describe).sort().join('\n'),
  totalInc: totalOf(project),
});

/** What is chosen comes to, with tax. The totals of a quote in Service are those of the office. */
export const totalOf = (project: SalesProject): number =>
  project.getProjectTotals(true, project.moduleName === 'QS').totalInc;

/** A difference of less than one comes from rounding. */
export const isSameAmount = (one: number, other: number): boolean => Math.abs(one - other) < 1;

/** The signature on what is chosen now. Another choice, customer or amount has none. */
export const signatureOf = (project: SalesProject): string =>
  isWhole(project, signedOf(project)) ? project.signature : '';

/** Whether a signature on this choice is still to be sent, also where the office asks for another amount by now. */
export const isSignatureWaiting = (project: SalesProject): boolean =>
  isOfChoice(project, signedOf(project)) && !project.signed!.isSent;

/**
 * The customer accepts what is chosen now. Whether his signature on another amount counts, the technician says when it is
 * sent.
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
