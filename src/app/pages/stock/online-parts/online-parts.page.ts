import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { CatalogItemApiService } from '../../../areas/prices/catalog-item-api.service';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { OnlineCatalogue } from '../../../areas/prices/online-catalogue';
import { PriceBookLine } from '../../../areas/sales/price-book-lines';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SearchItems } from '../../../areas/sales/search-items';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { Once } from '../../../base/basics/once';
import { NetworkService } from '../../../base/device/network.service';
import { ItemList } from '../../../base/server/item-list';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { PriceBookAddComponent } from '../../../components/item-list/price-book-add.component';
import { PriceBookRowComponent } from '../../../components/item-list/price-book-row.component';
import { RefreshListComponent } from '../../../components/item-list/refresh-list.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** The catalogue on the server, from which items are added to an option. */
@Component({
  selector: 'page-online-parts',
  templateUrl: './online-parts.page.html',
  imports: [
    AsyncPipe,
    IonContent,
    ItemListComponent,
    PageHeaderComponent,
    PriceBookAddComponent,
    PriceBookRowComponent,
    RefreshListComponent,
    TranslatePipe,
  ],
  providers: [SearchItems],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OnlinePartsPage {
  private readonly api = inject(CatalogItemApiService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  protected readonly searchItems = inject(SearchItems);
  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();

  /** The parameters of this page. They are read now, because the next page replaces them. */
  protected readonly params = this.projectsService.navParams;
  private readonly companyId = this.params.project?.companyId ?? 0;
  private readonly once = new Once();

  protected readonly list = new ItemList(
    new OnlineCatalogue(this.companyId, row => fromServer(CatalogueItem, row), true),
    (items, isContinued) => this.searchItems.list(items, isContinued),
  );

  constructor() {
    this.searchItems.setAddedItems(this.params.addedItems ?? []);
    inject(EventService)
      .events.ADDED_ITEMS_MODIFIED.pipe(takeUntilDestroyed())
      .subscribe(({ partItems }) => this.searchItems.setAddedItems(partItems as PriceBookLine[]));
    void this.searchItems.setProject(this.params.project ?? null).then(() => this.list.refresh());
  }

  protected async loadItem(listed: CatalogueItem): Promise<void> {
    await this.once.take('open', async () => {
      const { discount, estimate, project } = this.params;
      this.searchItems.openListItem(listed);
      const { itemAdded, qty } = this.searchItems;
      const item = (!itemAdded && (await this.withImage(listed))) || listed;
      this.projectsService.navParams = { page: 'online-parts', item, qty, itemAdded, discount, project, estimate };
      await this.navController.navigateForward('/item-details');
    });
  }

  /** The item with its image. Null if it has none, if none is wanted, or if it can't be downloaded now. */
  private async withImage({ isImageAvailable, tarVEXId }: CatalogueItem): Promise<CatalogueItem | null> {
    const isWanted =
      isImageAvailable &&
      (await firstValueFrom(this.networkService.isOnline$)) &&
      (await this.userService.getDownloadImages()).downloadImages;
    if (!isWanted) return null;
    await this.loadingService.present({ content: this.translate.instant('Loading item...') });
    try {
      return await this.api.downloadCatalogItem(tarVEXId, this.companyId, true);
    } finally {
      await this.loadingService.dismiss();
    }
  }
}
