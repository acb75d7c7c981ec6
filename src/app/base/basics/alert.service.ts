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
  /** Gets the values of the inputs; the alert stays open when it answers false. */
  proceedHandler?: (values: Record<string, string>) => unknown;
  /** What destroys something is confirmed by a red button. */
  type?: 'confirm' | 'discard';
  requiresInput?: boolean;
  inputName?: string;
  inputPlaceHolder?: string;
  inputValue?: string;
  inputType?: AlertInput['type'];
  /** One can only proceed with a text. */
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
  /** What the alert that shows says, and since when. */
  private asked?: { text: string; at: number };

  async present(options: AlertOptions, withoutBackButton = false): Promise<void> {
    await this.show(options, withoutBackButton);
  }

  /** Whether the user agrees. While `proceedHandler` answers false, he is still asked. */
  async confirm(options: AlertOptions, withoutBackButton = false): Promise<boolean> {
    let hasAgreed = false;
    const proceedHandler = (values: Record<string, string>) => (hasAgreed = options.proceedHandler?.(values) !== false);
    if (await this.show({ type: 'confirm', ...options, proceedHandler }, withoutBackButton))
      await this.alert?.onDidDismiss();
    return hasAgreed;
  }

  /** Whether what was changed may be dropped. */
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

  /** False where a second tap asks what has just been asked. */
  private async show(options: AlertOptions, withoutBackButton: boolean): Promise<boolean> {
    const asked = { text: `${options.title}\n${options.message}`, at: performance.now() };
    if (this.asked?.text === asked.text && asked.at - this.asked.at < DOUBLE_TAP) return false;
    this.asked = asked;
    const cancel = { text: this.translate.instant('Cancel'), role: 'cancel' };
    const proceed = {
      text: options.proceedText || this.translate.instant('OK'),
      role: options.type === 'discard' ? 'discard' : undefined,
      // The answer is no promise, for which the alert would wait before it closes.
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
    // What was typed would be gone, and who taps twice on what asks him would miss the question.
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
