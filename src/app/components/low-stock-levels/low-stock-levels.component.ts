import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, ModalController } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { LowStockLevel } from '../../services/server/user';

/** A window with the items that the technician's storage device runs out of. */
@Component({
  selector: 'app-low-stock-levels',
  templateUrl: './low-stock-levels.component.html',
  styleUrl: '../window-table.scss',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LowStockLevelsComponent {
  @Input() lowStockLevels: LowStockLevel[] = [];

  protected readonly modalController = inject(ModalController);
}
