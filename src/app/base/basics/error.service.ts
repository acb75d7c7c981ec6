import { Injectable, inject } from '@angular/core';
import { ERRORS, ErrorEntry } from './errors';
import { LogService } from './log.service';

@Injectable({ providedIn: 'root' })
export class ErrorService {
  private readonly logService = inject(LogService);

  readonly errors = ERRORS;

  /** Writes the error to the log and returns. A caller that can't go on throws the error's code itself. */
  throw(entry: ErrorEntry | undefined, ...details: object[]): void {
    if (!entry) return this.throw(this.errors.ParameterIsFalsy, { parameters: { error: entry, details } });
    this.logService.err(`${entry.code} - ${entry.message}`, { error: entry, details });
  }
}
