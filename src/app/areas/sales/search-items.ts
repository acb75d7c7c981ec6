import { Injectable, inject } from '@angular/core';
import { FormControl, FormRecord } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { sortedBy } from '../../base/store/sorted-by';
import { CustomerLabourRate } from '../customers/customer-labour-rate';
import { CatalogItemApiService } from '../prices/catalog-item-api.service';
import { CatalogueItem } from '../prices/catalogue-item';
import { LabourRate } from '../prices/labour-rate';
import { NumbersService } from '../prices/numbers.service';
import { PrebuildItem } from '../prices/prebuild-item';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { ItemPricesService } from './item-prices.service';
import { newLineOf } from './line-taxes';
import { PriceBookItem, PriceBookLine, Pricing, SellPrice, lineOf, linePrice, prebuildPrice } from './price-book-lines';
import { SalesProject } from './sales-project';

type ItemType = 'catalogue' | 'prebuild' | 'labor';
/** Ticks and quantities. An emptied quantity is null or ''. */
type Control = FormControl<boolean | number | string | null>;

const KINDS: Record<ItemType, string> = translatable({
  catalogue: 'Catalogue',
  prebuild: 'Pre-build',
  labor: 'Labour',
});

/**
 * The items in a list of the price book, with their ticks and quantities. "Add" publishes a line for each ticked item,
 * which the open option takes.
 */
@Injectable()
export class SearchItems {
  private readonly catalogItemApiService = inject(CatalogItemApiService);
  private readonly eventService = inject(EventService);
  private readonly itemPrices = inject(ItemPricesService);
  private readonly logService = inject(LogService);
  private readonly numbersService = inject(NumbersService);
  private readonly translate = inject(TranslateService);

  priceBookItems: PriceBookItem[] = [];
  partsFormGroup = new FormRecord<Control>({});
  /** The type and server id of each ticked item, for example "catalogue-12". */
  checkedItemsIds: string[] = [];
  /** The lines that the cost centre has. */
  addedItems: PriceBookLine[] = [];
  itemAdded: PriceBookLine | null = null;
  qty?: number | string | null;
  private pricing: Pricing = { project: null, tier: null };
  autoCalcLabor = false;
  /** Whether a new line gets the add-on that the server has set for its item. */
  takesAddons = false;
  /** The labour rates of the company, which have the names that the rates of customers lack. */
  laborRates: LabourRate[] = [];

  setPriceBookItems(items: PriceBookItem[]): void {
    this.priceBookItems = items;
  }

  /** Takes the lines that the cost centre has. An item with a line is unticked, because "Add" would add it again. */
  setAddedItems(lines: PriceBookLine[]): void {
    this.addedItems = lines;
    for (const item of this.priceBookItems)
      if (this.isChecked(item) && this.isItemAdded(item))
        this.partsFormGroup.get(this.getFormatedCheckBox(item))!.setValue(false);
  }

  setAutoCalcLabor(isOn: boolean): void {
    this.autoCalcLabor = isOn;
  }

  setLabourRates(rates: LabourRate[]): void {
    this.laborRates = rates;
  }

  async setProject(project: SalesProject | null): Promise<void> {
    this.pricing = { project, tier: null };
    this.pricing = await this.itemPrices.getPricing(project);
  }

  sortItems(): PriceBookItem[] {
    return (this.priceBookItems = sortedBy(this.priceBookItems, ['displayOrder', 'name']));
  }

  /**
   * Shows these items with nothing ticked. If they only continue the list, like the next hits of a search, all ticks
   * stay.
   */
  list(items: PriceBookItem[], isContinued = false): void {
    this.setPriceBookItems(items);
    if (isContinued) this.addControls(this.partsFormGroup);
    else this.loadForms();
  }

  /** Makes a new form for the listed items, with nothing ticked. */
  loadForms(): void {
    const form = new FormRecord<Control>({});
    this.addControls(form);
    this.partsFormGroup = form;
    this.checkedItemsIds = [];
    form.valueChanges.subscribe(values => {
      this.checkedItemsIds = Object.keys(values)
        .filter(key => key.startsWith('checkbox-') && values[key] === true)
        .map(key => key.slice('checkbox-'.length));
    });
  }

  getItemType(item: PriceBookItem): ItemType {
    if (item instanceof PrebuildItem) return 'prebuild';
    return item instanceof CatalogueItem ? 'catalogue' : 'labor';
  }

