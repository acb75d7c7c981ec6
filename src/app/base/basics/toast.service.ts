import { Injectable } from '@angular/core';
import { injectLater } from './inject-lazily';

export class ToastOptions {
  readonly POSITION_TOP = 'top';
  readonly POSITION_MIDDLE = 'middle';
  readonly POSITION_BOTTOM = 'bottom';
  readonly DURATION_MEDIUM = 2000;
  duration = this.DURATION_MEDIUM;

  constructor(
    /** The toast then stays until it is closed. */
    public showCloseButton = false,
    public position: 'top' | 'middle' | 'bottom' = 'top',
    public closeButtonText?: string,
    public dismissOnPageChange = false,
  ) {}
}

/** Shows a short message. Every toast has the same one button, whatever its options say. */
@Injectable({ providedIn: 'root' })
export class ToastService {
  private readonly controller = injectLater(() =>
    import('@ionic/angular/toast-controller').then(m => m.ToastController),
  );

  private toast?: HTMLIonToastElement;

  async presentToast(message: string, options = new ToastOptions()): Promise<void> {
    const controller = await this.controller();
    const toast = await controller.create({
      message,
      duration: options.showCloseButton ? 0 : options.duration,
      position: options.position,
      positionAnchor: options.position === 'top' ? findHeader() : undefined,
      buttons: [{ text: 'Close', role: 'cancel' }],
      mode: 'md',
    });
    // The back button asks only the latest of what lies over the page, and a toast would let it through to the page.
    Object.assign(toast, { overlayIndex: 0 });
    if (options.showCloseButton) void this.dismissToast();
    this.toast = toast;
    await toast.present();
  }

  async dismissToast(): Promise<void> {
    await this.toast?.dismiss();
  }
}

/** Of the page or window in front. Its buttons stay within reach. */
const findHeader = () =>
  [...document.querySelectorAll<HTMLElement>('ion-header')].filter(({ offsetParent }) => offsetParent).at(-1);
