import { FormControl, FormGroup, Validators } from '@angular/forms';

export const HOSTNAME = /^[A-Za-z0-9._-]+$/;

/** The part of the tenant address that the user types. */
export const createDomainForm = (buildIdentifier = '') =>
  new FormGroup({
    buildIdentifier: new FormControl(buildIdentifier, {
      nonNullable: true,
      validators: [Validators.required, Validators.pattern(HOSTNAME)],
    }),
  });

export type DomainForm = ReturnType<typeof createDomainForm>;
