import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, ModalController } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { ExpiringLicence } from '../../services/server/user';

/** A window with the technician's trade licences that run out soon. */
@Component({
  selector: 'app-expiring-licences',
  templateUrl: './expiring-licences.component.html',
  styleUrl: '../window-table.scss',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ExpiringLicencesComponent {
  @Input() expiringLicences: ExpiringLicence[] = [];

  protected readonly modalController = inject(ModalController);
}