  getFormatedCheckBox(item: PriceBookItem): string {
    return `checkbox-${this.idOf(item)}`;
  }

  getFormatedQty(item: PriceBookItem): string {
    return `qty-${this.idOf(item)}`;
  }

  getAddedItem(item: PriceBookItem): PriceBookLine | undefined {
    const type = this.getItemType(item);
    return this.addedItems.find(line => {
      if (line instanceof CostCenterCatalogItem)
        return type === 'catalogue' && line.stockItem.tarVEXId === item.tarVEXId;
      if (line instanceof CostCenterPrebuildItem)
        return type === 'prebuild' && line.prebuildItem.tarVEXId === item.tarVEXId;
      return type === 'labor' && line.laborTypeId === item.tarVEXId;
    });
  }

  isItemAdded(item: PriceBookItem): boolean {
    return !!this.getAddedItem(item);
  }

  getQtyAdded(item: PriceBookItem): number {
    return this.getAddedItem(item)?.qty ?? 0;
  }

  /** Whether the row of an item shows its quantity: if it is ticked, unless it is labour whose time is worked out. */
  isItemSelected(item: PriceBookItem): boolean {
    return !(this.autoCalcLabor && this.getItemType(item) === 'labor') && this.isChecked(item);
  }

  isQtyFormInvalid(item: PriceBookItem): boolean {
    return this.isChecked(item) && !this.hasQty(this.idOf(item));
  }

  isOkToAdd(): boolean {
    return this.checkedItemsIds.length > 0 && this.checkedItemsIds.every(id => this.hasQty(id));
  }

  getIsItemArchived(item: PriceBookItem): boolean {
    if (item instanceof CustomerLabourRate) return false;
    return item instanceof LabourRate ? item.isRemoved : item.archived;
  }

  findPriceBookItem(type: ItemType, tarVEXId: number): PriceBookItem | undefined {
    return this.priceBookItems.find(item => item.tarVEXId === tarVEXId && this.getItemType(item) === type);
  }

  getPriceBookItemName(item: PriceBookItem): string {
    if (item instanceof CustomerLabourRate)
      return this.laborRates.find(({ tarVEXId }) => tarVEXId === item.tarVEXId)?.name ?? '';
    if (item instanceof LabourRate) return item.name.trim();
    return item.partNo.trim() ? `${item.partNo} | ${item.name}` : item.name;
  }

  getPriceBookItemLabel(item: PriceBookItem): string {
    return this.translate.instant(this.getItemType(item) === 'labor' ? 'Time (hrs)' : 'Qty');
  }

  getPriceBookItemAddedQty(item: PriceBookItem): string {
    return `${this.getPriceBookItemLabel(item)} ${this.getQtyAdded(item)}`;
  }

  getPriceBookErrorMessage(item: PriceBookItem): string {
    return this.translate.instant(
      this.getItemType(item) === 'labor' ? 'Time (hrs) must be 0 or higher.' : 'Qty must be provided.',
    );
  }

  /** The price of one unit, at the quantity that the cost centre has already. `discount` is in percent. */
  getPriceBookItemPrice(
    item: PriceBookItem | CostCenterCatalogItem | CostCenterPrebuildItem,
    withKind = false,
    discount = 0,
    costCenter?: CostCenter | null,
  ): string {
    const [type, { priceExc: taxExc, priceInc: taxInc }] = this.priceOf(item, costCenter);
    const price = this.numbersService.formatCurrency(
      { taxExc, taxInc },
      {
        companyId: this.pricing.project?.companyId,
        discount,
        priceLabel: type === 'labor' ? ` ${this.translate.instant('/ hr')}` : '',
        showTaxLabel: true,
      },
    );
    return withKind ? `${price} | ${this.translate.instant(KINDS[type])}` : price;
  }

  getSellPrice(item: PrebuildItem, isWithAddon = false): SellPrice {
    return prebuildPrice(item, this.pricing, isWithAddon);
  }

  /** Whether a new line of this item gets its add-on. Pre-builds never do, because the server sets none for them. */
  hasAddon(item: PriceBookItem): boolean {
    return this.takesAddons && item instanceof CatalogueItem && item.addonApplied;
  }

  /** Notes the line and the quantity of an item for the page with its details. */
  openListItem(item: PriceBookItem): void {
    this.itemAdded = this.getAddedItem(item) ?? null;
    this.qty = this.itemAdded ? this.itemAdded.qty : this.qtyOf(this.idOf(item));
  }

