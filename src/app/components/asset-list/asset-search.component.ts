import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { SearchFieldDirective } from '../search-field/search-field.directive';

/** Searches the assets by a text or a scanned code, and says what was found. More buttons go between the tags. */
@Component({
  selector: 'asset-search',
  templateUrl: './asset-search.component.html',
  styleUrl: './asset-search.component.scss',
  imports: [IonButton, IonIcon, IonSearchbar, PreventDoubleClickDirective, SearchFieldDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetSearchComponent {
  /** The placeholder of the field, translated already. */
  @Input() placeholder = '';
  @Input() text = '';
  /** How many assets were found: null while the search runs, undefined without a search. */
  @Input() found?: number | null;

  @Output() readonly typed = new EventEmitter<string>();
  /** The Enter key was pressed. */
  @Output() readonly entered = new EventEmitter<void>();
  @Output() readonly scanned = new EventEmitter<void>();
  @Output() readonly cleared = new EventEmitter<void>();
}
