/*
 * Shows the files of one record in tabs and folders, and lets the user add, rename, delete and
 * open them. Entering the page loads `tabs`, which hold all rows; `tab` and `folder` select the
 * part that `attachments` and `folders` show. New photos and new names go to the local store first
 * and are handed to the queue by `submit`, at a tap or on leaving. A timer then checks the uploads
 * until none is left. After each change to the rows, `countChanges` has to run, and `showLevel`
 * too if rows came or went.
 */
import { ChangeDetectionStrategy, Component, ViewChild, inject } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonFabList } from '@ionic/angular/ion-fab-list';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonThumbnail } from '@ionic/angular/ion-thumbnail';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { NgxPaginationModule } from 'ngx-pagination';
import { Subscription, exhaustMap, timer } from 'rxjs';
import { AttachmentFilesService, isDocument } from '../../../areas/attachments/attachment-files.service';
import { AttachmentTab, AttachmentTabsService } from '../../../areas/attachments/attachment-tabs.service';
import { AttachmentUploadsService, isChanged } from '../../../areas/attachments/attachment-uploads.service';
import { AttachmentsAPIService } from '../../../areas/attachments/attachments-api.service';
import { CommonAttachmentService } from '../../../areas/attachments/common-attachment.service';
import { Attachment } from '../../../areas/files/attachment';
import { AttachmentDBService } from '../../../areas/files/attachment-db.service';
import { AttachmentFolder } from '../../../areas/files/attachment-folder';
import { AlertService } from '../../../base/basics/alert.service';
import { ErrorService } from '../../../base/basics/error.service';
import { failureText } from '../../../base/basics/failure-text';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { UserService } from '../../../base/server/user.service';
import { DeviceFilePipe } from '../../../components/device-file/device-file.pipe';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PaginationControlsComponent } from '../../../components/pagination-controls/pagination-controls.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { WarningMessageBoxComponent } from '../../../components/warning-message-box/warning-message-box.component';

const PAGE_LIMIT = 50;
/** How often the page checks the uploads, in milliseconds. */
const CHECK_INTERVAL = 5000;
/** How long a name field needs to appear before its text can be selected, in milliseconds. */
const FOCUS_DELAY = 200;

/** If the page is opened offline, it warns that attachments of these types may be outdated. */
const OF_ASSETS = ['assets', 'assetTestResult', 'assetTypes'];

