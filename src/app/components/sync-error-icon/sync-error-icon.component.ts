import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton, IonIcon, ModalController } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { SyncErrorPage } from '../../pages/shell/sync-error/sync-error.page';

/** Stands in the bar of a page while `TimeSheetAPIMessageService.isTimesheetSyncFailed`, and leads to what failed. */
@Component({
  selector: 'sync-error-icon',
  templateUrl: './sync-error-icon.component.html',
  styleUrl: './sync-error-icon.component.scss',
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SyncErrorIconComponent {
  private readonly modalController = inject(ModalController);

  async openErrorScreen(): Promise<void> {
    const modal = await this.modalController.create({ component: SyncErrorPage });
    await modal.present();
  }
}
