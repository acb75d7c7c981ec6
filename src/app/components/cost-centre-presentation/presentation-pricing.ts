import { Directive, DoCheck, inject } from '@angular/core';
import { NumbersService } from '../../areas/prices/numbers.service';
import { CostCenter } from '../../areas/sales/cost-center';
import { CostCenterCatalogItem } from '../../areas/sales/cost-center-catalog-item';
import { CostCenterItem } from '../../areas/sales/cost-center-item';
import { CostCenterPrebuildItem } from '../../areas/sales/cost-center-prebuild-item';
import { SalesProject } from '../../areas/sales/sales-project';
import { PricedValue } from '../../base/basics/money';

/** A row of an option. All labour is one row. */
export interface PresentationItem {
  dbItem: CostCenterItem;
  name: string;
  partNo: string;
  /** Of what is counted. */
  qty?: number;
  /** As soon as they are shown. */
  prices?: ReturnType<PresentationPricing['getItemPrices']>;
}

/**
 * What an option costs at three levels: without a membership, today with that of the project, and with the best one that is
 * offered.
 */
@Directive()
export abstract class PresentationPricing implements DoCheck {
  abstract estimate: CostCenter;
  abstract project: SalesProject;
  abstract view: 'option' | 'static';

  protected presentationItems: PresentationItem[] = [];
  protected toggleShowDetails = false;
  /** Percent. */
  protected bestMembershipDiscount = 0;

  protected price = '';
  protected bestPrice = '';
  protected todaysPrice = '';
  protected savingsAmount = '';
  protected bestSavingsAmount = '';

  private readonly numbersService = inject(NumbersService);
  private pricedTotals?: CostCenter['totals'];

  /** Whatever changes the price of an option gives it new totals. */
  ngDoCheck(): void {
    if (this.estimate.totals !== this.pricedTotals) this.updateAllPricing();
  }

  protected updateAllPricing(): void {
    // They have the discount already.
    const { totals } = this.estimate;
    const itemsTotals = this.estimate.getItemsTotals();
    this.pricedTotals = totals;
    this.price = this.getSellTotal(this.view === 'option' ? itemsTotals : totals);
    this.bestPrice = this.getBestSubTotal(itemsTotals);
    this.todaysPrice = this.getSellTotal(totals);
    this.savingsAmount = this.getSavings(itemsTotals);
    this.bestSavingsAmount = this.getShare(itemsTotals, this.bestMembershipDiscount);
    if (this.toggleShowDetails)
      for (const item of this.presentationItems) item.prices = this.getItemPrices(item.dbItem);
  }

  protected getItemPrices(item: CostCenterItem) {
    const regular = this.calculateRegularItemTotal(item);
    return {
      isAddonApplied: isFromPriceBook(item) && item.isAddonApplied,
      total: this.getSellTotal(item.totals),
      subTotal: this.getShare(item.totals, 100 - this.project.getMembershipDiscount()),
      bestSubTotal: this.getBestSubTotal(item.totals),
      savings: this.getSavings(item.totals),
      // What it would be without the add-on price.
      regularTotal: this.numbersService.formatCurrency(regular, { companyId: this.project.companyId }),
      bestRegularSubTotal: this.getBestSubTotal(regular),
    };
  }

  private getSellTotal(totals: PricedValue): string {
    return this.numbersService.formatCurrency(totals);
  }

  private getBestSubTotal(totals: PricedValue | number): string {
    return this.getShare(totals, 100 - this.bestMembershipDiscount);
  }

  private getSavings(totals: PricedValue): string {
    return this.getShare(totals, this.project.getFullDiscount());
  }

  private getShare(totals: PricedValue | number, percent: number): string {
    return this.numbersService.formatCurrency((this.numbersService.getAmount(totals) * percent) / 100);
  }

  private calculateRegularItemTotal(item: CostCenterItem): number {
    if (!isFromPriceBook(item)) return 0;
    const { regularSellPrice, regularSellPriceInc } = item instanceof CostCenterPrebuildItem ? item.prebuildItem : item;
    const [taxExc, taxInc] = [regularSellPrice * item.qty, regularSellPriceInc * item.qty];
    return this.numbersService.getAmount({ taxExc, taxInc });
  }
}

/** Such a line may have an add-on price. */
export const isFromPriceBook = (item: CostCenterItem): item is CostCenterCatalogItem | CostCenterPrebuildItem =>
  item instanceof CostCenterCatalogItem || item instanceof CostCenterPrebuildItem;
