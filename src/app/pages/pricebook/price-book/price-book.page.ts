import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../../environments/environment';
import { CustomerLabourRate } from '../../../areas/customers/customer-labour-rate';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { CatalogueItemService } from '../../../areas/prices/catalogue-item.service';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PrebuildItemService } from '../../../areas/prices/prebuild-item.service';
import { CostCenterCatalogItem } from '../../../areas/sales/cost-center-catalog-item';
import { CostCenterLabourItem } from '../../../areas/sales/cost-center-labour-item';
import { CostCenterPrebuildItem } from '../../../areas/sales/cost-center-prebuild-item';
import { PriceBookItem } from '../../../areas/sales/price-book-lines';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesNavParams } from '../../../areas/sales/sales-nav-params';
import { SearchItems } from '../../../areas/sales/search-items';
import { EventService } from '../../../base/basics/event.service';
import { CommonService } from '../../../base/server/common.service';
import { ItemGroup, ItemList, ItemPage, ItemQuery } from '../../../base/server/item-list';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { PriceBookAddComponent } from '../../../components/item-list/price-book-add.component';
import { PriceBookRowComponent } from '../../../components/item-list/price-book-row.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { EstimatesPricebookTabsPage } from '../estimates-pricebook-tabs/estimates-pricebook-tabs.page';

const A_PAGE = environment.INFINITE_SCROLLING_SIZE;

