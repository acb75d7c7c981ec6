import { Injectable } from '@angular/core';

export class ToastOptions {
  readonly POSITION_TOP = 'top';
  readonly POSITION_MIDDLE = 'middle';
  readonly POSITION_BOTTOM = 'bottom';
  readonly DURATION_MEDIUM = 2000;
  duration = this.DURATION_MEDIUM;

  constructor(
    public showCloseButton = false,
    public position: 'top' | 'middle' | 'bottom' = 'top',
    public closeButtonText?: string,
    public dismissOnPageChange = false,
  ) {}
}

@Injectable({ providedIn: 'root' })
export class ToastService {
  async presentToast(_message: string, _options?: ToastOptions): Promise<void> {}

  async dismissToast(): Promise<void> {}
}
