import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem, IonLabel, IonList, IonListHeader } from '@ionic/angular';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { WarningMessageBoxComponent } from '../../../components/warning-message-box/warning-message-box.component';

@Component({
  selector: 'gallery-attachments',
  templateUrl: './attachments.component.html',
  imports: [
    AttachmentButtonComponent,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    PageHeaderComponent,
    SyncErrorIconComponent,
    WarningMessageBoxComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryAttachmentsComponent {}
