import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';

/** The row of a list with an asset's place on the technician's walk. */
@Component({
  selector: 'walk-order',
  template: `
    <ion-item>
      <ion-input
        labelPlacement="stacked"
        inputmode="numeric"
        [formControl]="control"
        [label]="'Walk order' | translate"
        [maxlength]="9"
        (ionInput)="limitNumber()"
      />
    </ion-item>
  `,
  styles: ':host { display: contents } .input-disabled { opacity: 1 }',
  imports: [IonInput, IonItem, ReactiveFormsModule, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class WalkOrderComponent {
  /** The place on the walk, as digits. */
  @Input({ required: true }) control!: FormControl<string>;

  protected limitNumber(): void {
    const digits = this.control.value.replace(/\D/g, '');
    if (digits !== this.control.value) this.control.setValue(digits);
  }
}
