import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CatalogItemApiService } from '../../../areas/prices/catalog-item-api.service';
import { OnlineCatalogue } from '../../../areas/prices/online-catalogue';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { Once } from '../../../base/basics/once';
import { ItemList } from '../../../base/server/item-list';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { RefreshListComponent } from '../../../components/item-list/refresh-list.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

interface CatalogueRow {
  tarVEXId: number;
  name: string;
  partNo: string;
  favourite: boolean;
}

/** Finds a material for a job card in the catalogue on the server. */
@Component({
  selector: 'page-catalog-list',
  template: `
    <ion-header heading="Add materials"><refresh-list [list]="list" /></ion-header>
    <ion-content>
      <item-list
        isBeta
        [list]="list"
        [placeholder]="'Search catalogue' | translate"
        (chosen)="loadCatalogItem($event)"
      />
    </ion-content>
  `,
  imports: [IonContent, ItemListComponent, PageHeaderComponent, RefreshListComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CatalogListPage {
  private readonly api = inject(CatalogItemApiService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly translate = inject(TranslateService);

  private readonly companyId = this.navParamsService.get<number>('companyId');
  private readonly costCenterId = this.navParamsService.get<number>('costCenterId');
  private readonly once = new Once();

  protected readonly list = new ItemList(new OnlineCatalogue(this.companyId, row => row as CatalogueRow));

  constructor() {
    void this.list.refresh();
  }

  protected async loadCatalogItem({ tarVEXId }: CatalogueRow): Promise<void> {
    await this.once.take('open', async () => {
      const { companyId, costCenterId } = this;
      const materialItem = await this.download(tarVEXId);
      if (!materialItem) return;
      this.navParamsService.navParams = { companyId, costCenterId, materialItem, page: '/catalog-list' };
      await this.navController.navigateForward('/materials-item-details');
    });
  }

  private async download(tarVEXId: number) {
    await this.loadingService.present({ content: this.translate.instant('Loading item...') });
    try {
      return await this.api.downloadCatalogItem(tarVEXId, this.companyId);
    } finally {
      await this.loadingService.dismiss();
    }
  }
}
