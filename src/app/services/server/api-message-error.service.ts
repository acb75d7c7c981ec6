/*
 * Keeps error codes together with their wording, so that other code can refer to a failure by
 * name.
 */
import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class ApiMessageErrorService {
  /**
   * `readonly` guards only the property. The entries are ordinary objects, shared by everyone who
   * injects this service, so they should not be changed.
   */
  readonly apiErrorCodes = {
    COSTCENTER_MISMATCH_ERROR: { code: 11, message: 'Job Cost Center not found in tarvex' },
    INVALID_REFRESH_TOKEN: {
      code: 400,
      message: 'Sorry, your session has expired.  You will need to log in again to continue.',
    },
    INVALID_USERNAME_PASSWORD: {
      code: 401,
      message: "Sorry, we don't recognise that username/password. Please try again later.",
    },
    PASSWORD_AUTH_GENERIC_ERROR: { code: 402, message: 'An unknown error has occurred.' },
  };
}
