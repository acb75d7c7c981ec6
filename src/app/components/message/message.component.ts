import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import {
  IonButton,
  IonButtons,
  IonCard,
  IonCardContent,
  IonContent,
  IonHeader,
  IonTitle,
  IonToolbar,
  ModalController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { SafeHtmlPipe } from '../safe-html/safe-html.pipe';

/** A window with a text that somebody wrote to the technician. */
@Component({
  selector: 'app-message',
  templateUrl: './message.component.html',
  imports: [
    IonButton,
    IonButtons,
    IonCard,
    IonCardContent,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MessageComponent {
  @Input() title = '';

  /** Markup. Plain text goes through `makeHtmlSafeTextWithNewLines` first. */
  @Input() message = '';

  protected readonly modalController = inject(ModalController);
}
