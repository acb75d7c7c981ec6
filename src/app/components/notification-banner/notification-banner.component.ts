import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** A notice at the top of a page. A tap hides it until the page is built again. */
@Component({
  selector: 'notification',
  templateUrl: './notification-banner.component.html',
  styleUrl: './notification-banner.component.scss',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class NotificationBannerComponent {
  /** The texts of the notice, translated already. */
  @Input({ required: true }) config!: { title: string; message: string };

  show = true;
}
