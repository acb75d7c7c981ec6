/*
 * Tests the page of a record's files together with its local stores and the upload queue, with
 * stubs for the camera, toasts, questions and navigation. Tests store the rows they need, then
 * call `open`, which sets the nav params and waits until the page has loaded. The checks read the
 * page's fields, the rendered list, the stored rows and the queued messages. Work that the page
 * does not wait for, as on leaving, is checked with `vi.waitFor`.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer, withoutLoader } from '../../../../testing/server';
import { Asset } from '../../../areas/assets/asset';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { CostCenterAsset } from '../../../areas/assets/cost-center-asset';
import { CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { AttachmentUploadsService } from '../../../areas/attachments/attachment-uploads.service';
import { CommonAttachmentService } from '../../../areas/attachments/common-attachment.service';
import { Attachment } from '../../../areas/files/attachment';
import { AttachmentDBService } from '../../../areas/files/attachment-db.service';
import { AttachmentFolder } from '../../../areas/files/attachment-folder';
import { AttachmentFolderDBService } from '../../../areas/files/attachment-folder-db.service';
import { AlertOptions, AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { CommonAttachmentsPage } from './common-attachments.page';

const JOB = { type: 'jobs', id: 5, isEditable: true, additionalObject: { siteId: 7 } };

describe('CommonAttachmentsPage', () => {
  let attachments: AttachmentDBService;
  let messages: ApiMessageDbService;
  let told: string[];

  beforeEach(() => {
    told = [];
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        { provide: NavController, useValue: {} },
        withoutLoader,
        { provide: ToastService, useValue: { presentToast: async (text: string) => told.push(text) } },
        // The technician answers every question with yes.
        { provide: AlertService, useValue: { present: ({ proceedHandler }: AlertOptions) => proceedHandler?.({}) } },
      ],
    });
    Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => false, setCompanyID: () => {} });
    attachments = TestBed.inject(AttachmentDBService);
    messages = TestBed.inject(ApiMessageDbService);
  });

  // Makes a row as the server would send it. `more` comes last, so it can add fields or replace
  // the defaults.
  const file = (Type: string, ID: number | string, Name: string, more: ServerRecord = {}) =>
    fromServer(Attachment, { Type, ID, Name, TempName: Name, FileType: 'image/jpeg', IsEditable: true, ...more });

  async function open(params: object = JOB) {
    // A copy, so that changing a parameter leaves JOB as it is for the next test.
    TestBed.inject(NavParamsService).navParams = { ...params };
    const fixture = TestBed.createComponent(CommonAttachmentsPage);
    const page = fixture.componentInstance;
    await page.ionViewWillEnter();
    // Searches the open level only, so a file in another folder or tab is not found.
    const find = (name: string) => page.attachments.find(attachment => attachment.name === name)!;
    // Renders first, because the page's fields change without the template following by itself
    // here.
    const texts = () => {
      fixture.detectChanges();
      return [...fixture.nativeElement.querySelectorAll('ion-list ion-item')].map(item => item.textContent.trim());
    };
    return { page, find, texts, names: () => page.attachments.map(({ name }) => name) };
  }

  // Goes through the page's own `camera` method and returns the first attachment, where the page
  // puts new photos.
  async function takePhoto(page: CommonAttachmentsPage): Promise<Attachment> {
    const photos = TestBed.inject(CommonAttachmentService);
    vi.spyOn(photos, 'takeAPhotoWithCamera').mockResolvedValue('data:image/jpeg;base64,iVBORw0KGgo=');
    await page.camera();
    return page.attachments[0];
  }

  const queued = async () =>
    (await messages.get()).map(({ apiType, body }) => [apiType, (body as ServerRecord)['FileName']]);

  it('leads through folders, to the site and back', async () => {
    // Folder 32 lies in 31, and 31 at the top level, which is a parent of null.
    const folder = (FolderID: number, ParentID: number | null) =>
      fromServer(AttachmentFolder, { Type: 'jobs', ID: 5, FolderID, ParentID, FolderName: `Folder ${FolderID}` });
    await TestBed.inject(AttachmentFolderDBService).store([folder(31, null), folder(32, 31)]);
    // The last row has the job's number but the type of a site, so it must show up on neither tab.
    await attachments.store([
      file('jobs', 5, 'plan'),
      file('jobs', 5, 'bath', { FolderID: 32 }),
      file('sites', 7, 'gate'),
      file('sites', 5, 'another site'),
    ]);
    const { page, names } = await open();
    expect(names()).toEqual(['plan']);
    page.open(page.folders[0]);
    // Not a repetition: `folders` now holds what lies in folder 31, so this opens folder 32.
    page.open(page.folders[0]);
    expect(names()).toEqual(['bath']);
    page.folderOut();
    expect([names(), page.folders.length]).toEqual([[], 1]);
    page.folderOut();
    expect(names()).toEqual(['plan']);
    page.switchAttachments('sites');
    expect(names()).toEqual(['gate']);
    // A photo taken on the site's tab belongs to site 7, not to job 5.
    expect((await takePhoto(page)).id).toBe(7);
  });

  it('queues on leaving what was added and renamed, and says so once', async () => {
    await attachments.store([file('jobs', 5, 'site.photo.jpeg'), file('jobs', 5, 'plan.jpeg')]);
    const { page, find, texts } = await open();
    await takePhoto(page);
    const photo = find('site.photo.jpeg');
    void page.edit(photo);
    // Just the last extension is cut off, so the dot within the name stays.
    expect(page.editName).toBe('site.photo');
    page.editName = 'roof';
    await page.rename(photo);
    expect(page.changesCount).toBe(2);
    page.ionViewWillLeave();
    // A second leave must neither queue the changes again nor show a second toast.
    page.ionViewWillLeave();
    await vi.waitFor(async () =>
      expect(await queued()).toEqual([
        ['post', expect.stringMatching(/^\d+-0\.jpeg$/)],
        ['patch', 'roof.jpeg'],
      ]),
    );
    await vi.waitFor(() => expect(told).toEqual(['Attachment changes started uploading.']));
    expect(texts()).toEqual([
      expect.stringMatching(/-0\.jpeg +Waiting to upload/),
      expect.stringMatching(/plan\.jpeg +Uploaded/),
      expect.stringMatching(/roof\.jpeg +Waiting to upload/),
    ]);
  });

  it('divides long lists', async () => {
    // One more than fits on a page, so the second page holds one row.
    await attachments.store(Array.from({ length: 51 }, (_, index) => file('jobs', 5, `${index}.jpeg`)));
    const { page, texts } = await open();
    expect(texts()).toHaveLength(50);
    page.currentPage = 2;
    expect(texts()).toHaveLength(1);
  });

  it('keeps the old name if the new one is not valid', async () => {
    await attachments.store(file('jobs', 5, 'plan.jpeg'));
    const { page, find } = await open();
    void page.edit(find('plan.jpeg'));
    // The name check refuses this, so `rename` leaves the name alone.
    page.editName = '.hidden';
    await page.rename(find('plan.jpeg'));
    expect((await attachments.get())[0].name).toBe('plan.jpeg');
  });

  it('tells on a full phone that a photo could not be queued, and lets the technician try again', async () => {
    const { page } = await open();
    const photo = await takePhoto(page);
    // Fails once, so the second `submit` below goes through.
    vi.spyOn(messages.dbService, 'write').mockRejectedValueOnce(new Error('The disk is full.'));
    await page.submit();
    expect(told).toEqual([expect.stringContaining('There was a problem')]);
    // The photo still counts as changed, which is what makes another try possible.
    expect([photo.uploading, page.changesCount]).toEqual([0, 1]);
    await page.submit();
    expect(await queued()).toHaveLength(1);
  });

  it('shows why the server refused a photo, and lets it be deleted once its upload is discarded', async () => {
    const { page, texts } = await open();
    const { uuID } = await takePhoto(page);
    await page.submit();
    // Marks the only message in the queue as refused, with the server's reason.
    await messages.changeStored({}, message =>
      Object.assign(message, { backgroundSyncStatusTS: 'ignore', errMsg: 'This job is closed.' }),
    );
    // The page learns of it just when it checks; calling this saves waiting for the timer.
    await page.updateUploadStatus();
    expect(texts()[0]).toContain('Upload failed: This job is closed.');
    // Discards the upload: it ends without success for the attachment, and its message leaves the
    // queue.
    await attachments.endUpload(uuID, false);
    await messages.delete();
    await page.updateUploadStatus();
    expect(texts()[0]).toContain('Not uploaded yet');
    const submit = vi.spyOn(TestBed.inject(AttachmentUploadsService), 'submit');
    // The photo is no longer a draft, so leaving passes an empty list and the service is not
    // called.
    page.ionViewWillLeave();
    expect(submit).not.toHaveBeenCalled();
    await page.confirmDelete(page.attachments[0]);
    await vi.waitFor(async () => expect(await attachments.getCount()).toBe(0));
    // The server never had the photo, so no deletion is queued for it.
    expect(await queued()).toEqual([]);
  });

  it('finds the photos of an asset under each of its ids, and leaves those of its type alone', async () => {
    const asset = fromServer(Asset, { Id: 901, AssetTypeID: 3 });
    await TestBed.inject(AssetDBService).store(asset);
    const place = { DepartmentAssetId: 77, AssetID: 901 };
    await TestBed.inject(CostCenterAssetsDBService).store(fromServer(CostCenterAsset, place));
    // One file under the server's id, one under `asset.id`, and one of the asset's type.
    await attachments.store([
      file('assets', 901, 'sent'),
      file('assets', asset.id, 'older'),
      file('assetTypes', 3, 'manual'),
    ]);
    const { page, names } = await open({
      type: 'assets',
      id: asset.id,
      tarVEXId: 77,
      additionalObject: asset,
      isEditable: true,
    });
    expect(names()).toEqual(['older', 'sent']);
    // New photos go under the server's id 901, though the page was opened with `asset.id`.
    expect((await takePhoto(page)).id).toBe(901);
    page.switchAttachments('assetTypes');
    // The files of the type stay read-only even though the page was opened as editable.
    expect([names(), page.tab!.isEditable]).toEqual([['manual'], false]);
  });
});
