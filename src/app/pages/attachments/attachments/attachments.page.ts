/*
 * Lists photos handed over in the nav params and lets the user view, rename or delete them.
 * Entering the page reads the list; a tap on a photo's button opens a menu whose callbacks act on
 * that photo. A rename changes the shared photo object directly, while a deletion makes a new list
 * and publishes it, so that others can follow. Nothing is written to a database or sent to a
 * server here.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonThumbnail } from '@ionic/angular/ion-thumbnail';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectAttachment } from '../../../areas/projects/project-attachment';
import { DATE_TIME, formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { WindowService } from '../../../base/basics/window.service';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component';
import { ImageViewerComponent } from '../../../components/image-viewer/image-viewer.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { AttachmentMenuService } from '../attachment-menu.service';

/** The photos that were added on the page of a job's times. They are only stored with "Submit" there. */
@Component({
  selector: 'page-attachments',
  templateUrl: './attachments.page.html',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonThumbnail,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AttachmentsPage implements ViewWillEnter {
  private readonly eventService = inject(EventService);
  private readonly menu = inject(AttachmentMenuService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly translate = inject(TranslateService);
  private readonly windowService = inject(WindowService);

  protected attachments: (ProjectAttachment & { timeTakenFormatted?: string })[] = [];
  protected readonly emptyState = {
    headerIcon: 'document',
    header: this.translate.instant('You have no attachments yet.'),
  };

  ionViewWillEnter(): void {
    // Read on each entry, not just once, since Ionic can keep a page alive while other pages lie
    // above it. Without the parameter the list is empty.
    this.attachments = this.navParamsService.get<ProjectAttachment[]>('attachments', []);
    // Puts the text for the template on the photo itself, so the caller's objects carry it, too.
    for (const photo of this.attachments) photo.timeTakenFormatted = formatDate(photo.timetaken_at, DATE_TIME);
  }

  protected async presentImage({ image, name }: ProjectAttachment): Promise<void> {
    // Prefix and data together form the image's URL. The photo needs an image here, or this
    // throws.
    const imgSource = image!.displayImagePrefix + image!.base64;
    await this.windowService.open(ImageViewerComponent, { imgSource, imgTitle: name });
  }

  protected presentOptionsMenu(photo: ProjectAttachment): Promise<void> {
    return this.menu.open({
      View: () => this.presentImage(photo),
      // Writes to the object that the page was given, so the new name is there for the caller
      // without an event.
      Rename: () => this.menu.rename(photo.name, name => (photo.name = name)),
      Delete: () => this.menu.delete(photo.name, () => this.deleteAttachment(photo)),
    });
  }

  private deleteAttachment({ id }: ProjectAttachment): void {
    // Builds a new array instead of changing the old one, so whoever holds the old one learns of
    // the deletion through the event below.
    this.attachments = this.attachments.filter(photo => photo.id !== id);
    this.eventService.publish('ATTACHMENTS_UPDATED', this.attachments);
    // Comes after the event, so the empty list is published before the page closes.
    if (!this.attachments.length) void this.navController.navigateBack('/project-times');
  }
}
