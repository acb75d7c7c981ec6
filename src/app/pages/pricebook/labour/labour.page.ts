import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomerLabourRate } from '../../../areas/customers/customer-labour-rate';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SearchItems } from '../../../areas/sales/search-items';
import { ItemList, shortList } from '../../../base/server/item-list';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { PriceBookAddComponent } from '../../../components/item-list/price-book-add.component';
import { PriceBookRowComponent } from '../../../components/item-list/price-book-row.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** The labour rates of a customer, to add to an option. */
@Component({
  selector: 'page-labour',
  templateUrl: './labour.page.html',
  imports: [
    AsyncPipe,
    IonContent,
    ItemListComponent,
    PageHeaderComponent,
    PriceBookAddComponent,
    PriceBookRowComponent,
    TranslatePipe,
  ],
  providers: [SearchItems],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabourPage {
  private readonly labourRatesService = inject(LabourRatesService);
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);
  protected readonly searchItems = inject(SearchItems);
  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();

  /** The parameters of this page, kept here because the next page replaces them. */
  protected readonly params = this.projectsService.navParams;

  protected readonly list = new ItemList(
    shortList(
      () => this.getRates(),
      rate => this.searchItems.getPriceBookItemName(rate),
    ),
  );
  private rates?: CustomerLabourRate[];

  constructor() {
    this.searchItems.setAddedItems(this.params.addedItems ?? []);
    this.searchItems.setAutoCalcLabor(!!this.params.autoCalcLabor);
    void this.searchItems.setProject(this.params.project ?? null).then(() => this.list.refresh());
  }

  protected async openListItem(item: CustomerLabourRate): Promise<void> {
    this.searchItems.openListItem(item);
    const { discount, estimate } = this.params;
    const { itemAdded, qty } = this.searchItems;
    this.projectsService.navParams = { item, qty, itemAdded, discount, estimate };
    await this.navController.navigateForward('/labour-details');
  }

  /** Reads the rates only once. All of them get a checkbox at that time, so that a search keeps the ticks. */
  private async getRates(): Promise<CustomerLabourRate[]> {
    if (!this.rates) {
      const labourRates = await this.labourRatesService.get({ filters: { isRemoved: false } });
      this.searchItems.setLabourRates(labourRates);
      const { customer, project } = this.params;
      const own = customer?.labourRates.length ? customer.labourRates : defaultRate(labourRates);
      const companyId = project?.companyId ?? 0;
      this.rates = await this.labourRatesService.filterArchivedLabourRates(own, labourRates, companyId);
      this.searchItems.list(this.rates);
    }
    return this.rates;
  }
}

/** The company's default rate, for a customer who has no rates of his own. */
function defaultRate(labourRates: LabourRate[]): CustomerLabourRate[] {
  const rate = labourRates.find(({ isDefault }) => isDefault);
  if (!rate) return [];
  const { costRate, costRateInc, isDefault, markup, salesTaxCodeId, sellRate, sellRateInc, tarVEXId } = rate;
  return [
    Object.assign(new CustomerLabourRate(), {
      costRate,
      costRateInc,
      isDefault,
      markup,
      salesTaxCodeId,
      tarVEXId,
      sellPrice: sellRate,
      sellPriceInc: sellRateInc,
    }),
  ];
}
