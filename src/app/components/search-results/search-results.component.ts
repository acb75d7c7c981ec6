import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  ContentChild,
  EventEmitter,
  Input,
  Output,
  TemplateRef,
  inject,
} from '@angular/core';
import type { InfiniteScrollCustomEvent } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../environments/environment';
import { CommonService } from '../../base/server/common.service';
import { RecordSearch } from '../../base/server/record-search';
import { LoadFailureComponent } from '../load-failure/load-failure.component';
import { PlaceholderRowsComponent } from '../placeholder-rows/placeholder-rows.component';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';

/** The records that a search has found, to choose one of them. The template between the tags draws a row. */
@Component({
  selector: 'search-results',
  templateUrl: './search-results.component.html',
  imports: [
    IonButton,
    IonInfiniteScroll,
    IonInfiniteScrollContent,
    IonItem,
    IonLabel,
    IonList,
    LoadFailureComponent,
    NgTemplateOutlet,
    PlaceholderRowsComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SearchResultsComponent<Found> {
  private readonly commonService = inject(CommonService);

  @Input({ required: true }) search!: RecordSearch<Found>;

  /** The translated text that is shown if there are no results. Without it, there is a general one. */
  @Input() none = '';
  /** The translated text that is shown if the results did not come from the server. */
  @Input() failure = '';

  @Output() readonly chosen = new EventEmitter<Found>();

  @ContentChild(TemplateRef) protected readonly row!: TemplateRef<{ $implicit: Found }>;

  protected async doInfinite({ target }: InfiniteScrollCustomEvent): Promise<void> {
    await this.commonService.sleep(environment.INFINITE_SCROLLING_DELAY);
    await this.search.showMore();
    await target.complete();
  }
}
