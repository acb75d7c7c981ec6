import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  ElementRef,
  EventEmitter,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { roundAmount } from '../../base/basics/money';

/** A number that is counted up and down, or typed. */
@Component({
  selector: 'quantity-field',
  template: `
    <button type="button" [attr.aria-label]="'Less' | translate" [disabled]="disabled" (click)="count(less, $event)">
      −
    </button>
    <input
      #field
      type="number"
      inputmode="decimal"
      min="0"
      [attr.aria-label]="label"
      [disabled]="disabled"
      (input)="type()"
      (blur)="show()"
    />
    <button type="button" [attr.aria-label]="'More' | translate" [disabled]="disabled" (click)="count(more, $event)">
      +
    </button>
  `,
  styleUrl: './quantity-field.component.scss',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuantityFieldComponent implements DoCheck {
  @Input({ required: true }) value?: number | string | null;
  @Input() label = '';
  @Input() disabled = false;

  @Output() readonly typed = new EventEmitter<number>();
  /** The field was emptied. Unless the page sets another `value`, the quantity from before the typing comes back. */
  @Output() readonly cleared = new EventEmitter<void>();
  @Output() readonly less = new EventEmitter<Event>();
  @Output() readonly more = new EventEmitter<Event>();

  @ViewChild('field', { static: true }) private readonly field!: ElementRef<HTMLInputElement>;

  /** The quantity from before the typing. */
  private before: typeof this.value;

  /** Shows the value, but not while somebody is typing: 12 begins with a 1, which the page might correct at once. */
  ngDoCheck(): void {
    if (document.activeElement !== this.field.nativeElement) this.show();
  }

  protected show(): void {
    this.before = this.value;
    const text = textOf(this.value ?? '');
    if (this.field.nativeElement.value !== text) this.field.nativeElement.value = text;
  }

  protected type(): void {
    const { validity, value, valueAsNumber } = this.field.nativeElement;
    if (!Number.isNaN(valueAsNumber)) this.typed.emit(valueAsNumber);
    else if (!value && !validity.badInput) {
      // What was typed and erased again was never meant.
      if (this.value !== this.before) this.typed.emit(Number(this.before ?? 0));
      this.cleared.emit();
    }
  }

  /**
   * Takes the focus out of the field before it counts. On an iPhone, the field would otherwise go on showing what was
   * typed.
   */
  protected count(step: EventEmitter<Event>, event: Event): void {
    this.field.nativeElement.blur();
    step.emit(event);
  }
}

/** A typed quantity keeps all its digits. One that was worked out, such as a third of some hours, is rounded. */
function textOf(value: number | string): string {
  const isWorkedOut = !!value && roundAmount(Number(value), 4) !== Number(value);
  return String(isWorkedOut ? roundAmount(Number(value)) : value);
}
