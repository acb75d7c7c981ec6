import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton, IonIcon } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { SyncErrorService } from '../../pages/shell/sync-error/sync-error.service';
import { TimeSheetAPIMessageService } from '../../services/queue/timesheet-api-message.service';

/** Shows in the bar of a page while something could not be uploaded, and leads to it. */
@Component({
  selector: 'sync-error-icon',
  templateUrl: './sync-error-icon.component.html',
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SyncErrorIconComponent {
  private readonly syncErrorService = inject(SyncErrorService);
  protected readonly queue = inject(TimeSheetAPIMessageService);

  openErrorScreen(): Promise<void> {
    return this.syncErrorService.open();
  }
}
