import { Injectable } from '@angular/core';
import { FormGroup, ValidatorFn } from '@angular/forms';

/**
 * Changes the validators of a form while it is being filled in. Each page that needs this provides its own instance.
 */
@Injectable()
export class FormHelper {
  private form!: FormGroup;

  setForm(form: FormGroup): void {
    this.form = form;
  }

  updateAndValidateFields(names: string[]): void {
    for (const name of names) this.form.controls[name].updateValueAndValidity();
  }

  clearValidators(names: string[]): void {
    for (const name of names) this.form.controls[name].clearValidators();
  }

  setValidators(fields: { name: string; validator: ValidatorFn | ValidatorFn[] }[]): void {
    for (const { name, validator } of fields) this.form.controls[name].setValidators(validator);
  }

  areControlsValid(form: FormGroup): boolean {
    return Object.values(form.controls).every(({ valid }) => valid);
  }
}
