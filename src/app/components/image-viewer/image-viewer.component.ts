import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import {
  IonButton,
  IonButtons,
  IonContent,
  IonFooter,
  IonHeader,
  IonIcon,
  IonTitle,
  IonToolbar,
  ModalController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';

/** A window with one picture, which `WindowService` opens. */
@Component({
  selector: 'app-image-viewer',
  templateUrl: './image-viewer.component.html',
  styleUrl: './image-viewer.component.scss',
  imports: [IonButton, IonButtons, IonContent, IonFooter, IonHeader, IonIcon, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ImageViewerComponent {
  private readonly modalController = inject(ModalController);

  @Input() imgSource = '';
  @Input() imgTitle = '';

  constructor() {
    // The keyboard would cover the picture.
    (document.activeElement as HTMLElement | null)?.blur();
  }

  async closeModal(): Promise<void> {
    await this.modalController.dismiss();
  }
}
