import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { CatalogueItemService } from '../../../areas/prices/catalogue-item.service';
import { ItemPictureService } from '../../../areas/prices/item-picture.service';
import { Prebuild } from '../../../areas/prices/prebuild';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PrebuildItemService } from '../../../areas/prices/prebuild-item.service';
import { PrebuildPart } from '../../../areas/prices/prebuild-part';
import { CostCenterCatalogItem } from '../../../areas/sales/cost-center-catalog-item';
import { CostCenterPrebuildItem } from '../../../areas/sales/cost-center-prebuild-item';
import { ItemPricesService } from '../../../areas/sales/item-prices.service';
import { newLineOf, taxUnitPrices } from '../../../areas/sales/line-taxes';
import {
  Pricing,
  SellPrice,
  lineOf,
  linePrice,
  refreshUnitPrices,
  stockItemOf,
  unitPriceOf,
} from '../../../areas/sales/price-book-lines';
import { ImagesService } from '../../../base/basics/images.service';
import { PricedValue } from '../../../base/basics/money';
import { translatable } from '../../../base/basics/translatable';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { QuantityFieldComponent } from '../../../components/quantity-field/quantity-field.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { UnitPriceComponent } from '../../../components/unit-price/unit-price.component';
import { ValidationErrorComponent } from '../../../components/validation-error/validation-error.component';
import { LineDetails } from '../line-details';

const LINKS = translatable({ brochure: 'Brochure', manual: 'Manual', video: 'Video', other: 'Other' });

type Item = CatalogueItem | PrebuildItem;
type Line = CostCenterCatalogItem | CostCenterPrebuildItem;

/** An item of the price book: what it is, what it costs and how much of it the option has or gets. */
@Component({
  selector: 'page-item-details',
  templateUrl: './item-details.page.html',
  styleUrls: ['../line-details.scss', './item-details.page.scss'],
  imports: [
    AsyncPipe,
    IonButton,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonToggle,
    PageHeaderComponent,
    QuantityFieldComponent,
    SafeHtmlPipe,
    TranslatePipe,
    UnitPriceComponent,
    ValidationErrorComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ItemDetailsPage extends LineDetails<Line> implements OnInit {
  private readonly catalogueItemService = inject(CatalogueItemService);
  private readonly imagesService = inject(ImagesService);
  private readonly itemPrices = inject(ItemPricesService);
  private readonly prebuildItemService = inject(PrebuildItemService);
  protected readonly pictures = inject(ItemPictureService);

  protected readonly smallestQty = 0.00001;
  /** The item in the price book. Missing if the price book no longer has it. */
  private item = this.params.item as Item | undefined;
  private readonly table =
    this.item instanceof PrebuildItem || this.line instanceof CostCenterPrebuildItem
      ? this.prebuildItemService
      : this.catalogueItemService;
  private pricing: Pricing = { project: this.project, tier: null };

  /** Whether the add-on of the item is switched on. */
  protected addon = !!(this.line ?? this.params).isAddonApplied;
  protected readonly addonEnabled = this.isAddonAllowed();
  private isAddonChanged = false;

  protected name = '';
  protected partNo = '';
  protected description = '';
  protected image = '';
  protected links: { label: string; url: string }[] = [];
  protected materials: PrebuildPart[] = [];
  protected time = 0;
  protected price?: PricedValue;

  async ngOnInit(): Promise<void> {
    this.pricing = await this.itemPrices.getPricing(this.project);
    const kept = this.line && stockItemOf(this.line);
    if (kept) this.item = (await this.readItem(kept.tarVEXId)) ?? this.item;
    if (this.item) await this.table.setImage(this.item);

    const shown = this.item ?? kept!;
    const { base64Content, fileType } = shown.attachments.default;
    this.image = this.imagesService.getImageURL(base64Content, fileType);
    this.name = shown.name;
    this.partNo = shown.partNo.trim();
    this.links = Object.entries(LINKS)
      .map(([kind, label]) => ({ label, url: shown.attachments[kind as keyof typeof LINKS].link }))
      .filter(({ url }) => url);
    if (shown instanceof Prebuild) {
      this.description = shown.description;
      this.materials = shown.getParts();
    }
    if (this.line instanceof CostCenterPrebuildItem) this.refreshPrices(this.line);
    this.showPrice();
  }

  protected override changeQty(qty: number | null): void {
    super.changeQty(qty);
    if (this.isNew) this.showPrice();
  }

  protected changeAddon(isOn: boolean): void {
    this.addon = isOn;
    if (this.line) {
      this.line.isAddonApplied = isOn;
      this.isAddonChanged = true;
      this.applySoon();
    }
    this.showPrice();
  }

  /** Adds the item to the option. A second tap does nothing, because the line already exists. */
  protected async done(): Promise<void> {
    if (this.line || !this.item || !this.isValid) return;
    this.add(lineOf(this.item, this.qty!, this.pricing, this.addon) as Line);
    const { page } = this.params;
    if (page) await this.navController.navigateBack(page);
    else this.navController.back();
  }

  protected override change(line: Line, qty?: number): boolean {
    if (!super.change(line, qty) && !this.isAddonChanged) return false;
    this.refreshPrices(line);
    // A price that the server or the office has set stays.
    if (this.isAddonChanged || (line instanceof CostCenterCatalogItem && line.isAutoCalculated)) {
      const { priceExc, priceInc } = unitPriceOf(line);
      line.setSellPrice(priceExc);
      line.setSellPriceInc(priceInc);
    }
    this.showPrice();
    return true;
  }

  /** Updates the unit prices of a line from the price book, and applies the tax of the option. */
  private refreshPrices(line: Line): void {
    const { item, params, pricing, project } = this;
    refreshUnitPrices(line, item, pricing);
    const codes = params.estimate ?? project;
    if (pricing.taxes && codes && codes.itemTaxCodeTarVEXId > 0) taxUnitPrices(line, pricing.taxes);
  }

  private isAddonAllowed(): boolean {
    if (this.line) return stockItemOf(this.line).isAddonEnabled;
    return this.item instanceof CatalogueItem
      ? !!this.item.getItemPricingTierSetting(this.project)?.isAddonEnabled
      : !!this.item?.isAddonEnabled;
  }

  private showPrice(): void {
    const { priceExc: taxExc, priceInc: taxInc } = this.unitPrice();
    this.price = { taxExc, taxInc };
    this.time = this.hours();
  }

  private hours(): number {
    const { addon, item, line } = this;
    if (line instanceof CostCenterCatalogItem && line.tarVEXId && item) return line.estimatedTime;
    const shown = (line instanceof CostCenterPrebuildItem && line.prebuildItem) || item || stockItemOf(line!);
    if (!(shown instanceof Prebuild)) return shown.estimatedTime;
    return addon && shown.isAddonEnabled ? shown.addonTime : shown.time;
  }

  private unitPrice(): SellPrice {
    const { addon, item, line, pricing, project } = this;
    const { estimate } = this.params;
    if (line instanceof CostCenterCatalogItem) return unitPriceOf(line);
    return linePrice(line ?? newLineOf(item!, this.qty ?? 1, pricing, estimate ?? project, addon), estimate);
  }

  private async readItem(id: number): Promise<Item | undefined> {
    try {
      return await this.table.getBytarVEXId(id);
    } catch (error) {
      this.logService.err(`getItemDBData() ${this.table.DB_KEY} ${id}`, error);
      return undefined;
    }
  }
}
