import { contentOf, linesOf } from './answered-ids';
import type { CostCenter } from './cost-center';
import type { SalesProject } from './sales-project';

/** What a customer has put his name to. */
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

/** Cents come of rounding. */
export const isSameAmount = (one: number, other: number): boolean => Math.abs(one - other) < 1;

/** The signature on what is chosen now. Another choice, customer or amount has none. */
export const signatureOf = (project: SalesProject): string =>
  isOfChoice(project) && isSameAmount(project.signed!.totalInc, totalOf(project)) ? project.signature : '';

/** It is still to be sent, although the office may ask for another amount meanwhile. */
export const isSignatureWaiting = (project: SalesProject): boolean => isOfChoice(project) && !project.signed!.isSent;

function isOfChoice(project: SalesProject): boolean {
  const { isQuote, signature, signed } = project;
  if (!isQuote || !signature || !signed) return false;
  const { customer, customerId, options } = signedSaleOf(project);
  const isSameCustomer = !customerId || !signed.customerId || customerId === signed.customerId;
  return isSameCustomer && customer === signed.customer && options === signed.options;
}

const describe = (option: CostCenter): string =>
  [
    option.isMembership ? option.memberships.map(one => one.membershipTarVEXId).join() : option.name,
    ...linesOf(option)
      .map(line => `${line.qty.toFixed(2)} ${contentOf(line)}`)
      .sort(),
  ].join('; ');
