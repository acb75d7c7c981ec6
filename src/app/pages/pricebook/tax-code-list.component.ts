import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  Output,
  booleanAttribute,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { TranslatePipe } from '@ngx-translate/core';
import { TaxCode } from '../../areas/prices/tax-code';
import { translatable } from '../../base/basics/translatable';
import { PreventDoubleClickDirective } from '../../components/prevent-double-click/prevent-double-click.directive';

type Key = 'code' | 'name' | 'rate' | 'type';

/** The tax codes to choose from, in a table that is sorted by its headings. */
@Component({
  selector: 'tax-code-list',
  templateUrl: './tax-code-list.component.html',
  styleUrl: './tax-code-list.component.scss',
  imports: [IonIcon, IonItem, IonList, IonRadio, IonRadioGroup, PreventDoubleClickDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaxCodeListComponent implements OnChanges {
  @Input({ required: true }) taxCodes: TaxCode[] = [];
  /** The server id of the tax code that applies. */
  @Input({ required: true }) selected?: number;
  /** Whether the company is in the US, where taxes have types. */
  @Input({ required: true }) isUSBuild = false;
  /** What the names are sorted by. */
  @Input() nameKey: 'code' | 'name' = 'code';
  /** Whether a rate of 0 is left out. */
  @Input({ transform: booleanAttribute }) hidesZero = false;

  @Output() readonly chosen = new EventEmitter<TaxCode>();

  protected headings: { key: Key; name: string }[] = [];
  protected column?: Key;
  protected isAscending = true;
  protected sorted: TaxCode[] = [];

  ngOnChanges(): void {
    this.headings = [
      { key: this.nameKey, name: translatable('Tax name') },
      { key: 'rate', name: translatable('Rate') },
      ...(this.isUSBuild ? [{ key: 'type' as const, name: translatable('Type') }] : []),
    ];
    this.column ??= this.nameKey;
    this.sort();
  }

  protected sortTable(key: Key): void {
    if (key === this.column) this.isAscending = !this.isAscending;
    this.column = key;
    this.sort();
  }

  private sort(): void {
    const { column, isAscending } = this;
    const direction = isAscending ? 1 : -1;
    this.sorted = [...this.taxCodes].sort((one, other) => {
      const [a, b] = [one[column!], other[column!]];
      return a === b ? 0 : a < b ? -direction : direction;
    });
  }
}
