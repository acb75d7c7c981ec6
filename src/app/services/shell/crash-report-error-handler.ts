import { ErrorHandler, Injectable } from '@angular/core';

/** The person whose device a crash report comes from. */
export interface CrashReportUser {
  identifier: string;
  email: string;
  firstName: string;
  fullName: string;
}

/** Receives every error that nobody handled. No reports are sent yet; errors go to the console alone. */
@Injectable({ providedIn: 'root' })
export class CrashReportErrorHandler implements ErrorHandler {
  handleError(error: unknown): void {
    console.error(error);
  }

  /** For the reports to come. */
  setUser(_user: CrashReportUser): void {}
}
