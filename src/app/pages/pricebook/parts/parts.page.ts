import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { CatalogueGroup } from '../../../areas/prices/catalogue-group';
import { CatalogueGroupService } from '../../../areas/prices/catalogue-group.service';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { CatalogueItemService } from '../../../areas/prices/catalogue-item.service';
import { PrebuildGroupService } from '../../../areas/prices/prebuild-group.service';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { NO_SERVICE_FEE, PrebuildItemService } from '../../../areas/prices/prebuild-item.service';
import { StoredItems } from '../../../areas/prices/stored-items';
import { PriceBookLine } from '../../../areas/sales/price-book-lines';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SearchItems } from '../../../areas/sales/search-items';
import { EventService } from '../../../base/basics/event.service';
import { ItemList, ItemSource, shortList } from '../../../base/server/item-list';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { PriceBookAddComponent } from '../../../components/item-list/price-book-add.component';
import { PriceBookRowComponent } from '../../../components/item-list/price-book-row.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

type Item = CatalogueItem | PrebuildItem;

/** The catalogue, the pre-builds or the service fees of this device, to add to an option. */
@Component({
  selector: 'page-parts',
  templateUrl: './parts.page.html',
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
export class PartsPage {
  private readonly catalogueItemService = inject(CatalogueItemService);
  private readonly navController = inject(NavController);
  private readonly prebuildItemService = inject(PrebuildItemService);
  private readonly projectsService = inject(ProjectsService);
  protected readonly searchItems = inject(SearchItems);

  /** The parameters of this page, kept here because the next page replaces them. */
  protected readonly params = this.projectsService.navParams;
  private readonly companyId = this.params.project?.companyId ?? 0;

  protected readonly title =
    this.params.partsType === 'catalogue' ? 'Catalogue' : this.params.type ? 'Service fees' : 'Pre-builds';
  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();

  protected readonly list: ItemList<Item> = new ItemList(this.source(), (items, isContinued) =>
    this.searchItems.list(items, isContinued),
  );

  constructor() {
    this.searchItems.setAddedItems(this.params.addedItems ?? []);
    inject(EventService)
      .events.ADDED_ITEMS_MODIFIED.pipe(takeUntilDestroyed())
      .subscribe(({ partItems }) => this.searchItems.setAddedItems(partItems as PriceBookLine[]));
    void this.searchItems.setProject(this.params.project ?? null).then(() => this.list.refresh());
  }

  protected async openListItem(item: Item): Promise<void> {
    const { discount, estimate, project } = this.params;
    this.searchItems.openListItem(item);
    const { itemAdded, qty } = this.searchItems;
    this.projectsService.navParams = { page: 'parts', item, qty, itemAdded, discount, project, estimate };
    await this.navController.navigateForward('/item-details');
  }

  private source(): ItemSource<Item, CatalogueGroup> {
    const { catalogueItemService, companyId, prebuildItemService } = this;
    const { partsType, type } = this.params;
    if (partsType === 'catalogue')
      return new StoredItems(inject(CatalogueGroupService), catalogueItemService, companyId);
    return type
      ? shortList(
          () => prebuildItemService.getServiceFees(companyId),
          ({ partName }) => partName,
        )
      : new StoredItems(inject(PrebuildGroupService), prebuildItemService, companyId, [NO_SERVICE_FEE]);
  }
}
