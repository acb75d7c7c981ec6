/*
 * Shows widgets around attachments and opens two things from them: the attachments page for a
 * sample job and the image viewer. The page gets its parameters through the shared
 * NavParamsService and not through the address, whereas the viewer gets them as inputs.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { NavController } from '@ionic/angular/nav-controller';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { WindowService } from '../../../base/basics/window.service';
import { TimeSheetAPIMessageService } from '../../../base/queue/timesheet-api-message.service';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { ImageViewerComponent } from '../../../components/image-viewer/image-viewer.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { WarningMessageBoxComponent } from '../../../components/warning-message-box/warning-message-box.component';

/**
 * The provider below holds for this component and the widgets inside it, while the rest of the app
 * keeps the real service. Its value has a single property, so a widget placed here that needs more
 * of TimeSheetAPIMessageService also needs more in that object.
 */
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
  // Makes the icon show that something could not be uploaded.
  providers: [{ provide: TimeSheetAPIMessageService, useValue: { isTimesheetSyncFailed: true } }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryAttachmentsComponent {
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly windowService = inject(WindowService);

  openAttachments(): void {
    const additionalObject = { siteId: 501 };
    // Set before navigating, so that the parameters are in place when the page opens. This
    // replaces whatever parameters another page had left there.
    this.navParams.navParams = { type: 'jobs', id: 1004, companyID: 0, isEditable: true, additionalObject };
    void this.navController.navigateForward('/common-attachments');
  }

  /**
   * Passes on the promise of the window, so a caller can wait for it.
   */
  openImage(): Promise<void> {
    return this.windowService.open(ImageViewerComponent, { imgSource: 'assets/icon/mark.svg', imgTitle: 'mark.svg' });
  }
}
