import { ChangeDetectionStrategy, Component, Input, OnInit, booleanAttribute, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { NetworkService } from '../../base/device/network.service';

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

  /** Whether the page shows only attachments, and no tasks or assets. */
  @Input({ transform: booleanAttribute }) attachmentsOnly = false;

  protected isOutdated = false;

  async ngOnInit(): Promise<void> {
    this.isOutdated = !(await firstValueFrom(this.networkService.isOnline$));
  }
}
