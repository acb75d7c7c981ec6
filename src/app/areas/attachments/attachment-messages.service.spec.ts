import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { onPhone } from '../../../testing/phone';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { registerMessageHandlers } from '../../message-handlers';
import { Asset } from '../assets/asset';
import { AssetDBService } from '../assets/asset-db.service';
import { Attachment } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { AttachmentFilesService } from './attachment-files.service';
import { AttachmentSaveApiDataService } from './attachment-save-api-data.service';
import { AttachmentUploadsService } from './attachment-uploads.service';

const JOB = 1004;
const PICTURE = 'iVBORw0KGgo=';

let attachments: AttachmentDBService;
let messages: ApiMessageDbService;
let queue: ApiMessageService;
let sender: TimeSheetAPIMessageService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  TestBed.runInInjectionContext(registerMessageHandlers);
  attachments = TestBed.inject(AttachmentDBService);
  messages = TestBed.inject(ApiMessageDbService);
  queue = TestBed.inject(ApiMessageService);
  sender = TestBed.inject(TimeSheetAPIMessageService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

/** Takes a photo as the page does: stores the row, then queues the message. */
async function takePhoto(fields: Partial<Attachment> = {}): Promise<Attachment> {
  const photo = Object.assign(new Attachment(), {
    id: JOB,
    type: 'jobs',
    name: 'leak.jpg',
    url: `data:image/jpeg;base64,${PICTURE}`,
    uploading: 1,
    moduleName: 'SE',
    ...fields,
  });
  await attachments.store(photo, true);
  await queue.createPostMessage({ entityObj: photo });
  return photo;
}
async function rename(photo: Attachment, name: string): Promise<void> {
  await attachments.updateRecordByKey([Object.assign(photo, { name, uploading: 1 })], 'uuID');
  await queue.createPatchMessage({ entityObj: photo });
}
async function remove(photo: Attachment): Promise<void> {
  await attachments.delete({ filters: { uuID: photo.uuID } });
  await queue.createDeleteMessage({ entityObj: photo });
}

const upload = () => nextRequest('/attachments/?module=SE');
const stored = async ({ uuID }: Attachment) => (await attachments.get({ filters: { uuID } }))[0];
const whenAllIsSent = () => vi.waitFor(async () => expect(await messages.getCount()).toBe(0));

describe('a photo', () => {
  it('is sent from its row, not stored in the queue, and gets the server’s key', async () => {
    const photo = await takePhoto();
    expect(JSON.stringify(await messages.get())).not.toContain(PICTURE);
    const request = await upload();
    expect(request.request.body).toEqual({
      ID: JOB,
      Type: 'jobs',
      FileName: 'leak.jpg',
      Base64: PICTURE,
      AttachmentFolderId: null,
    });
    request.flush({ TmpName: 'f1' });
    await whenAllIsSent();
    expect(await stored(photo)).toMatchObject({ uploading: 0, tempName: 'f1', url: photo.url });
  });

  it('replaces no other of the same job', async () => {
    await takePhoto();
    await takePhoto({ name: 'valve.jpg' });
    (await upload()).flush({ TmpName: 'f1' });
    const second = await upload();
    expect(second.request.body).toMatchObject({ FileName: 'valve.jpg' });
    second.flush({ TmpName: 'f2' });
    await whenAllIsSent();
  });

  it('that was renamed while it was sent gets its new name by the server’s key', async () => {
    const photo = await takePhoto();
    const request = await upload();
    await rename(photo, 'tap.jpg');
    request.flush({ TmpName: 'f1' });
    const renaming = await nextRequest('/attachments/multiple/?module=SE');
    expect(renaming.request.body).toEqual({ ID: JOB, Type: 'jobs', FileName: 'tap.jpg', TmpName: 'f1' });
    expect(await stored(photo)).toMatchObject({ uploading: 1, tempName: 'f1' });
    renaming.flush({});
    await whenAllIsSent();
    expect(await stored(photo)).toMatchObject({ uploading: 0, tempName: 'f1', name: 'tap.jpg' });
  });

  it('that was deleted while it was sent is deleted on the server, even if a download brought it back', async () => {
    const photo = await takePhoto();
    const request = await upload();
    await remove(photo);
    const listed = { ID: JOB, Type: 'jobs', Name: 'leak.jpg', TempName: 'f/1&2' };
    const lists = TestBed.inject(AttachmentSaveApiDataService);
    await lists.handleUpdateAttachments({ Attachments: [listed] }, [], performance.now());
    request.flush({ TmpName: 'f/1&2' });
    (await nextRequest('/attachments/multiple/?ID=1004&Type=jobs&TmpName=f%2F1%262&module=SE')).flush(null);
    await whenAllIsSent();
    expect(await attachments.getCount()).toBe(0);
  });

  it('that was deleted before it was sent never goes out', async () => {
    Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => false });
    await remove(await takePhoto());
    expect(await messages.getCount()).toBe(0);
  });

  it('whose file is gone says so, and can be given up', async () => {
    onPhone({ Filesystem: { readFile: async () => Promise.reject(new Error('No such file')) } });
    const photo = await takePhoto({ url: 'file:///cache/leak.jpg' });
    await vi.waitFor(async () => expect((await messages.get())[0].backgroundSyncStatusTS).toBe('failed'));
    const [message] = await messages.get();
    expect(message.errMsg).toContain('could not be read on this device');
    await sender.discard(message);
    expect(await stored(photo)).toMatchObject({ uploading: 0, tempName: '' });
  });

  it('from the gallery is found although an update of the app has moved its folder', async () => {
    const path = 'atts/1-0.jpg/1-0.jpg';
    onPhone({
      Filesystem: {
        stat: async (file: { path: string }) =>
          file.path === path ? { uri: `file:///new/${path}` } : Promise.reject(new Error('No such file')),
        readFile: async (file: { path: string }) => ({ data: file.path }),
        mkdir: async () => undefined,
        copy: async () => Promise.reject(new Error('The phone is full')),
      },
    });
    await takePhoto({ url: `file:///old/${path}` });
    const request = await upload();
    expect(request.request.body.Base64).toBe(`file:///new/${path}`);
    request.flush({ TmpName: 'f1' });
    await whenAllIsSent();
    Object.defineProperty(attachments, 'isBrowser', { value: false });
    const [photo] = await TestBed.inject(AttachmentFilesService).getAttachments([JOB], 'jobs');
    expect(photo).toMatchObject({ tempName: 'f1', url: `file:///new/${path}` });
  });

  it('of an asset that was made here waits for its id', async () => {
    const assets = TestBed.inject(AssetDBService);
    const asset = fromServer(Asset, {});
    await assets.store(asset);
    const photo = await takePhoto({ id: asset.id, type: 'assets' });
    await vi.waitFor(async () => expect((await messages.get())[0].backgroundSyncStatusTS).toBe('waitingInfo'));
    await assets.update({ tarVEXId: 901 }, asset.id);
    await sender.autoRetryFailedMessages();
    const request = await upload();
    expect(request.request.body).toMatchObject({ ID: 901, Type: 'assets' });
    request.flush({ TmpName: 'f1' });
    await whenAllIsSent();
    expect(await stored(photo)).toMatchObject({ id: 901, tempName: 'f1' });
  });
});

