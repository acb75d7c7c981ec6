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
  /** Whether there are details to view. A tap on any text of the row opens them. */
  @Input({ transform: booleanAttribute }) hasDetails = false;
  /** Whether the row is ticked. Undefined for a row without a checkbox. */
  @Input() isTicked?: boolean;
  @Input({ transform: booleanAttribute }) hasQuantity = false;
  @Input() quantity?: number | string | null;
  /** What the quantity is, such as "Qty", for screen readers. */
  @Input() quantityLabel = '';
  /** What is wrong with the quantity. */
  @Input() error = '';
  /** How much of the item was added before, such as "Qty 2". Such a row has no checkbox and no field for a quantity. */
  @Input() added = '';

  @Output() readonly isTickedChange = new EventEmitter<boolean>();
  /** The new quantity, or null if the field was emptied. */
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
