import { ChangeDetectionStrategy, Component, DoCheck, EventEmitter, Input, Output } from '@angular/core';
import { CatalogueItem } from '../../areas/prices/catalogue-item';
import { CostCenter } from '../../areas/sales/cost-center';
import { CostCenterCatalogItem } from '../../areas/sales/cost-center-catalog-item';
import { PriceBookItem } from '../../areas/sales/price-book-lines';
import { SearchItems } from '../../areas/sales/search-items';
import { ItemRowComponent } from './item-row.component';

/**
 * An item of the price book, to be ticked, given a quantity and added to the open cost centre. Once it is added, the
 * row shows its line there.
 */
@Component({
  selector: 'price-book-row',
  template: `
    <item-row
      [name]="name"
      [price]="price"
      [isFavourite]="isFavourite"
      [hasDetails]="hasDetails"
      [isTicked]="form.get(tickKey)?.value === true"
      [hasQuantity]="searchItems.isItemSelected(item)"
      [quantity]="$any(form.get(qtyKey)?.value)"
      [quantityLabel]="label"
      [error]="searchItems.isQtyFormInvalid(item) ? error : ''"
      [added]="added"
      (isTickedChange)="form.get(tickKey)?.setValue($event)"
      (quantityChange)="form.get(qtyKey)?.setValue($event)"
      (opened)="opened.emit()"
    />
  `,
  imports: [ItemRowComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PriceBookRowComponent implements DoCheck {
  @Input({ required: true }) item!: PriceBookItem;
  @Input({ required: true }) searchItems!: SearchItems;
  /** The discount on the price, in percent. */
  @Input() discount = 0;
  @Input() costCenter?: CostCenter | null;
  @Input() viewPricing = true;
  /** Shows the kind of the item beside its price, even before it is added. */
  @Input() withKind = false;
  @Input() hasDetails = true;
  /** The text that is shown if the quantity is missing. Without it, there is a general one. */
  @Input() missingQty = '';

  @Output() readonly opened = new EventEmitter<void>();

  protected isFavourite = false;
  protected name = '';
  protected price = '';
  protected added = '';
  protected label = '';
  protected error = '';
  protected tickKey = '';
  protected qtyKey = '';

  private shown = '';

  protected get form() {
    return this.searchItems.partsFormGroup;
  }

  /** Working out a price takes time, so this is done only if something about it has changed. */
  ngDoCheck(): void {
    const { costCenter, discount, item, searchItems, viewPricing } = this;
    const line = searchItems.getAddedItem(item);
    const { id, isAddonApplied = false, qty, sellPrice } = (line ?? {}) as Partial<CostCenterCatalogItem>;
    const shown = [id, isAddonApplied, qty, sellPrice, discount, viewPricing].join();
    if (shown === this.shown) return;
    this.shown = shown;
    this.isFavourite = item instanceof CatalogueItem && item.favourite;
    this.name = searchItems.getPriceBookItemName(item);
    this.price = viewPricing
      ? searchItems.getPriceBookItemPrice(item, this.withKind || !!line, discount, costCenter)
      : '';
    this.added = line ? searchItems.getPriceBookItemAddedQty(item) : '';
    this.label = searchItems.getPriceBookItemLabel(item);
    this.error = this.missingQty || searchItems.getPriceBookErrorMessage(item);
    this.tickKey = searchItems.getFormatedCheckBox(item);
    this.qtyKey = searchItems.getFormatedQty(item);
  }
}
