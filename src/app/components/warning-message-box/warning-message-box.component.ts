import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { NetworkService } from '../../services/device/network.service';
import { translatable } from '../../services/shell/translatable';

/** Tells that a page which was opened offline may show old lists. It stays until the page is left. */
@Component({
  selector: 'warning-message-box-component',
  templateUrl: './warning-message-box.component.html',
  styleUrl: '../warning-box.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class WarningMessageBoxComponent implements OnInit {
  private readonly networkService = inject(NetworkService);

  /** Either one: the page shows attachments only. */
  @Input() isTimesheet = false;
  @Input() isAssetAttachment = false;

  warningMessage = '';
  displayOutdatedWarningMessage = false;

  async ngOnInit(): Promise<void> {
    this.displayOutdatedWarningMessage = !(await firstValueFrom(this.networkService.isOnline$));
    this.warningMessage =
      this.isTimesheet || this.isAssetAttachment
        ? translatable('Attachments may be outdated. You need an internet connection to update.')
        : translatable('Attachments, tasks and assets may be outdated. You need an internet connection to update.');
  }
}
