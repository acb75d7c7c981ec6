import { ChangeDetectionStrategy, Component, EventEmitter, Input, OnInit, Output } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

/** Takes an amount in place of the one that was worked out, which "Reset" brings back. */
@Component({
  selector: 'input-with-update-btn',
  template: `
    <form [formGroup]="form" (ngSubmit)="update()">
      <ion-input
        type="number"
        inputmode="decimal"
        step="any"
        labelPlacement="stacked"
        [label]="inputLabel"
        [formControl]="inputFormControl"
      >
        <span slot="start">{{ currencyLabel }}</span>
      </ion-input>
      @if (showReset) {
        <ion-button fill="outline" (click)="resetClick.emit(true)">{{ 'Reset' | translate }}</ion-button>
      }
      <ion-button type="submit" [disabled]="!canUpdate">
        {{ 'Update' | translate }}
      </ion-button>
    </form>
  `,
  styleUrl: './price-editor.scss',
  imports: [IonButton, IonInput, ReactiveFormsModule, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class InputWithUpdateBtnComponent implements OnInit {
  @Input() inputLabel = '';
  @Input() currencyLabel = '';
  @Input() formValue = 0;
  @Input() showReset = false;
  @Output() readonly inputUpdate = new EventEmitter<number>();
  @Output() readonly resetClick = new EventEmitter<boolean>();

  protected readonly inputFormControl = new FormControl<number | null>(null, Validators.required);
  protected readonly form = new FormGroup({ amount: this.inputFormControl });

  ngOnInit(): void {
    this.inputFormControl.setValue(this.formValue);
  }

  get canUpdate(): boolean {
    return this.form.dirty && this.form.valid;
  }

  update(): void {
    if (this.canUpdate) this.inputUpdate.emit(this.inputFormControl.value!);
  }
}