/** Where the lines of an option come from: lists to open, and a search through what this device holds. */
@Component({
  selector: 'page-price-book',
  templateUrl: './price-book.page.html',
  imports: [
    AsyncPipe,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    ItemListComponent,
    PageHeaderComponent,
    PriceBookAddComponent,
    PriceBookRowComponent,
    TranslatePipe,
  ],
  providers: [SearchItems],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PriceBookPage implements OnInit, ViewDidEnter {
  private readonly catalogueItemService = inject(CatalogueItemService);
  private readonly commonService = inject(CommonService);
  private readonly labourRatesService = inject(LabourRatesService);
  private readonly navController = inject(NavController);
  private readonly prebuildItemService = inject(PrebuildItemService);
  private readonly projectsService = inject(ProjectsService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  protected readonly searchItems = inject(SearchItems);
  protected readonly canViewPricing = this.securityGroupService.canViewPricing();

  /** The tabs around this page, if it is open beside an option. */
  private readonly tabs = inject(EstimatesPricebookTabsPage, { optional: true });
  private readonly params = this.tabs?.params ?? this.projectsService.navParams;
  private readonly project = this.projectsService.project ?? this.params.project;
  protected readonly estimate = this.params.estimate;
  protected readonly title = this.params.isService ? 'Materials/Labour' : 'Price book';

  private customer = this.project?.customerDetails;
  private partItems: (CostCenterCatalogItem | CostCenterPrebuildItem)[] = [];
  private laborItems: CostCenterLabourItem[] = [];
  protected autoCalcLabor = false;
  protected discount = 0;
  private rates: CustomerLabourRate[] = [];

  /** Whether pre-builds and the catalogue are offered. Until this is known, the page shows no lists. */
  protected allowAddMaterialsToJobs?: boolean;
  /**
   * Whether this page searches the items on this device. With a newer server it doesn't, because the catalogue has its
   * own search on the server.
   */
  protected showSearchBar = false;
  protected readonly list = new ItemList<PriceBookItem>(
    { isQuick: true, getItems: query => this.search(query) },
    (items, isContinued) => this.searchItems.list(items, isContinued),
  );

  @ViewChild(ItemListComponent) private readonly itemList?: ItemListComponent<never, never>;

  constructor() {
    this.searchItems.takesAddons = true;
    inject(EventService)
      .events.ADDED_ITEMS_MODIFIED.pipe(takeUntilDestroyed())
      .subscribe(({ autoCalcLabor, customer, laborItems, partItems, project }) => {
        this.partItems = partItems.filter(
          line => line instanceof CostCenterCatalogItem || line instanceof CostCenterPrebuildItem,
        );
        this.laborItems = laborItems as CostCenterLabourItem[];
        this.autoCalcLabor = autoCalcLabor;
        this.customer = customer as typeof this.customer;
        this.discount = (project as typeof this.project)?.getFullDiscount() ?? 0;
        this.showLines();
      });
  }

  async ngOnInit(): Promise<void> {
    const { companyId = 0, isQuote } = this.project ?? {};
    const [{ general }, labourRates] = await Promise.all([
      this.securityGroupService.getUserSecurityGroup(),
      this.labourRatesService.get(),
      this.searchItems.setProject(this.project ?? null),
    ]);
    this.searchItems.setLabourRates(labourRates);
    const own = this.customer?.labourRates ?? [];
    this.rates = await this.labourRatesService.filterArchivedLabourRates(own, labourRates, companyId);
    await this.list.refresh();
    this.showSearchBar = !(await this.isCatalogueOnline());
    this.allowAddMaterialsToJobs = !!isQuote || !!general.selectCatalogueAndPrebuildGroups;
  }

  /** Ends a search when the tab is opened again. Closing a page that was opened from the search doesn't end it. */
  ionViewDidEnter(): void {
    this.itemList?.search('');
  }

  /** Goes back to the tab of the option, which may ask for missing data before it is left. */
  protected goBack(): void {
    if (this.tabs) void this.navController.navigateBack('/estimates-pricebook-tabs/estimate');
    else this.navController.back();
  }

  protected openPrebuilds(): Promise<void> {
    return this.open('/parts', { partsType: 'prebuild', addedItems: this.partItems });
  }

  protected async openCatalogue(): Promise<void> {
    const page = (await this.isCatalogueOnline()) ? '/online-parts' : '/parts';
    await this.open(page, { partsType: 'catalogue', addedItems: this.partItems });
  }

  protected openLabour(): Promise<void> {
    const { autoCalcLabor, customer } = this;
    return this.open('/labour', { addedItems: this.laborItems, autoCalcLabor, customer });
  }

  protected openOneOffItem(): Promise<void> {
    const { itemTaxCodeTarVEXId: itemTaxCodeId, labourTaxCodeTarVEXId: labourTaxCodeId } = this.estimate ?? {};
    return this.open('/one-off-item', { itemTaxCodeId, labourTaxCodeId });
  }

  protected openServiceFees(): Promise<void> {
    return this.open('/parts', { partsType: 'prebuild', type: 'service', addedItems: this.partItems });
  }

  protected async openListItem(item: PriceBookItem): Promise<void> {
    this.searchItems.openListItem(item);
    const { itemAdded, qty } = this.searchItems;
    const isAddonApplied = this.searchItems.hasAddon(item);
    const isPart = item instanceof CatalogueItem || item instanceof PrebuildItem;
    await this.open(isPart ? '/item-details' : '/labour-details', { item, qty, itemAdded, isAddonApplied });
  }

  private async open(page: string, params: SalesNavParams): Promise<void> {
    const { discount, estimate, project } = this;
    this.projectsService.navParams = { ...params, discount, estimate, project };
    await this.navController.navigateForward(page);
  }

  private isCatalogueOnline(): Promise<boolean> {
    return this.commonService.isMobileAPIVersionGTE('4.0');
  }

  private showLines(): void {
    this.searchItems.setAddedItems([...this.partItems, ...this.laborItems]);
    this.searchItems.setAutoCalcLabor(this.autoCalcLabor);
  }

  /** First the labour, then the catalogue, then the pre-builds. */
  private async search({ term, from }: ItemQuery<ItemGroup>): Promise<ItemPage<PriceBookItem>> {
    if (!term) return { items: [] };
    const { companyId = 0 } = this.project ?? {};
    const shown = from ? this.list.level.items : [];
    const rates = this.rates.filter(rate => {
      const name = this.searchItems.getPriceBookItemName(rate);
      return !from && name.toLowerCase().includes(term.toLowerCase());
    });
    const offSet = shown.filter(item => item instanceof CatalogueItem).length;
    const catalogue = await this.catalogueItemService.search(term, companyId, { offSet, limit: A_PAGE + 1 });
    const found = [...rates, ...catalogue.slice(0, A_PAGE)];
    if (catalogue.length > A_PAGE) return { items: found, hasMore: true };

    const prebuilds = await this.prebuildItemService.search(term, companyId, {
      offSet: shown.filter(item => item instanceof PrebuildItem).length,
      limit: A_PAGE + 1,
    });
    return { items: [...found, ...prebuilds.slice(0, A_PAGE)], hasMore: prebuilds.length > A_PAGE };
  }
}
