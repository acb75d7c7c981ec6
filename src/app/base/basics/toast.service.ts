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

/** The bars with buttons, which stay within reach. */
const ANCHORS = { top: 'ion-header', middle: 'none', bottom: 'ion-footer' };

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
      positionAnchor: findInFront(ANCHORS[options.position]),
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

/** That of the page or window in front. */
const findInFront = (element: string) =>
  [...document.querySelectorAll<HTMLElement>(element)].filter(({ offsetParent }) => offsetParent).at(-1);
