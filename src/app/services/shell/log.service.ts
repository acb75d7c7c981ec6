/*
 * Accepts messages for the log; details are typed `unknown`, so a caught error can be passed as it
 * is.
 */
import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class LogService {
  async init(_config: object): Promise<void> {}

  getLoggingConfig(): object {
    return {};
  }

  log(_text: string, _error?: unknown, _data?: unknown): void {}

  err(_text: string, _detail?: unknown): void {}
}
