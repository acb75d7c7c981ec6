import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, ModalController } from '@ionic/angular';
import { NavParamsService } from '../../../base/basics/nav-params.service';

@Component({
  selector: 'page-view-image',
  templateUrl: './view-image.page.html',
  styles: 'img { max-width: 100%; object-fit: contain; }',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ViewImagePage {
  private readonly modalController = inject(ModalController);

  readonly uri = inject(NavParamsService).get<string | null>('uri', null);

  async closeViewImageModal(): Promise<void> {
    await (await this.modalController.getTop())?.dismiss();
  }
}
