import { ErrorHandler, Injectable } from '@angular/core';

/** Receives every error that nobody handled. */
@Injectable()
export class CrashReportErrorHandler implements ErrorHandler {
  handleError(error: unknown): void {
    console.error(error);
  }
}
