import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { ExpiringLicence } from '../../base/server/user';
import { PageHeaderComponent } from '../page-header/page-header.component';

/** A window with the technician's trade licences that run out soon. */
@Component({
  selector: 'app-expiring-licences',
  templateUrl: './expiring-licences.component.html',
  styleUrl: '../window-table.scss',
  imports: [IonContent, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ExpiringLicencesComponent {
  @Input() expiringLicences: ExpiringLicence[] = [];
}
