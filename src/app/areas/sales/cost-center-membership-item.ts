import { extended, local, number } from '../../base/store/model';
import { CostCenterItem } from './cost-center-item';

/** A membership that the customer buys with a quote or job. */
export class CostCenterMembershipItem extends extended(CostCenterItem, {
  membershipTarVEXId: number('MembershipId'),
  /** The discount in percent. */
  discount: number('Discount'),
  salesTaxCodeId: number('SalesTaxCodeId'),
  originalSalesTaxCodeId: number('OriginalSalesTaxCodeId'),
  name: local<string>(),
  duration: local<number>(),
}) {
  override resetSalesTaxCodeId(): void {
    this.salesTaxCodeId = this.originalSalesTaxCodeId;
  }
}
