import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { SyncErrorPage } from './sync-error.page';

@Injectable({ providedIn: 'root' })
export class SyncErrorService {
  private readonly modalController = inject(ModalController);

  /** Shows what could not be uploaded. */
  async open(): Promise<void> {
    const window = await this.modalController.create({ component: SyncErrorPage });
    await window.present();
  }
}
