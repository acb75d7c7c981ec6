import { Injectable, Type, inject } from '@angular/core';
import { ModalController, Platform } from '@ionic/angular';
import { BACK_BUTTON_LOCK } from './common.service';

/** Opens components as windows over the page, which keep the device's back button from it. */
@Injectable({ providedIn: 'root' })
export class WindowService {
  private readonly modalController = inject(ModalController);
  private readonly platform = inject(Platform);

  /** Gives what the window closes with. The back button does nothing or, if it is told to, closes it without. */
  async open<Result>(
    component: Type<unknown>,
    componentProps: Record<string, unknown>,
    { closesByBackButton = false } = {},
  ): Promise<Result | undefined> {
    const window = await this.modalController.create({ component, componentProps, cssClass: 'full-screen' });
    const backButton = this.platform.backButton.subscribeWithPriority(BACK_BUTTON_LOCK, () => {
      if (closesByBackButton) void window.dismiss();
    });
    await window.present();
    const { data } = await window.onDidDismiss<Result>();
    backButton.unsubscribe();
    return data;
  }
}
