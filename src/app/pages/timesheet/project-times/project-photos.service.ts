import { Injectable, inject } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { filter, takeUntil } from 'rxjs';
import { PhotoPickerService } from '../../../areas/attachments/photo-picker.service';
import { ProjectAttachmentsApiService } from '../../../areas/attachments/project-attachments-api.service';
import { ProjectAttachment } from '../../../areas/projects/project-attachment';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { TIME_STAMP, formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { PhotoWithBase64 } from '../../../base/device/camera-plugin.service';

const MOST = 10;

/** Photos of a job or quote for servers whose mobile API is older than 13.0. They wait on the page for "Submit". */
@Injectable()
export class ProjectPhotos {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly eventService = inject(EventService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly photoPicker = inject(PhotoPickerService);
  private readonly projectAttachmentsApiService = inject(ProjectAttachmentsApiService);
  private readonly router = inject(Router);
  private readonly times = inject(ProjectTimes);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  async attachmentsActionSheet(): Promise<void> {
    const count = this.times.projectInfo.getNoOfAttachments();
    const disabled = count >= MOST;
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      header: this.translate.instant('Attachments'),
      subHeader: this.getHint(MOST - count),
      buttons: [
        { text: this.translate.instant('Take photo'), disabled, handler: () => void this.camera() },
        { text: this.translate.instant('Gallery'), disabled, handler: () => void this.imagePicker() },
        { text: this.translate.instant('Cancel'), role: 'cancel' },
        ...(count
          ? [
              {
                text: `${this.translate.instant('Show attachments')} (${count})`,
                handler: () => void this.viewAttachments(),
              },
            ]
          : []),
      ],
    });
    await sheet.present();
  }

  async camera(): Promise<void> {
    this.saveAttachments(await this.photoPicker.takePhoto());
  }

  /** Adds chosen photos, but no more than there is room for: some phones let the technician choose more. */
  async imagePicker(): Promise<void> {
    const room = MOST - this.times.projectInfo.getNoOfAttachments();
    const photos = await this.photoPicker.pickPhotos(room);
    this.saveAttachments(photos.slice(0, room));
    if (photos.length > room)
      await this.toastService.presentToast(this.translate.instant("You can't add more than 10 Attachments."));
  }

  /** Queues the photos for the server. If that fails, they stay on the page. */
  async submit(): Promise<void> {
    const { projectInfo } = this.times;
    const photos = projectInfo.attachments;
    if (!photos.length) return;
    await this.projectAttachmentsApiService.createAttachmentMessages(photos);
    projectInfo.attachments = projectInfo.attachments.filter(photo => !photos.includes(photo));
  }

  private getHint(room: number): string | undefined {
    if (room <= 0) return this.translate.instant("Sorry you can't add any more images. (Max. 10 at a time.)");
    if (room > 2) return undefined;
    const more = this.translate.instant(' more images. (Max. 10 per project.)');
    return `${this.translate.instant('You can add ')}${room}${more}`;
  }

  private saveAttachments(photos: PhotoWithBase64[]): void {
    if (!photos.length) return;
    const { projectInfo } = this.times;
    const added = photos.map(photo =>
      Object.assign(ProjectAttachment.createAttachment(photo, crypto.randomUUID(), projectInfo, null), {
        isQuote: projectInfo.isQuote,
        timetaken_at: formatDate(null, TIME_STAMP),
      }),
    );
    projectInfo.attachments = [...projectInfo.attachments, ...added];
    this.times.hasEdits = true;
  }

  /** Opens the page that shows the photos. While it is open, that page reports which photos are left. */
  private async viewAttachments(): Promise<void> {
    const { projectInfo } = this.times;
    this.navParamsService.navParams = { attachments: projectInfo.attachments };
    await this.navController.navigateForward('/attachments');
    const isLeft$ = this.router.events.pipe(filter(event => event instanceof NavigationStart));
    this.eventService.events.ATTACHMENTS_UPDATED.pipe(takeUntil(isLeft$)).subscribe(
      attachments => (projectInfo.attachments = attachments as ProjectAttachment[]),
    );
  }
}
