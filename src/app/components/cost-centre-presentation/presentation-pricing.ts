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
  /** The lines that the row adds up: a single item, or all labour of the option. */
  lines: CostCenterItem[];
  name: string;
  partNo: string;
  /** The quantity. Missing for labour and one-off items, which show none. */
  qty?: number;
  /** The prices of the row. Missing until the details of the option are shown. */
  prices?: ReturnType<PresentationPricing['getItemPrices']>;
}

/** What an option costs without a membership, with the project's own, and with the best one that is offered. */
@Directive()
export abstract class PresentationPricing implements DoCheck {
  abstract estimate: CostCenter;
  abstract project: SalesProject;
  abstract view: 'option' | 'static';

  protected presentationItems: PresentationItem[] = [];
  protected toggleShowDetails = false;
  /** The discount of the best membership that is offered, in percent. */
  protected bestMembershipDiscount = 0;

  protected price = '';
  protected bestPrice = '';
  protected todaysPrice = '';
  protected savingsAmount = '';
  protected bestSavingsAmount = '';

  private readonly numbersService = inject(NumbersService);
  private pricedTotals?: CostCenter['totals'];

  /** Works out the prices again if the option has new totals, as it has after any change of its price. */
  ngDoCheck(): void {
    if (this.estimate.totals !== this.pricedTotals) this.updateAllPricing();
  }

  protected updateAllPricing(): void {
    const { estimate, view } = this;
    const { totals } = estimate;
    const regular = estimate.getItemsTotals();
    const best = estimate.getItemsTotals(this.bestMembershipDiscount);
    this.pricedTotals = totals;
    this.price = this.format(view === 'option' ? regular : totals);
    this.bestPrice = this.format(best);
    // The totals include the discount of the project's membership.
    this.todaysPrice = this.format(totals);
    this.savingsAmount = this.formatDifference(regular, totals);
    this.bestSavingsAmount = this.formatDifference(regular, best);
    if (this.toggleShowDetails) for (const item of this.presentationItems) item.prices = this.getItemPrices(item);
  }

  protected getItemPrices({ dbItem, lines }: PresentationItem) {
    const { bestMembershipDiscount, estimate, project } = this;
    const total = estimate.getTotalsOf(lines);
    const todays = estimate.getTotalsOf(lines, project.getFullDiscount());
    const regular = this.calculateRegularItemTotal(dbItem);
    return {
      isAddonApplied: isFromPriceBook(dbItem) && dbItem.isAddonApplied,
      total: this.format(total),
      subTotal: this.format(todays),
      bestSubTotal: this.format(estimate.getTotalsOf(lines, bestMembershipDiscount)),
      savings: this.formatDifference(total, todays),
      // What the item would cost without its add-on price.
      regularTotal: this.format(regular),
      bestRegularSubTotal: this.format((regular * (100 - bestMembershipDiscount)) / 100),
    };
  }

  private format(amount: PricedValue | number): string {
    return this.numbersService.formatCurrency(amount, { companyId: this.project.companyId });
  }

  private formatDifference(price: PricedValue, reduced: PricedValue): string {
    return this.format(this.numbersService.getAmount(price) - this.numbersService.getAmount(reduced));
  }

  private calculateRegularItemTotal(item: CostCenterItem): number {
    if (!isFromPriceBook(item)) return 0;
    const { regularSellPrice, regularSellPriceInc } = item instanceof CostCenterPrebuildItem ? item.prebuildItem : item;
    const [taxExc, taxInc] = [regularSellPrice * item.qty, regularSellPriceInc * item.qty];
    return this.numbersService.getAmount({ taxExc, taxInc });
  }
}

/** Whether a line is an item of the price book. Only such a line may have an add-on price. */
export const isFromPriceBook = (item: CostCenterItem): item is CostCenterCatalogItem | CostCenterPrebuildItem =>
  item instanceof CostCenterCatalogItem || item instanceof CostCenterPrebuildItem;
