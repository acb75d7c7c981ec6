/*
 * Describes an alert by its options, with calls to present and dismiss it.
 */
import { Injectable } from '@angular/core';

export interface AlertOptions {
  title?: string;
  message?: string;
  proceedText?: string;
  /**
   * The values are strings, so a handler that expects a number has to convert it.
   */
  proceedHandler?: (values: Record<string, string>) => unknown;
  type?: 'confirm';
  requiresInput?: boolean;
  inputName?: string;
  inputPlaceHolder?: string;
  inputValue?: string;
  inputType?: string;
}

@Injectable({ providedIn: 'root' })
export class AlertService {
  async present(_options: AlertOptions, _withoutBackButton = false): Promise<void> {}

  async dismiss(): Promise<void> {}
}