/** The files of a record: what the office has put there, and the photos that technicians add. */
@Component({
  selector: 'app-project-attachments',
  templateUrl: './common-attachments.page.html',
  styleUrl: './common-attachments.page.scss',
  imports: [
    DeviceFilePipe,
    IonBadge,
    IonButton,
    IonButtons,
    IonContent,
    IonFab,
    IonFabButton,
    IonFabList,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonThumbnail,
    NgxPaginationModule,
    PageHeaderComponent,
    PaginationControlsComponent,
    PreventDoubleClickDirective,
    SyncErrorIconComponent,
    TranslatePipe,
    WarningMessageBoxComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CommonAttachmentsPage implements ViewWillEnter, ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly attachmentFilesService = inject(AttachmentFilesService);
  private readonly attachmentTabsService = inject(AttachmentTabsService);
  private readonly attachmentUploadsService = inject(AttachmentUploadsService);
  private readonly attachmentsAPIService = inject(AttachmentsAPIService);
  private readonly commonAttachmentService = inject(CommonAttachmentService);
  private readonly commonService = inject(CommonService);
  private readonly errorService = inject(ErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly observableService = inject(ObservableService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /**
   * Missing until the template shows the field, hence the wait in `edit`.
   */
  @ViewChild('nameField') private readonly nameField?: IonInput;

  readonly PAGE_LIMIT = PAGE_LIMIT;
  protected readonly isDocument = isDocument;

  tabs: AttachmentTab[] = [];
  tab?: AttachmentTab;
  /** The open folder. There is none at the top level. */
  folder?: AttachmentFolder;
  /** The folders inside the open one, or at the top level. `attachments` holds the files there. */
  folders: AttachmentFolder[] = [];
  /**
   * Derived by `showLevel`. Changes belong in the tab's own array, or the next call of `showLevel`
   * drops them.
   */
  attachments: Attachment[] = [];
  currentPage = 1;

  isLoaded = false;
  isOfAsset = false;
  changesCount = 0;
  downloading?: Attachment;
  edited?: Attachment;
  /** The name that is being typed, without its extension. */
  editName = '';
  /** Why uploads have failed, by the attachments' own keys. */
  failures = new Map<string, string>();

  private companyID = 0;
  private uploadChecks?: Subscription;

  /**
   * The `finally` takes the loading message away even if loading fails; the error still reaches
   * the caller.
   */
  async ionViewWillEnter(): Promise<void> {
    await this.loadingService.present({ content: this.translate.instant('Loading...') });
    try {
      await this.loadData();
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /**
   * The checks are stopped only after `submit` is through, because `submit` starts them anew if it
   * had something to queue. Stopped earlier, the timer would go on after the page is left. With no
   * drafts the list is empty: nothing is queued, but the listeners for the number of attachments
   * are still notified.
   */
  ionViewWillLeave(): void {
    // Leaves out photos whose upload was discarded. Those are only sent if the technician taps "Upload".
    void this.submit(this.getAll().filter(({ draft }) => draft)).then(() => this.uploadChecks?.unsubscribe());
  }

  private async loadData(): Promise<void> {
    const { navParams } = this;
    // The parameter can be there and be null, which the default of `get` may not cover, so null
    // becomes 0.
    this.companyID = navParams.get<number | null>('companyID', 0) ?? 0;
    // Messages that are made on this page go to this company.
    this.userService.setCompanyID(this.companyID);
    const type = navParams.get<string>('type', '');
    this.isOfAsset = OF_ASSETS.includes(type);
    this.tabs = await this.attachmentTabsService.load({
      type,
      id: navParams.get('id', null),
      tarVEXId: navParams.get('tarVEXId', null),
      isEditable: navParams.get('isEditable', false),
      additionalObject: navParams.get('additionalObject', null),
    });
    // Opens the first tab. Without tabs the type is undefined, no tab is found and both lists stay
    // empty.
    this.switchAttachments(this.tabs[0]?.type);
    this.countChanges();
    this.checkUploads();
    this.isLoaded = true;
  }

  /**
   * Goes to the top level of the new tab, because the open folder belongs to the old one.
   */
  switchAttachments(type?: string | number): void {
    this.tab = this.tabs.find(tab => tab.type === type);
    this.open();
  }

  /** Opens a folder, or the top level without one. */
  open(folder?: AttachmentFolder): void {
    this.folder = folder;
    // The new level may have fewer pages: page 2 of 51 files would be empty in a folder of 10.
    this.currentPage = 1;
    this.showLevel();
  }

  /**
   * Looks up the parent in the tab's folders. From folder 32 with parent 31 this opens 31; from 31
   * with parent null no folder matches, so `open` gets undefined and shows the top level.
   */
  folderOut(): void {
    this.open(this.tab?.folders.find(({ folderID }) => folderID === this.folder?.parentID));
  }

  private showLevel(): void {
    const { attachments = [], folders = [] } = this.tab ?? {};
    // Null stands for the top level, and the comparison is strict, so rows there must carry null
    // and not undefined.
    const level = this.folder?.folderID ?? null;
    this.attachments = attachments.filter(({ folderID }) => folderID === level);
    this.folders = folders.filter(({ parentID }) => parentID === level);
  }

  private getAll(): Attachment[] {
    return this.tabs.flatMap(({ attachments }) => attachments);
  }

  private countChanges(): void {
    this.changesCount = this.getAll().filter(isChanged).length;
  }

  async camera(): Promise<void> {
    const url = await this.commonAttachmentService.takeAPhotoWithCamera();
    if (url) await this.add([{ url, format: this.commonAttachmentService.getImageFileTypeFromImageData(url) }]);
  }

  async gallery(): Promise<void> {
    await this.loadingService.present({ content: this.translate.instant('Loading...') });
    try {
      const photos = await this.commonAttachmentService.getAPhotoWithGallery();
      if (photos) await this.add(photos.map(({ path, format }) => ({ url: path!, format })));
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async add(photos: { url: string; format: string }[]): Promise<void> {
    // Needs an open tab. It is held here so that the photos land in the same tab even if another
    // is opened while they are stored.
    const tab = this.tab!;
    const { ownerId, type } = tab;
    const folderID = this.folder?.folderID ?? null;
    const added = photos.map(({ url, format }, index) => {
      // The index is passed along to tell apart the names of photos that are added together: 0, 1,
      // 2.
      const name = this.commonAttachmentService.createFileName(index, format);
      return this.commonAttachmentService.createImageAttachment(ownerId, name, `.${format}`, folderID, type, url);
    });
    for (const photo of added) photo.companyID = this.companyID;
    try {
      // Stored before they are shown. If that fails, the tab is still as it was and the user sees
      // the reason.
      await this.attachmentDBService.store(added, true);
    } catch (error) {
      return this.fail('The photos were not stored.', error);
    }
    tab.attachments.unshift(...added);
    // Reopens the same folder to rebuild the lists and to return to page 1, where the new photos
    // are.
    this.open(this.folder);
    this.countChanges();
  }

  async view(attachment: Attachment): Promise<void> {
    // A file with a url needs no download, so it can be opened offline; the others need the server
    // first.
    if (!attachment.url && !(await this.networkService.ensureOnline())) return;
    await this.loadingService.present();
    try {
      // `download` returns false after telling the user itself, so a failed download brings no
      // second message from here.
      if (attachment.url || (await this.download(attachment))) await this.attachmentFilesService.open(attachment);
    } catch (error) {
      this.logService.err('common-attachments.page, the attachment could not be opened.', error);
      const isRefused = failureText(error).includes('user denied permission request');
      await this.commonAttachmentService.presentToast(isRefused ? 'NO_GALLERY_PERMISSION' : 'NOT_OPENED');
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async download(attachment: Attachment): Promise<boolean> {
    const { id, type, tempName, name } = attachment;
    const project = this.navParams.get<{ siteId: number | '' } | null>('projectInfo', null);
    const asset = this.navParams.get<{ locationID?: number | null } | null>('asset', null);
    // Uses || because '' and 0 count as missing, too: locationID null and siteId 7 give 7.
    const siteID = asset?.locationID || project?.siteId;
    this.downloading = attachment;
    try {
      // Kept on the row, so viewing it again skips the network check and the download.
      attachment.url = await this.attachmentsAPIService.downloadFile(id!, type, tempName, name, this.companyID, siteID);
      return true;
    } catch (error) {
      this.errorService.throw(this.errorService.errors.commonAttachmentsDownloadErrorDownloadingFile, { error });
      await this.commonAttachmentService.presentToast('NO_ATTACHMENT');
      return false;
    } finally {
      this.downloading = undefined;
    }
  }

  async edit(attachment: Attachment): Promise<void> {
    const { name } = attachment;
    const extension = this.commonService.getFileExtension(name);
    this.edited = attachment;
    // For site.photo.jpeg the extension .jpeg has 5 of 15 characters, which leaves site.photo. If
    // nothing is left before the extension, the whole name is offered.
    this.editName = name.slice(0, name.length - extension.length) || name;
    await this.commonService.sleep(FOCUS_DELAY);
    (await this.nameField?.getInputElement())?.select();
  }

  takeName(event: Event): void {
    this.commonService.sanitizeFileName(event);
    this.editName = (event.target as HTMLInputElement).value;
  }

  async rename(attachment: Attachment): Promise<void> {
    // A tap on the button calls this twice, because the field loses its focus, too.
    if (this.edited !== attachment) return;
    // Cleared before the first await, so the second call finds it already gone.
    this.edited = undefined;
    // The extension is put back from the old name: roof becomes roof.jpeg. A name that fails the
    // check is ignored and the old one stays.
    if (this.commonService.validateFileName(this.editName))
      attachment.name = this.editName + this.commonService.getFileExtension(attachment.name);
    Object.assign(attachment, { draft: true, companyID: this.companyID });
    this.countChanges();
    // Matches the stored row by uuID, as `delete` does, and not by `id`, which is the owning
    // record's and shared by its files.
    await this.attachmentDBService
      .updateRecordByKey([attachment], 'uuID')
      .catch(error => this.fail('The name was not stored.', error));
  }

  confirmDelete(attachment: Attachment): Promise<void> {
    return this.alertService.present({
      type: 'discard',
      title: this.translate.instant('Delete attachment?'),
      message: `Are you sure do you want to delete ${attachment.name}?`,
      proceedHandler: () => this.delete(attachment),
    });
  }

  private async delete(attachment: Attachment): Promise<void> {
    try {
      // The API service is called only for files with a tempName, and before the local row goes.
      // If the call fails, row and list stay and the user can try again.
      if (attachment.tempName) await this.attachmentsAPIService.delete(attachment);
      await this.attachmentDBService.delete({ filters: { uuID: attachment.uuID } });
    } catch (error) {
      return this.fail('The attachment was not deleted.', error);
    }
    // Searches each tab by object identity and gives it a new array; `showLevel` must follow, as
    // the page still shows the old rows.
    for (const tab of this.tabs) tab.attachments = tab.attachments.filter(other => other !== attachment);
    this.showLevel();
    this.countChanges();
    this.observableService.updateAttachmentLength.next();
  }

  /** Hands the changed attachments over to the queue. */
  async submit(attachments = this.getAll()): Promise<void> {
    if (attachments.some(isChanged)) {
      // Stops checking the uploads: a check could bring back the rows as they were before the change.
      this.uploadChecks?.unsubscribe();
      try {
        await this.attachmentUploadsService.submit(attachments);
        await this.commonAttachmentService.presentToast('UPLOADING_ATTACHMENT');
      } catch (error) {
        await this.fail('The changes were not queued.', error);
      }
      // Runs after a failure, too: what was not queued still counts, so it can be submitted again.
      this.countChanges();
      this.checkUploads();
    }
    this.observableService.updateAttachmentLength.next();
  }

  /**
   * The log gets the error itself, the user its readable text. Callers that return this end
   * normally, so their own callers are not told of the failure.
   */
  private fail(what: string, error: unknown): Promise<void> {
    this.logService.err(`common-attachments.page, ${what}`, error);
    return this.commonAttachmentService.presentToast(failureText(error));
  }

  /** Checks the uploads until all are done: the queue only notes in the stored attachments how far it has come. */
  private checkUploads(): void {
    // Keeps it to one timer, however often this is called.
    this.uploadChecks?.unsubscribe();
    // The first check runs at once. exhaustMap drops ticks during a running check: if one takes 12
    // seconds, those at 5 and 10 are lost and the next is at 15.
    this.uploadChecks = timer(0, CHECK_INTERVAL)
      .pipe(exhaustMap(() => this.updateUploadStatus()))
      .subscribe();
  }

  async updateUploadStatus(): Promise<void> {
    const uploading = this.getAll().filter(attachment => attachment.uploading);
    // Ends the timer when no upload is left. A later `submit` starts it again.
    if (!uploading.length) return this.uploadChecks?.unsubscribe();
    try {
      // Replaces the whole map, so reasons that no longer apply disappear.
      this.failures = await this.attachmentUploadsService.update(uploading);
    } catch (error) {
      // Just logged, because an error that got out would end the timer; this way the next tick
      // tries again.
      this.logService.err('common-attachments.page, the uploads could not be checked.', error);
    }
    this.countChanges();
  }

  goBack(): void {
    const page = this.navParams.get<string | null>('returnPageFromNewAsset', null);
    // Cleared after it was read above, so that a later visit does not go back to this page again.
    this.navParams.reset('returnPageFromNewAsset');
    if (page) void this.navController.navigateBack(page);
    else this.navController.back();
  }
}