it('what the app had no time to queue goes out after the next start, but nothing that was discarded', async () => {
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => false });
  await takePhoto({ name: 'discarded' });
  await sender.discard((await messages.get())[0]);
  await takePhoto({ name: 'queued' });
  const file = (name: string, fields: Partial<Attachment>) =>
    Object.assign(new Attachment(), { id: JOB, type: 'jobs', name, ...fields });
  await attachments.store(
    [
      file('new', { draft: true, companyID: 2 }),
      file('cut short', { uploading: 1, companyID: 0 }),
      file('renamed', { draft: true, tempName: 'f1' }),
      file('on its way to the office', { uploading: 1, tempName: 'f2' }),
    ],
    true,
  );
  for (let starts = 0; starts < 2; starts++) await TestBed.inject(AttachmentUploadsService).resume();
  const queued = (await messages.get()).map(message => [message.entity!.entityObj['name'], message.buildFullURL()]);
  expect(queued).toEqual([
    ['queued', 'companies/0/attachments/?module=SE'],
    ['new', 'companies/2/attachments/?module=SE'],
    ['cut short', 'companies/0/attachments/?module=SE'],
    ['renamed', 'companies/0/attachments/multiple/?module=SE'],
  ]);
});

it('a rename that the server refuses ends with its discard', async () => {
  const photo = fromServer(Attachment, { ID: JOB, Type: 'jobs', Name: 'leak.jpg', TempName: 'f1' });
  await attachments.store(photo);
  await rename(Object.assign(photo, { moduleName: 'SE' }), 'tap.jpg');
  refuse(await nextRequest('/attachments/multiple/?module=SE'), 404);
  await vi.waitFor(async () => expect((await messages.get())[0].backgroundSyncStatusTS).toBe('failed'));
  await sender.discard((await messages.get())[0]);
  expect(await stored(photo)).toMatchObject({ uploading: 0, tempName: 'f1' });
});
