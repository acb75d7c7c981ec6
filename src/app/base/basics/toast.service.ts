import { Injectable } from '@angular/core';
import { injectLater } from './inject-lazily';

export class ToastOptions {
  readonly POSITION_TOP = 'top';
  readonly POSITION_MIDDLE = 'middle';
  readonly POSITION_BOTTOM = 'bottom';
  readonly DURATION_MEDIUM = 2000;
  duration = this.DURATION_MEDIUM;

  constructor(
    /** For a refusal or a missing answer. The toast then stays until the user closes it, tries again or goes on. */
    public showCloseButton = false,
    public position: 'top' | 'middle' | 'bottom' = 'top',
    public closeButtonText?: string,
    public dismissOnPageChange = false,
  ) {}

  /** For a failure, or whatever else the technician has to read. */
  static untilClosed(position?: ToastOptions['position']): ToastOptions {
    return new ToastOptions(true, position);
  }
}

/** Shows a short message. Every toast has the same one button, whatever its options say. */
@Injectable({ providedIn: 'root' })
export class ToastService {
  private readonly controller = injectLater(() =>
    import('@ionic/angular/toast-controller').then(m => m.ToastController),
  );

  private toast?: HTMLIonToastElement;
  private failure?: HTMLIonToastElement;
  /** Whether the user has tapped anywhere or gone back since the failure was shown. */
  private isRead = false;

  constructor() {
    // A failure that is shown closes when the user taps a filled button, because that is the next try, or "+", whose
    // choices it would cover. After any other tap it closes at the next loader or page.
    const onTap = ({ target }: Event) => {
      this.isRead = true;
      if ((target as Element).closest('.button-solid, ion-fab-button')) void this.failure?.dismiss();
    };
    const onGoingOn = () => {
      if (this.isRead) void this.failure?.dismiss();
    };
    // A toast may have been shown before the page that it belongs to, so it is placed again.
    const onEnter = ({ target }: Event) => {
      onGoingOn();
      const page = target as Element;
      for (const toast of document.querySelectorAll('ion-toast')) place(toast, page, page.closest('ion-tabs') ?? page);
    };
    document.addEventListener('click', onTap, { capture: true });
    document.addEventListener('ionBackButton', () => (this.isRead = true), { capture: true });
    document.addEventListener('ionLoadingWillPresent', onGoingOn, { capture: true });
    document.addEventListener('ionViewDidEnter', onEnter, { capture: true });
  }

  async presentToast(message: string, options = new ToastOptions()): Promise<void> {
    const controller = await this.controller();
    const toast = await controller.create({
      message,
      duration: options.showCloseButton ? 0 : options.duration,
      position: options.position,
      buttons: [{ text: 'Close', role: 'cancel' }],
      mode: 'md',
    });
    // Ionic offers the back button only to the topmost overlay, and a toast ignores it. If a toast counted as the
    // topmost one, the back button would change the page beneath an open window.
    Object.assign(toast, { overlayIndex: 0 });
    if (options.showCloseButton) {
      void this.dismissToast();
      this.failure = toast;
      this.isRead = false;
    }
    this.toast = toast;
    place(toast);
    await toast.present();
  }

  async dismissToast(): Promise<void> {
    await Promise.all([this.toast?.dismiss(), this.failure?.dismiss()]);
  }
}

/** Places a toast between the bars of the page and above "+", so that all buttons stay within reach. */
function place(toast: HTMLElement, page: ParentNode = document, tabs = page): void {
  const header = findInFront(page, 'ion-header')?.getBoundingClientRect().bottom;
  const below = [findInFront(page, 'ion-fab'), findInFront(page, 'ion-footer') ?? findInFront(tabs, 'ion-tab-bar')];
  const tops = below.flatMap(bar => bar?.getBoundingClientRect().top ?? []);
  Object.assign(toast.style, {
    top: `${header ?? 0}px`,
    bottom: `${innerHeight - Math.min(innerHeight, ...tops)}px`,
    height: 'auto',
  });
  // A bar already keeps clear of the edge of the screen. A toast next to it needs no distance of its own from that
  // edge.
  toast.style.setProperty('--ion-safe-area-top', header === undefined ? '' : '0px');
  toast.style.setProperty('--ion-safe-area-bottom', tops.length ? '0px' : '');
}

/** The visible element of this kind. If there are several, that of the page or window in front. */
const findInFront = (page: ParentNode, element: string) =>
  [...page.querySelectorAll<HTMLElement>(element)].filter(({ offsetParent }) => offsetParent).at(-1);
