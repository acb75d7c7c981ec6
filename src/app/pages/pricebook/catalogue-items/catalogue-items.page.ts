import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { CatalogueGroupService } from '../../../areas/prices/catalogue-group.service';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { CatalogueItemService } from '../../../areas/prices/catalogue-item.service';
import { StoredItems } from '../../../areas/prices/stored-items';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ItemList } from '../../../base/server/item-list';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** Finds a material for a job card in the catalogue on this device. */
@Component({
  selector: 'page-catalog-items',
  template: `
    <ion-header heading="Add materials" />
    <ion-content>
      <item-list
        topMayBeEmpty
        [list]="list"
        [groupStep]="5"
        [placeholder]="'Search' | translate"
        (chosen)="catalogMaterialDetails($event)"
      />
    </ion-content>
  `,
  imports: [IonContent, ItemListComponent, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CatalogItemsPage {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);

  private readonly companyId = this.navParamsService.get<number>('companyId');
  private readonly costCenterId = this.navParamsService.get<number>('costCenterId');

  protected readonly list = new ItemList(
    new StoredItems(inject(CatalogueGroupService), inject(CatalogueItemService), this.companyId),
  );

  constructor() {
    void this.list.refresh();
  }

  protected async catalogMaterialDetails(materialItem: CatalogueItem): Promise<void> {
    const { companyId, costCenterId } = this;
    this.navParamsService.navParams = { companyId, costCenterId, materialItem, page: '/catalogue-items' };
    await this.navController.navigateForward('/materials-item-details');
  }
}
