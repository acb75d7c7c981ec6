import { ChangeDetectionStrategy, Component, EventEmitter, Output, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { SyncErrorService } from '../sync-error/sync-error.service';

/** An icon in the bar of a page. It shows while something could not be uploaded, and opens "Data errors". */
@Component({
  selector: 'sync-error-icon',
  templateUrl: './sync-error-icon.component.html',
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SyncErrorIconComponent {
  private readonly syncErrorService = inject(SyncErrorService);
  protected readonly queue = inject(TimeSheetAPIMessageService);

  /** "Data errors" was closed. Something may have been discarded there. */
  @Output() readonly closed = new EventEmitter<void>();

  async openErrorScreen(): Promise<void> {
    await this.syncErrorService.open();
    this.closed.emit();
  }
}
