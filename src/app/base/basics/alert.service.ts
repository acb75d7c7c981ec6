import { Injectable, inject } from '@angular/core';
import type { AlertInput } from '@ionic/angular';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { BACK_BUTTON_LOCK } from './back-button';
import { DOUBLE_TAP } from './double-tap';
import { injectLater } from './inject-lazily';

export interface AlertOptions {
  title?: string;
  message?: string;
  proceedText?: string;
  /** Runs when the user proceeds, with the values of the inputs. The alert stays open if the handler returns false. */
  proceedHandler?: (values: Record<string, string>) => unknown;
  /**
   * The kind of question. "confirm" and "discard" come with a button to cancel. With "discard" the button to proceed is
   * red.
   */
  type?: 'confirm' | 'discard';
  requiresInput?: boolean;
  inputName?: string;
  inputPlaceHolder?: string;
  inputValue?: string;
  inputType?: AlertInput['type'];
  /** Whether the user has to enter something before he can proceed. */
  isInputNeeded?: boolean;
}

/** Asks the user something, or tells him what he must not miss. */
@Injectable({ providedIn: 'root' })
export class AlertService {
  private readonly controller = injectLater(() =>
    import('@ionic/angular/alert-controller').then(m => m.AlertController),
  );
  private readonly translate = inject(TranslateService);
  private readonly platform = inject(Platform);

  private alert?: HTMLIonAlertElement;
  /** The text of the open alert, and when it was asked for. */
  private asked?: { text: string; at: number };

  async present(options: AlertOptions, withoutBackButton = false): Promise<void> {
    await this.show(options, withoutBackButton);
  }

  /** Whether the user agrees. The alert stays open as long as `proceedHandler` returns false. */
  async confirm(options: AlertOptions, withoutBackButton = false): Promise<boolean> {
    let hasAgreed = false;
    const proceedHandler = (values: Record<string, string>) => (hasAgreed = options.proceedHandler?.(values) !== false);
    if (await this.show({ type: 'confirm', ...options, proceedHandler }, withoutBackButton))
      await this.alert?.onDidDismiss();
    return hasAgreed;
  }

  confirmDiscard(): Promise<boolean> {
    return this.confirm(
      {
        type: 'discard',
        title: this.translate.instant('You have unsaved changes.'),
        message: this.translate.instant('Do you wish to discard changes or cancel?'),
        proceedText: this.translate.instant('Discard changes'),
      },
      true,
    );
  }

  async dismiss(): Promise<void> {
    await this.alert?.dismiss();
  }

  /** Opens the alert. Returns false instead if a double tap asks the same thing twice. */
  private async show(options: AlertOptions, withoutBackButton: boolean): Promise<boolean> {
    const asked = { text: `${options.title}\n${options.message}`, at: performance.now() };
    if (this.asked?.text === asked.text && asked.at - this.asked.at < DOUBLE_TAP) return false;
    this.asked = asked;
    const cancel = { text: this.translate.instant('Cancel'), role: 'cancel' };
    const proceed = {
      text: options.proceedText || this.translate.instant('OK'),
      role: options.type === 'discard' ? 'discard' : undefined,
      // Returns a boolean, never the promise of `proceedHandler`: the alert would stay open until that is done.
      handler: (values: Record<string, string>) => options.proceedHandler?.(values) !== false,
    };
    const input: AlertInput = {
      name: options.inputName,
      placeholder: options.inputPlaceHolder,
      value: options.inputValue,
      type: options.inputType,
    };
    const controller = await this.controller();
    const alert = await controller.create({
      header: options.title,
      message: options.message || undefined,
      buttons: options.type ? [cancel, proceed] : [proceed],
      inputs: options.requiresInput ? [input] : [],
      backdropDismiss: false,
    });
    this.alert = alert;
    void alert.onDidDismiss().then(() => {
      if (this.asked === asked) this.asked = undefined;
    });
    if (withoutBackButton) {
      const lock = this.platform.backButton.subscribeWithPriority(BACK_BUTTON_LOCK, () => {});
      void alert.onDidDismiss().then(() => lock.unsubscribe());
    }
    await alert.present();
    if (options.isInputNeeded) disableWhileEmpty(alert);
    // Lets a tap outside close the alert, unless that would lose what was typed. This begins after the time of a double
    // tap, whose second tap would otherwise close the alert unread.
    if (!options.requiresInput) setTimeout(() => (alert.backdropDismiss = true), DOUBLE_TAP);
    return true;
  }
}

function disableWhileEmpty(alert: HTMLIonAlertElement): void {
  const input = alert.querySelector('input')!;
  const proceed = alert.querySelector<HTMLButtonElement>('.alert-button:last-child')!;
  const update = () => void (proceed.disabled = !input.value.trim());
  input.addEventListener('input', update);
  update();
}
