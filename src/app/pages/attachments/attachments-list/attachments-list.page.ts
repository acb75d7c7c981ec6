import { ChangeDetectionStrategy, Component, ViewChild, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonThumbnail } from '@ionic/angular/ion-thumbnail';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { CommonAttachmentService } from '../../../areas/attachments/common-attachment.service';
import { JobAttachmentsService, PDF } from '../../../areas/attachments/job-attachments.service';
import { PhotoPickerService } from '../../../areas/attachments/photo-picker.service';
import { AttachmentRow, ProjectAttachmentsService } from '../../../areas/attachments/project-attachments.service';
import { Job } from '../../../areas/projects/job';
import { ListedFolder } from '../../../areas/projects/listed-attachment';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { WindowService } from '../../../base/basics/window.service';
import { PhotoWithBase64 } from '../../../base/device/camera-plugin.service';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { ImageViewerComponent } from '../../../components/image-viewer/image-viewer.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { AttachmentMenuService } from '../attachment-menu.service';

const MOST_AT_ONCE = 10;

const REFUSALS = translatable({
  foreign: 'You cannot modify this attachment as it was uploaded by someone else.',
  uploading: 'You cannot rename or delete while attachments are uploading, please try again.',
});

/** The files of a job and of its site, for servers whose mobile API is older than 13.0. */
@Component({
  selector: 'attachments-list',
  templateUrl: './attachments-list.page.html',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonThumbnail,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AttachmentsListPage implements ViewWillEnter {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly commonAttachmentService = inject(CommonAttachmentService);
  private readonly commonService = inject(CommonService);
  private readonly files = inject(ProjectAttachmentsService);
  private readonly jobAttachmentsService = inject(JobAttachmentsService);
  private readonly logService = inject(LogService);
  private readonly menu = inject(AttachmentMenuService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly photoPicker = inject(PhotoPickerService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly windowService = inject(WindowService);

  private readonly projectInfo = inject(NavParamsService).get<ProjectTS>('projectInfo', new Job());

  @ViewChild(IonContent) private readonly content!: IonContent;

  protected readonly PDF = PDF;
  protected attachmentListType: 'job' | 'site' = 'job';
  /** The folders that lead to the open one, which comes last. */
  protected path: ListedFolder[] = [];
  protected folders: ListedFolder[] = [];
  protected rows: AttachmentRow[] = [];
  protected isAttachementInProgress = false;

  ionViewWillEnter(): void {
    this.show('job');
  }

  protected show(type: unknown): void {
    this.attachmentListType = type === 'site' ? 'site' : 'job';
    this.open([]);
    void this.content?.scrollToTop();
  }

  protected open(path: ListedFolder[]): void {
    const { projectInfo: job, isSite } = this;
    this.path = path;
    const folderId = path.at(-1)?.folderId ?? null;
    this.folders = this.files.getCurrentFolders(isSite ? job.siteAttachmentFolders : job.attachmentFolders, folderId);
    this.rows = this.files.getCurrentAttachments(isSite ? job.siteAttachments : job.jobAttachments, folderId);
  }

  protected async displayImage(row: AttachmentRow): Promise<void> {
    if (row.downloading) return;
    if (!row.downloaded) {
      if (!(await this.networkService.ensureOnline())) return;
      row.downloading = true;
      try {
        await this.jobAttachmentsService.download(this.projectInfo, row, this.isSite);
      } catch (error) {
        this.logService.err('[AttachmentsListPage] download()', error);
      }
      row.downloading = false;
      if (!row.downloaded) return this.commonAttachmentService.presentToast('NO_ATTACHMENT');
    }
    await this.presentImage(row);
  }

  private async presentImage({ image, fileName, fileType }: AttachmentRow): Promise<void> {
    const { base64, displayImagePrefix } = image!;
    if (fileType !== PDF)
      await this.windowService.open(ImageViewerComponent, {
        imgSource: displayImagePrefix + base64,
        imgTitle: fileName,
      });
    else if (displayImagePrefix) await this.files.createAndOpenPDF(base64, fileName);
    else this.files.openPDFFile(base64);
  }

  protected presentOptionsMenu(row: AttachmentRow): Promise<void> {
    return this.menu.open({
      View: () => this.displayImage(row),
      Rename: () => this.renamePopup(row),
      Delete: () => this.deleteAttachmentPopup(row),
    });
  }

  private async renamePopup(row: AttachmentRow): Promise<void> {
    if (!(await this.canBeChanged(row))) return;
    const { fileName } = row;
    const extension = this.commonService.getFileExtension(fileName);
    const base = fileName.slice(0, fileName.length - extension.length) || fileName;
    await this.menu.rename(base, async name => {
      const newName = name + extension;
      await this.orTell(() => this.jobAttachmentsService.rename(this.projectInfo, row, newName));
    });
  }

  private async deleteAttachmentPopup(row: AttachmentRow): Promise<void> {
    if (!(await this.canBeChanged(row))) return;
    await this.menu.delete(row.fileName, () =>
      this.orTell(() => this.jobAttachmentsService.delete(this.projectInfo, row)),
    );
  }

  /**
   * Whether a file may be renamed or deleted. A photo that is being sent can't be changed, because its message can't be
   * taken back.
   */
  private async canBeChanged(row: AttachmentRow): Promise<boolean> {
    const isUploading =
      !(await this.jobAttachmentsService.isUploaded(row)) && (await firstValueFrom(this.networkService.isOnline$));
    const refusal = row.canModify ? isUploading && REFUSALS.uploading : REFUSALS.foreign;
    if (refusal) await this.toastService.presentToast(this.translate.instant(refusal));
    return !refusal;
  }

  protected async addAttachment(): Promise<void> {
    const sheet = await this.actionSheetController.create({
      header: this.translate.instant('Attachments'),
      buttons: [
        {
          text: this.translate.instant('Take photo'),
          icon: 'camera',
          handler: () => void this.add(this.photoPicker.takePhoto()),
        },
        {
          text: this.translate.instant('Gallery'),
          icon: 'images',
          handler: () => void this.add(this.photoPicker.pickPhotos(MOST_AT_ONCE)),
        },
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
  }

  private async add(picked: Promise<PhotoWithBase64[]>): Promise<void> {
    this.isAttachementInProgress = true;
    const photos = await picked;
    const folderId = this.path.at(-1)?.folderId ?? null;
    if (photos.length) await this.orTell(() => this.jobAttachmentsService.add(this.projectInfo, folderId, photos));
    this.isAttachementInProgress = false;
  }

  /** Makes a change, or tells that it failed. The list then shows what is really there. */
  private async orTell(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      this.logService.err('[AttachmentsListPage]', error);
      await this.toastService.presentToast(
        this.translate.instant('Something went wrong. Please try again later.'),
        ToastOptions.untilClosed(),
      );
    }
    this.open(this.path);
  }

  protected goBack(): void {
    if (!this.isAttachementInProgress) void this.navController.pop();
  }

  protected get isSite(): boolean {
    return this.attachmentListType === 'site';
  }
}
