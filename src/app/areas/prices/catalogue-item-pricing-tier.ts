import { listOf, model, number, uuid } from '../../base/store/model';
import { CatalogueItemTierPrice } from './catalogue-item-tier-price';

/** The prices of an item in one pricing tier. `tarVEXId` is the id of that tier. */
export class CatalogueItemPricingTier extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  prices: listOf('Prices', CatalogueItemTierPrice),
}) {}
