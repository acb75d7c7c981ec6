import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { AnimateDirective } from '../animate/animate.directive';
import { ValidationErrorComponent } from '../validation-error/validation-error.component';
import { EMAIL_ADDRESS } from './email-address';

/** The e-mail addresses of the recipients, and a field for one more. */
@Component({
  selector: 'input-tags',
  templateUrl: './input-tags.component.html',
  styleUrl: './input-tags.component.scss',
  imports: [
    AnimateDirective,
    IonButton,
    IonChip,
    IonIcon,
    IonInput,
    ReactiveFormsModule,
    TranslatePipe,
    ValidationErrorComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class InputTagsComponent {
  /** The page's own list, which is changed in place. */
  @Input({ required: true }) emailAddressList!: string[];

  /** What is typed and not yet in the list. */
  readonly emailAddressForm = new FormControl('', {
    nonNullable: true,
    validators: [Validators.pattern(EMAIL_ADDRESS)],
  });

  @Input() set disable(isDisabled: boolean) {
    if (isDisabled) this.emailAddressForm.disable();
    else this.emailAddressForm.enable();
  }

  /**
   * Moves the typed address into the list. The page also calls this before it sends. A text that is no address stays in
   * the field.
   */
  addEmailAddress(): void {
    const { value, valid } = this.emailAddressForm;
    if (!value || !valid) return;
    if (!this.emailAddressList.includes(value)) this.emailAddressList.push(value);
    this.emailAddressForm.setValue('');
  }

  protected removeEmailAddress(index: number): void {
    this.emailAddressList.splice(index, 1);
  }
}