  getAddedItems(): PriceBookLine[] {
    return this.addedItems;
  }

  getPartFormGroup(): FormRecord<Control> {
    return this.partsFormGroup;
  }

  getQty(): number | string | null | undefined {
    return this.qty;
  }

  getItemAdded(): PriceBookLine | null {
    return this.itemAdded;
  }

  /** Makes a line of each ticked item. */
  async addItems(): Promise<void> {
    const { checkedItemsIds, priceBookItems, pricing } = this;
    const checked = checkedItemsIds.flatMap(id => {
      const item = priceBookItems.find(listed => this.idOf(listed) === id);
      return item ? [{ item, qty: Number(this.qtyOf(id) ?? 0) }] : [];
    });
    // The ticks go at once, so that a second tap finds nothing to add while the images are fetched.
    this.uncheckFields();
    const downloaded = await this.catalogItemApiService
      .downloadItemAttachments(checkedItemsIds, priceBookItems, pricing.project?.companyId ?? 0)
      .catch(error => {
        this.logService.err('The images of the items are missing.', error);
        return null;
      });
    for (const { item, qty } of checked) {
      if (item instanceof CatalogueItem && downloaded) this.setItemAttachment(item, downloaded);
      const line = lineOf(item, qty, pricing, this.hasAddon(item));
      this.addedItems = [...this.addedItems, line];
      this.itemAdded = line;
      this.eventService.publish('EVENT_PRICEBOOK_ITEM_CREATED', line);
    }
  }

  uncheckFields(): void {
    this.partsFormGroup.patchValue(Object.fromEntries(this.checkedItemsIds.map(id => [`checkbox-${id}`, false])));
    this.checkedItemsIds = [];
  }

  /** Gives an item its downloaded image. Returns nothing if the item needs none, or if none was downloaded. */
  setItemAttachment(item: CatalogueItem, downloaded: CatalogueItem[]): CatalogueItem | undefined {
    if (!item.isImageAvailable || item.attachments.default.isAttachment) return undefined;
    const withImage = downloaded.find(({ tarVEXId }) => tarVEXId === item.tarVEXId);
    return withImage && Object.assign(item, { attachments: withImage.attachments });
  }

  private priceOf(
    item: PriceBookItem | CostCenterCatalogItem | CostCenterPrebuildItem,
    costCenter?: CostCenter | null,
  ): [ItemType, SellPrice] {
    const isLine = item instanceof CostCenterCatalogItem || item instanceof CostCenterPrebuildItem;
    const line = isLine ? item : this.lineFor(item, costCenter);
    const price = linePrice(line, costCenter);
    if (line instanceof CostCenterCatalogItem) return ['catalogue', price];
    return [line instanceof CostCenterPrebuildItem ? 'prebuild' : 'labor', price];
  }

  /**
   * The line that the option has of an item, or the one that "Add" would make. If its price follows the quantity, the
   * line is priced again.
   */
  private lineFor(item: PriceBookItem, costCenter?: CostCenter | null): PriceBookLine {
    const added = this.getAddedItem(item);
    if (added && !(added instanceof CostCenterCatalogItem && added.isAutoCalculated)) return added;
    const isAddonApplied = added ? added.isAddonApplied : this.hasAddon(item);
    return newLineOf(item, added?.qty || 1, this.pricing, costCenter ?? this.pricing.project, isAddonApplied);
  }

  private addControls(form: FormRecord<Control>): void {
    for (const item of this.priceBookItems) {
      if (form.contains(this.getFormatedQty(item))) continue;
      form.addControl(this.getFormatedCheckBox(item), new FormControl(null), { emitEvent: false });
      form.addControl(this.getFormatedQty(item), new FormControl(1), { emitEvent: false });
    }
  }

  private idOf(item: PriceBookItem): string {
    return `${this.getItemType(item)}-${item.tarVEXId}`;
  }

  private isChecked(item: PriceBookItem): boolean {
    return this.partsFormGroup.get(this.getFormatedCheckBox(item))?.value === true;
  }

  private qtyOf(id: string): number | string | null | undefined {
    return this.partsFormGroup.get(`qty-${id}`)?.value as number | string | null | undefined;
  }

  private hasQty(id: string): boolean {
    return (this.qtyOf(id) ?? '') !== '';
  }
}
