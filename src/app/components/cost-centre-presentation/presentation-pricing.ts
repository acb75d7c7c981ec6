import { inject } from '@angular/core';
import { NumbersService } from '../../areas/prices/numbers.service';
import { CostCenter } from '../../areas/sales/cost-center';
import { CostCenterCatalogItem } from '../../areas/sales/cost-center-catalog-item';
import { CostCenterItem } from '../../areas/sales/cost-center-item';
import { CostCenterPrebuildItem } from '../../areas/sales/cost-center-prebuild-item';
import { SalesProject } from '../../areas/sales/sales-project';
import { PricedValue } from '../../base/basics/money';

/** A row of an option. All labour is one row. */
export interface PresentationItem {
  /** Of what is counted. */
  qty?: number;
  name: string;
  partNo: string;
  dbItem: CostCenterItem;
  isAddonApplied: boolean;
  total: string;
  subTotal: string;
  bestSubTotal: string;
  savings: string;
  /** What it would be without the add-on price. */
  regularTotal: string;
  bestRegularSubTotal: string;
}

/**
 * What an option costs at three levels: without a membership, today with that of the project, and with the best one that is
 * offered.
 */
export abstract class PresentationPricing {
  abstract estimate: CostCenter;
  abstract project: SalesProject;
  abstract view: 'option' | 'static';

  presentationItems: PresentationItem[] = [];
  /** Percent. */
  bestMembershipDiscount = 0;
  savingsAmount = '';
  bestSavingsAmount = '';

  private readonly numbersService = inject(NumbersService);

  get price(): string {
    return this.getSellTotal(this.view === 'option' ? this.estimate.getItemsTotals() : this.estimate.totals);
  }

  get bestPrice(): string {
    return this.getBestSubTotal(this.estimate.getItemsTotals());
  }

  /** The stored totals have the discount already. */
  get todaysPrice(): string {
    return this.getSellTotal(this.estimate.totals);
  }

  updateAllPricing(): void {
    const totals = this.estimate.getItemsTotals();
    this.savingsAmount = this.getSavings(totals);
    this.bestSavingsAmount = this.getBestSavings(totals);
    for (const item of this.presentationItems) Object.assign(item, this.getItemPrices(item.dbItem));
  }

  getItemPrices(item: CostCenterItem) {
    const regular = this.calculateRegularItemTotal(item);
    return {
      isAddonApplied: isFromPriceBook(item) && item.isAddonApplied,
      total: this.getSellTotal(item.totals),
      subTotal: this.getSubTotal(item.totals),
      bestSubTotal: this.getBestSubTotal(item.totals),
      savings: this.getSavings(item.totals),
      regularTotal: this.numbersService.formatCurrency(regular, { companyId: this.project.companyId }),
      bestRegularSubTotal: this.getBestSubTotal(regular),
    };
  }

  private getSellTotal(totals: PricedValue): string {
    return this.numbersService.formatCurrency(totals);
  }

  private getSubTotal(totals: PricedValue): string {
    return this.getShare(totals, 100 - this.project.getMembershipDiscount());
  }

  private getBestSubTotal(totals: PricedValue | number): string {
    return this.getShare(totals, 100 - this.bestMembershipDiscount);
  }

  private getSavings(totals: PricedValue): string {
    return this.getShare(totals, this.project.getFullDiscount());
  }

  private getBestSavings(totals: PricedValue): string {
    return this.getShare(totals, this.bestMembershipDiscount);
  }

  private getShare(totals: PricedValue | number, percent: number): string {
    return this.numbersService.formatCurrency((this.numbersService.getAmount(totals) * percent) / 100);
  }

  private calculateRegularItemTotal(item: CostCenterItem): number {
    if (!isFromPriceBook(item)) return 0;
    const { regularSellPrice, regularSellPriceInc } = item instanceof CostCenterPrebuildItem ? item.prebuildItem : item;
    return this.numbersService.getAmount({
      taxExc: regularSellPrice * item.qty,
      taxInc: regularSellPriceInc * item.qty,
    });
  }
}

/** Such a line may have an add-on price. */
export const isFromPriceBook = (item: CostCenterItem): item is CostCenterCatalogItem | CostCenterPrebuildItem =>
  item instanceof CostCenterCatalogItem || item instanceof CostCenterPrebuildItem;
