import { KeyValuePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { AbstractControl } from '@angular/forms';
import { ValidationErrorComponent } from '../validation-error/validation-error.component';

/**
 * Shows every fault of a field once somebody has touched or changed it. The validators must give each fault a text, its
 * `errorMsg`.
 */
@Component({
  selector: 'form-custom-validation-error',
  template: `
    @if (formControlObject.touched || formControlObject.dirty) {
      @for (error of formControlObject.errors | keyvalue; track error.key) {
        <validation-error [showIf]="true" [message]="error.value.errorMsg" />
      }
    }
  `,
  styles: ':host { display: block }',
  imports: [KeyValuePipe, ValidationErrorComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FormCustomValidationErrorComponent {
  @Input({ required: true }) formControlObject!: AbstractControl;
}
