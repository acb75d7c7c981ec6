import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Supplier } from '../../../areas/stock/purchase-order';
import { SupplierSearch } from '../../../areas/stock/supplier-search.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { sortedBy } from '../../../base/store/sorted-by';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SearchFieldDirective } from '../../../components/search-field/search-field.directive';
import { SearchResultsComponent } from '../../../components/search-results/search-results.component';

/** The list of suppliers from whom an order is requested, for servers that can't search their suppliers. */
@Component({
  selector: 'page-supplier-list',
  templateUrl: './supplier-list.page.html',
  imports: [IonContent, IonSearchbar, PageHeaderComponent, SearchFieldDirective, SearchResultsComponent, TranslatePipe],
  providers: [SupplierSearch],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SupplierListPage implements OnInit {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  protected readonly search = inject(SupplierSearch);

  /** The parameters of this page. They are read now, because the next page replaces them. */
  private readonly params = this.navParamsService.navParams;

  ngOnInit(): Promise<void> {
    const suppliers = this.navParamsService.get<Supplier[]>('suppliers');
    this.search.given = sortedBy(suppliers, [({ Name }) => Name.toLowerCase()]);
    return this.search.search();
  }

  protected async selectThisSupplier(supplier: Supplier): Promise<void> {
    const { costCenterId, projectInfo, purchaseOrders } = this.params;
    this.navParamsService.navParams = { page: '/purchase-orders', costCenterId, supplier, projectInfo, purchaseOrders };
    await this.navController.navigateForward('/po-notes');
  }
}
