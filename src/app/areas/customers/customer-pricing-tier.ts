import { flag, model, number } from '../../base/store/model';

/** The pricing tier that a customer has with one company. */
export class CustomerPricingTier extends model({
  tarVEXId: number('Id'),
  /** The markup in percent. */
  materialMarkup: number('MaterialMarkup'),
  /** Whether the tier's own markup applies instead of `materialMarkup`. */
  usePricingDefault: flag('UsePricingTierDefault').as('UsePricingTierDefault'),
  companyId: number('CompanyId'),
}) {}
