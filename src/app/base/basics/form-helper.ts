import { Injectable } from '@angular/core';
import { FormGroup, ValidatorFn } from '@angular/forms';

/** Changes what a form asks for while it is being filled in. Provided by each page that does so. */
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
