import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';

@Injectable({ providedIn: 'root' })
export class SyncErrorService {
  private readonly modalController = inject(ModalController);

  /** Shows what could not be uploaded, until the technician closes it. */
  async open(): Promise<void> {
    const { SyncErrorPage } = await import('./sync-error.page');
    const window = await this.modalController.create({ component: SyncErrorPage });
    await window.present();
    await window.onDidDismiss();
  }
}
