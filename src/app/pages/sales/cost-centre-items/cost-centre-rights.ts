import { MobileSecurityGroup } from '../../../base/server/mobile-security-group';

export type CostCentreRights = ReturnType<typeof rightsOf>;

/** What the technician may do on the cost centres of jobs or of quotes. A missing right counts as allowed. */
export function rightsOf(group: MobileSecurityGroup, isQuote: boolean) {
  const { general, serviceGeneral, serviceInvoicing: jobs, serviceQuotes: quotes } = group;
  const [updateTotals, editDiscountOrFee, editDescription] = isQuote
    ? [quotes.updateCostCenterQuoteTotals, quotes.addCostCenterQuoteDiscountAndFee, quotes.editQuoteCostCenterDesc]
    : [
        jobs.allowAdjustJobCostCenterTotal,
        jobs.allowAddCostCenterJobBillingDiscountAndFee,
        serviceGeneral.editCostCenterDescOnJob,
      ];
  const isAllowed = (right?: number) => right !== 0;
  return {
    changeTax: isAllowed(general.updateTax),
    viewPricing: isAllowed(general.viewPricing),
    updateTotals: isAllowed(updateTotals),
    editDiscountOrFee: isAllowed(editDiscountOrFee),
    editDescription: isAllowed(editDescription),
  };
}
