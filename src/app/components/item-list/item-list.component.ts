import { NgTemplateOutlet, SlicePipe } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  ContentChild,
  DoCheck,
  EventEmitter,
  Input,
  OnInit,
  Output,
  TemplateRef,
  booleanAttribute,
  inject,
} from '@angular/core';
import type { InfiniteScrollCustomEvent } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { NgxPaginationModule } from 'ngx-pagination';
import { environment } from '../../../environments/environment';
import { AlertService } from '../../base/basics/alert.service';
import { CommonService } from '../../base/server/common.service';
import { ItemGroup, ItemList } from '../../base/server/item-list';
import { PlaceholderRowsComponent } from '../placeholder-rows/placeholder-rows.component';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { SearchFieldDirective } from '../search-field/search-field.directive';

/** Rows that fill a screen. More at once would keep the technician waiting. */
const SCREENFUL = 12;

/**
 * How many milliseconds the rows below the first screenful wait. The next letter of a search comes first, and may make
 * them unnecessary.
 */
const NEXT_LETTER = 250;
/** How many milliseconds lie between two screenfuls, so that the app answers taps meanwhile. */
const A_FRAME = 16;

/**
 * A list of items to choose from, with its search and its groups. A template between the tags draws each row in place
 * of name and part number. Anything else there stands above the items.
 */
@Component({
  selector: 'item-list',
  templateUrl: './item-list.component.html',
  styleUrl: './item-list.component.scss',
  imports: [
    IonButton,
    IonChip,
    IonIcon,
    IonInfiniteScroll,
    IonInfiniteScrollContent,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSearchbar,
    NgTemplateOutlet,
    NgxPaginationModule,
    PlaceholderRowsComponent,
    PreventDoubleClickDirective,
    SearchFieldDirective,
    SlicePipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ItemListComponent<
  Item extends { tarVEXId?: number | null; name?: string; partNo?: string; favourite?: boolean },
  Group extends ItemGroup,
>
  implements DoCheck, OnInit
{
  private readonly alertService = inject(AlertService);
  private readonly commonService = inject(CommonService);
  private readonly content = inject(IonContent, { optional: true });

  @Input({ required: true }) list!: ItemList<Item, Group>;
  @Input() placeholder = '';
  /** How many groups show before a button offers as many more. */
  @Input() groupStep = Infinity;
  /** Whether the button that leads back shows the name of the open group. */
  @Input({ transform: booleanAttribute }) namesBack = false;
  /** The top level may have groups and no items. The list then doesn't say that no items were found. */
  @Input({ transform: booleanAttribute }) topMayBeEmpty = false;
  /** The heading above the quantities. */
  @Input() quantity = '';
  /** The text that is shown if rows could not be loaded. Without it, the text speaks of a catalogue group. */
  @Input() incomplete = '';
  @Input({ transform: booleanAttribute }) isBeta = false;
  /** The number of the page that shows, if the footer has `app-pagination-controls`. */
  @Input() page?: number;

  @Output() readonly chosen = new EventEmitter<Item>();

  @ContentChild(TemplateRef) protected readonly row?: TemplateRef<{ $implicit: Item }>;

  protected readonly pageSize = environment.INFINITE_SCROLLING_SIZE;
  protected text = '';
  protected groupCount = Infinity;
  /** The items whose rows are drawn so far. */
  protected items: Item[] = [];

  private listed?: Item[];

  ngOnInit(): void {
    this.groupCount = this.groupStep;
  }

  ngDoCheck(): void {
    const { items } = this.list.level;
    if (items === this.listed) return;
    this.listed = items;
    // If the list has only become longer, its rows stay, and the new ones are drawn below them.
    const isContinued = this.items.length > 0 && this.items.every((item, at) => item === items[at]);
    this.items = items.slice(0, (isContinued ? this.items.length : 0) + SCREENFUL);
    setTimeout(() => this.drawRest(items), isContinued ? A_FRAME : NEXT_LETTER);
  }

  search(text = this.text): void {
    this.text = text;
    void this.show(() => this.list.search(text));
  }

  protected type(text: string): void {
    this.text = text;
    void this.show(() => this.list.search(text.trim()));
  }

  protected open(group: Group): void {
    this.goTo(() => this.list.open(group));
  }

  protected leave(): void {
    this.goTo(() => this.list.leave());
  }

  protected explainBeta(): void {
    void this.alertService.present({
      title: 'Search Results - BETA',
      message: 'This feature is in development. Give it a try while we keep working on it.',
      proceedText: 'OK',
    });
  }

  protected async doInfinite({ target }: InfiniteScrollCustomEvent): Promise<void> {
    if (!this.list.isSearching) await this.commonService.sleep(environment.INFINITE_SCROLLING_DELAY);
    await this.list.showMore();
    await target.complete();
  }

  private drawRest(items: Item[]): void {
    if (items !== this.listed || this.items.length === items.length) return;
    this.items = items.slice(0, this.items.length + SCREENFUL);
    setTimeout(() => this.drawRest(items), A_FRAME);
  }

  private goTo(go: () => Promise<void>): void {
    this.text = '';
    void this.show(go);
  }

  private async show(load: () => Promise<void>): Promise<void> {
    const { level } = this.list;
    await load();
    if (this.list.level === level) return;
    this.groupCount = this.groupStep;
    await this.content?.scrollToTop();
  }
}
