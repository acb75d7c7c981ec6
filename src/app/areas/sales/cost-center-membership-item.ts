import { extended, local, number } from '../../base/store/model';
import { CostCenterItem } from './cost-center-item';

/** The membership that is sold with a quote. */
export class CostCenterMembershipItem extends extended(CostCenterItem, {
  membershipTarVEXId: number('MembershipId'),
  /** Percent. */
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
