/*
 * Drives two item lists from the same set of valves. The first asks a simulated server that
 * answers late, in pages, and can be told to fail once; the second takes a short fixed list and
 * reports its items to SearchItems, which keeps track of what is ticked. Both lists are started in
 * the constructor.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { SearchItems } from '../../../areas/sales/search-items';
import { ItemGroup, ItemList, ItemSource, shortList } from '../../../base/server/item-list';
import { fromServer } from '../../../base/store/from-server';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { ItemRowComponent } from '../../../components/item-list/item-row.component';
import { PriceBookRowComponent } from '../../../components/item-list/price-book-row.component';
import { UnitPriceComponent } from '../../../components/unit-price/unit-price.component';

/**
 * One less than the number of valves, so that the first list has a second page.
 */
const A_PAGE = 60;

/**
 * Created once with the module and shared by both lists. The quantity binding in the template
 * writes qty to the item it is given, so nothing here resets an entered number when the page is
 * opened again. The valve at index 1, with Id 2, is the one favourite.
 */
const valves: (CatalogueItem & { qty?: number | null })[] = Array.from({ length: 61 }, (_, at) =>
  fromServer(CatalogueItem, {
    Id: at + 1,
    PartNo: `BV-${at + 1}`,
    Name: `Ball valve ${at + 1} mm`,
    BuyTradePriceInc: at + 10,
    Favourite: at === 1,
  }),
);

/**
 * Shows two item lists: one from a slow server, with quantities, and one from this device, whose items can be ticked
 * and added.
 */
@Component({
  selector: 'gallery-items',
  template: `
    <ion-list-header>Items of the server</ion-list-header>
    <ion-button fill="clear" (click)="fails = true">Let the next answer fail</ion-button>
    <item-list isBeta quantity="Qty" placeholder="Search catalogue" [list]="online">
      <ng-template let-item>
        <item-row
          hasDetails
          hasQuantity
          quantityLabel="Qty"
          price="Stock 4"
          [name]="item.name"
          [isFavourite]="item.favourite"
          [(quantity)]="item.qty"
        />
      </ng-template>
    </item-list>

    <ion-list-header>Items of the price book</ion-list-header>
    <ion-button [disabled]="!searchItems.isOkToAdd()" (click)="searchItems.addItems()">Add what is ticked</ion-button>
    <item-list quantity="Qty" placeholder="Search" [list]="stored">
      <ng-template let-item><price-book-row [item]="item" [searchItems]="searchItems" /></ng-template>
    </item-list>
    <unit-price [price]="{ taxExc: 90, taxInc: 99 }" [discount]="10" />
  `,
  imports: [IonButton, IonListHeader, ItemListComponent, ItemRowComponent, PriceBookRowComponent, UnitPriceComponent],
  providers: [SearchItems],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryItemsComponent {
  /**
   * Comes from this component's own providers, so ticks made here stay apart from those elsewhere
   * in the app.
   */
  protected readonly searchItems = inject(SearchItems);

  /**
   * Set by the button and cleared by the answer that uses it.
   */
  protected fails = false;

  private readonly server: ItemSource<CatalogueItem & { qty?: number | null }> = {
    // One group at level 0 and none below it, which ends the descent after one step.
    getGroups: async ({ level }) => (level ? [] : ([{ tarVEXId: 1, name: 'Valves' }] satisfies ItemGroup[])),
    // An arrow function, so this is the component and not the source object. The group is not
    // looked at.
    getItems: async ({ from, term }) => {
      await new Promise(resolve => setTimeout(resolve, 700));
      // Read after the wait, so the button also affects an answer that is already under way.
      // Resetting it at once lets the next try succeed.
      const { fails } = this;
      this.fails = false;
      if (fails) return 'unstable';
      // Upper and lower case count: valve 6 finds the items 6, 60 and 61, Valve finds none, and an
      // empty term finds them all.
      const found = valves.filter(({ name }) => name.includes(term));
      // With 61 found, from 0 gives 60 items and hasMore, as 61 is above 60. From 60 gives the
      // last item and no more, as 61 is below 120.
      return { items: found.slice(from, from + A_PAGE), hasMore: found.length > from + A_PAGE, total: found.length };
    },
  };

  /**
   * Needs server, so it has to stay below that field.
   */
  protected readonly online = new ItemList(this.server);
  protected readonly stored = new ItemList<CatalogueItem>(
    shortList(
      async () => valves.slice(0, 5),
      ({ name }) => name,
    ),
    (items, isContinued) => this.searchItems.list(items, isContinued),
  );

  constructor() {
    void this.online.refresh();
    void this.stored.refresh();
  }
}
