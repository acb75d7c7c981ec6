import { ChangeDetectionStrategy, Component, EventEmitter, Input, OnChanges, OnInit, Output } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { translatable } from '../../../base/basics/translatable';

export enum DiscountFeeOption {
  DISCOUNT = 'Discount',
  UP_FEE = 'Fee',
}

export interface DiscountFeeValue {
  selectOption: DiscountFeeOption;
  /** The discount or fee in percent of the base amount. */
  rate: number;
  /** The discount or fee as an amount. It is a text with two decimals after a rate was typed. */
  amount: number | string;
}

/** Takes a discount or fee as a percentage or as an amount, and the other one follows. No discount exceeds the base. */
@Component({
  selector: 'edit-discount-up-fee',
  templateUrl: './edit-discount-up-fee.component.html',
  styleUrl: './price-editor.scss',
  imports: [IonButton, IonInput, IonSelect, IonSelectOption, ReactiveFormsModule, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class EditDiscountUpFeeComponent implements OnChanges, OnInit {
  @Input() formValues: DiscountFeeValue = { selectOption: DiscountFeeOption.DISCOUNT, rate: 0, amount: 0 };
  @Input() currencyLabel = '';
  /** The base amount, from which the percentage is worked out. */
  @Input({ required: true }) totalToCalculateRate = 0;
  @Output() readonly updateDiscountFee = new EventEmitter<DiscountFeeValue>();

  protected readonly options = [translatable('Discount'), translatable('Fee')];
  protected readonly editDiscountFeeForm = new FormGroup({
    selectedOption: new FormControl(DiscountFeeOption.DISCOUNT, { nonNullable: true, validators: Validators.required }),
    rate: new FormControl<number | null>(null, Validators.required),
    amount: new FormControl<number | string | null>(null, Validators.required),
  });

  ngOnInit(): void {
    const { amount, rate, selectedOption } = this.editDiscountFeeForm.controls;
    selectedOption.valueChanges.subscribe(() => this.checkPercentage(rate.value));
    rate.valueChanges.subscribe(typed => {
      amount.markAsPristine();
      this.checkPercentage(typed);
    });
    amount.valueChanges.subscribe(typed => {
      rate.markAsPristine();
      this.checkAmount(typed);
    });
  }

  /** A line that is added or deleted meanwhile changes the base, and not what was typed last. */
  ngOnChanges(): void {
    const { controls, dirty } = this.editDiscountFeeForm;
    const { selectOption: selectedOption, rate, amount } = this.formValues;
    if (!dirty) this.editDiscountFeeForm.setValue({ selectedOption, rate, amount }, { emitEvent: false });
    else if (!controls.amount.dirty) this.checkPercentage(controls.rate.value);
    // Without any lines the base amount is 0. A typed amount stays as it is until there is a line.
    else if (this.totalToCalculateRate) this.checkAmount(controls.amount.value);
  }

  get canUpdate(): boolean {
    return this.editDiscountFeeForm.dirty && this.editDiscountFeeForm.valid;
  }

  update(): void {
    if (!this.canUpdate) return;
    const { selectedOption: selectOption, rate, amount } = this.editDiscountFeeForm.getRawValue();
    this.updateDiscountFee.emit({ selectOption, rate: rate!, amount: amount! });
  }

  private checkPercentage(typed: number | null): void {
    if (typed === null) return;
    const rate = this.limit(typed, 100);
    const amount = ((rate * this.totalToCalculateRate) / 100).toFixed(2);
    this.editDiscountFeeForm.patchValue({ ...(rate !== typed && { rate }), amount }, { emitEvent: false });
  }

  private checkAmount(typed: number | string | null): void {
    if (typed === null) return;
    const base = this.totalToCalculateRate;
    const amount = this.limit(Number(typed), base);
    const rate = base ? (100 * amount) / base : 0;
    this.editDiscountFeeForm.patchValue({ rate, ...(amount !== typed && { amount }) }, { emitEvent: false });
  }

  private limit(value: number, most: number): number {
    const isFee = this.editDiscountFeeForm.controls.selectedOption.value === DiscountFeeOption.UP_FEE;
    return isFee ? value : Math.max(0, Math.min(value, most));
  }
}
