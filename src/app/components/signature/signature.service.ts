import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular';
import { SignaturePage } from './signature.page';

@Injectable({ providedIn: 'root' })
export class SignatureService {
  private readonly modalController = inject(ModalController);

  /**
   * Lets somebody sign on the screen. Gives the drawing as the data URL of a PNG, null when an empty pad was saved, and
   * the signature from before when nothing was.
   */
  async sign(before?: string | null): Promise<string | null> {
    const window = await this.modalController.create({ component: SignaturePage, cssClass: 'full-screen' });
    await window.present();
    const { data } = await window.onDidDismiss<string | null | undefined>();
    return data === undefined ? (before ?? null) : data;
  }
}
