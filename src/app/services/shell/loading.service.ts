/*
 * Declares the calls that show, reword and close a loading message. `ProjectSenderService`, for
 * one, presents it before sending and dismisses it in a `finally`.
 */
import { Injectable } from '@angular/core';

export interface LoaderOptions {
  content?: string;
  duration?: number;
  cssClass?: string;
}

@Injectable({ providedIn: 'root' })
export class LoadingService {
  async present(_options?: LoaderOptions): Promise<void> {}

  async dismiss(): Promise<void> {}

  updateContent(_text: string): void {}

  async updateContentOrPresent(_text: string): Promise<void> {}

  async dismissAfterLoad(_items: unknown[], _className: string): Promise<void> {}
}
