import { ChangeDetectionStrategy, Component, EventEmitter, Output, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { SyncErrorService } from '../sync-error/sync-error.service';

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

  /** Something may have been discarded. */
  @Output() readonly closed = new EventEmitter<void>();

  async openErrorScreen(): Promise<void> {
    await this.syncErrorService.open();
    this.closed.emit();
  }
}
