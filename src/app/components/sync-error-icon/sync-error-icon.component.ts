import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton, IonIcon } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { SyncErrorService } from '../../pages/shell/sync-error/sync-error.service';

/** Stands in the bar of a page while `TimeSheetAPIMessageService.isTimesheetSyncFailed`, and leads to what failed. */
@Component({
  selector: 'sync-error-icon',
  templateUrl: './sync-error-icon.component.html',
  styleUrl: './sync-error-icon.component.scss',
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SyncErrorIconComponent {
  private readonly syncErrorService = inject(SyncErrorService);

  openErrorScreen(): Promise<void> {
    return this.syncErrorService.open();
  }
}
