import { model, number } from '../../base/store/model';

/** The fixed price of a pre-build in one pricing tier. */
export class PricingTierPrice extends model({
  pricingTierId: number('Id'),
  priceInc: number('PriceInc'),
  priceExc: number('PriceExc'),
}) {}
