import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, booleanAttribute } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';
import { QuantityFieldComponent } from '../quantity-field/quantity-field.component';

/** A row of an item list whose items have prices, quantities or ticks. */
@Component({
  selector: 'item-row',
  templateUrl: './item-row.component.html',
  styleUrl: './item-row.component.scss',
  imports: [IonCheckbox, IonIcon, IonItem, QuantityFieldComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ItemRowComponent {
  @Input({ required: true }) name = '';
  /** The price, or what is in stock. */
  @Input() price = '';
  @Input({ transform: booleanAttribute }) isFavourite = false;
  /** All of the text opens them. */
  @Input({ transform: booleanAttribute }) hasDetails = false;
  /** A row without a box to tick has none of the two. */
  @Input() isTicked?: boolean;
  @Input({ transform: booleanAttribute }) hasQuantity = false;
  @Input() quantity?: number | string | null;
  /** What the quantity is, for a screen reader, too. */
  @Input() quantityLabel = '';
  /** What is wrong with it. */
  @Input() error = '';
  /** How much of it was added before, as in "Qty 2". Such a row can only be looked at. */
  @Input() added = '';

  @Output() readonly isTickedChange = new EventEmitter<boolean>();
  /** Null where the field was emptied. */
  @Output() readonly quantityChange = new EventEmitter<number | null>();
  @Output() readonly opened = new EventEmitter<void>();

  protected more(): void {
    this.quantityChange.emit(Number(this.quantity ?? 0) + 1);
  }

  protected less(): void {
    const quantity = Number(this.quantity ?? 0);
    if (quantity >= 1) this.quantityChange.emit(quantity - 1);
  }
}
