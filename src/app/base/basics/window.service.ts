import { Injectable, Type, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';

/** Opens components as windows over the page. */
@Injectable({ providedIn: 'root' })
export class WindowService {
  private readonly modalController = inject(ModalController);

  private readonly opened = new Set<Type<unknown>>();

  /**
   * Opens a window and gives the value that it closes with. After the device's back button there is none. A locked
   * window ignores that button.
   */
  async open<Result>(
    component: Type<unknown>,
    componentProps: Record<string, unknown> = {},
    isLocked = false,
  ): Promise<Result | undefined> {
    // This is the second tap of a double tap, before the window covers the page.
    if (this.opened.has(component)) return undefined;
    this.opened.add(component);
    try {
      const window = await this.modalController.create({
        component,
        componentProps,
        cssClass: 'full-screen',
        canDismiss: async (_data, role) => !isLocked || role !== 'backdrop',
      });
      await window.present();
      return (await window.onDidDismiss<Result>()).data;
    } finally {
      this.opened.delete(component);
    }
  }
}
