import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Tells why the app logged the user out. */
@Component({
  selector: 'login-warning-message-box-component',
  templateUrl: './login-warning-message-box.component.html',
  styleUrl: '../warning-box.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LoginWarningMessageBoxComponent {
  /** The reason, as a translation key. */
  @Input() passwordChangeMessage = '';
  @Input() isForcedLogout = false;
}
