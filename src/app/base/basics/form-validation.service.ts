import { Injectable, inject } from '@angular/core';
import { AbstractControl, ValidatorFn } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';

const NUMBER = /^(\d+\.?\d*|\.\d+)$/;
const SIGNED_NUMBER = /^(-?\d+\.?\d*|\.\d+)$/;

const isEmpty = ({ value }: AbstractControl): boolean => value === '' || value === null || value === undefined;

/**
 * Validators whose errors `form-custom-validation-error` shows, in the language that is set when a field is checked.
 */
@Injectable({ providedIn: 'root' })
export class FormValidationService {
  private readonly translate = inject(TranslateService);

  numericFieldValidator(allowNegative = false): ValidatorFn {
    const pattern = allowNegative ? SIGNED_NUMBER : NUMBER;
    return control =>
      isEmpty(control) || pattern.test(String(control.value))
        ? null
        : { invalidNumber: { errorMsg: this.translate.instant('Please enter a valid number.') } };
  }

  mandatory(message?: string): ValidatorFn {
    return control =>
      isEmpty(control)
        ? { mandatory: { errorMsg: message ?? this.translate.instant('This is a mandatory field.') } }
        : null;
  }

  /** For a field whose value is a list. */
  valueLengthValidator(message?: string): ValidatorFn {
    return control =>
      isEmpty(control) || control.value.length === 0
        ? { mandatory: { errorMsg: message ?? this.translate.instant('This is a empty field.') } }
        : null;
  }

  matchPattern(pattern: RegExp, errorMsg: string): ValidatorFn {
    return control =>
      isEmpty(control) || new RegExp(pattern.source, pattern.flags.replace('g', '')).test(String(control.value))
        ? null
        : { matchPattern: { errorMsg } };
  }
}
