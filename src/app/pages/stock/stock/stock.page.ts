import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../../environments/environment';
import { StockItem } from '../../../areas/stock/stock-item';
import { StoredStock } from '../../../areas/stock/stored-stock';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ItemList } from '../../../base/server/item-list';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PaginationControlsComponent } from '../../../components/pagination-controls/pagination-controls.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';

/** Finds a material for a job card in the stock of the storage devices. */
@Component({
  selector: 'page-stock',
  templateUrl: './stock.page.html',
  imports: [
    IonContent,
    IonFooter,
    IonItem,
    IonLabel,
    ItemListComponent,
    PageHeaderComponent,
    PaginationControlsComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StockPage {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);

  private readonly companyId = this.navParamsService.get<number>('companyId');
  private readonly costCenterId = this.navParamsService.get<number>('costCenterId');

  protected readonly pageSize = environment.INFINITE_SCROLLING_SIZE;
  protected readonly stock = new StoredStock(this.companyId);
  protected readonly list = new ItemList(this.stock, (_, isContinued) => {
    if (!isContinued) this.page = 1;
  });
  protected page = 1;

  constructor() {
    void this.list.refresh();
  }

  protected async turnTo(page: number): Promise<void> {
    if (await this.list.turnTo((page - 1) * this.pageSize)) this.page = page;
  }

  protected async openMaterialDetails(materialItem: StockItem): Promise<void> {
    const { companyId, costCenterId } = this;
    this.navParamsService.navParams = { companyId, costCenterId, materialItem, page: '/stock' };
    await this.navController.navigateForward('/materials-item-details');
  }
}
