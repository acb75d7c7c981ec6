import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { onPhone } from '../../../testing/phone';
import { nextRequest, withServer } from '../../../testing/server';
import { ApiMessageDataService } from '../../base/queue/api-message-data.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { UserService } from '../../base/server/user.service';
import { registerMessageHandlers } from '../../message-handlers';
import { ListedAttachment } from '../projects/listed-attachment';
import { ProjectAttachment } from '../projects/project-attachment';
import { ProjectAttachmentsService } from './project-attachments.service';

const image = { imageName: 'leak.jpg', base64: 'iVBORw0KGgo=', displayImagePrefix: 'data:image/jpeg;base64,' };

let service: ProjectAttachmentsService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  service = TestBed.inject(ProjectAttachmentsService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

it('a photo of a job is sent with its picture, gets the server’s key, and leaves no picture in the queue', async () => {
  TestBed.runInInjectionContext(registerMessageHandlers);
  const pictures = TestBed.inject(ApiMessageDataService);
  const entry = service.createAttachment(image);
  const { id } = entry;
  await service.store(entry);
  await pictures.store({ id, record: { base64: image.base64 } });
  const photo = Object.assign(new ProjectAttachment(), { id, projectId: 7, isQuote: false, name: 'leak.jpg' });
  photo.setModuleName('SE');
  await TestBed.inject(ApiMessageService).createPostMessage({ entityObj: photo });

  const request = await nextRequest('/attachments/?module=SE');
  expect(request.request.body).toMatchObject({ ProjectId: 7, Base64: image.base64 });
  photo.isDelete = true;
  await TestBed.inject(ApiMessageService).createDeleteMessage({ entityObj: photo });
  request.flush({ TmpName: 'f1' });
  const deletion = await nextRequest('/attachments/multiple/?ProjectId=7&IsQuote=false&TmpName=f1&module=SE');
  expect(await service.getById(id)).toMatchObject({ tmpFileName: 'f1', image });
  deletion.flush(null);
  await vi.waitFor(async () => expect(await TestBed.inject(ApiMessageDbService).getCount()).toBe(0));
  expect(await pictures.getCount()).toBe(0);
});

it('files that only the server has listed keep their own names', async () => {
  const rename = (tmpName: string, name: string) => {
    const file = Object.assign(new ProjectAttachment(), { id: undefined, projectId: 7, isQuote: false, tmpName, name });
    return TestBed.inject(ApiMessageService).createPatchMessage({ entityObj: file });
  };
  const next = () => nextRequest('/attachments/multiple/?module=TS');
  await rename('f1', 'leak.jpg');
  await rename('f2', 'valve.jpg');
  (await next()).flush({ TmpName: 'f1' });
  const second = await next();
  expect(second.request.body).toMatchObject({ FileName: 'valve.jpg', TmpName: 'f2' });
  second.flush({ TmpName: 'f2' });
  await rename('f3', 'tap.jpg');
  const third = await next();
  expect(third.request.body).toMatchObject({ FileName: 'tap.jpg', TmpName: 'f3' });
  third.flush({ TmpName: 'f3' });
  await vi.waitFor(async () => expect(await TestBed.inject(ApiMessageDbService).getCount()).toBe(0));
});

it('the files of a folder show at once, and their pictures as far as they are here', async () => {
  const taken = service.createAttachment(image);
  await service.store([taken, { ...service.createAttachment(image), tmpFileName: 'f1' }]);
  const entry = (fields: Partial<ListedAttachment>) =>
    ({ folderId: 3, tmpFileName: null, ...fields }) as ListedAttachment;
  const rows = service.getCurrentAttachments(
    [entry({ id: taken.id }), entry({ tmpFileName: 'f1' }), entry({ tmpFileName: 'f2' }), entry({ folderId: null })],
    3,
  );
  expect(rows.map(({ downloading }) => downloading)).toEqual([true, true, true]);
  await vi.waitFor(() => expect(rows.map(({ downloaded }) => !!downloaded)).toEqual([true, true, false]));
  await vi.waitFor(() => expect(rows.map(({ downloading }) => downloading)).toEqual([false, false, false]));
});

it('a PDF with a path for its name stays in the folder', async () => {
  const writeFile = vi.fn(async () => ({ uri: 'file:///documents/it.pdf' }));
  const openDocumentFromLocalPath = vi.fn(async () => undefined);
  onPhone({ Filesystem: { writeFile }, FileViewer: { openDocumentFromLocalPath } });
  await service.createAndOpenPDF('AAAA', '../../databases/it.pdf');
  expect(writeFile).toHaveBeenCalledWith(expect.objectContaining({ path: '.._.._databases_it.pdf' }));
  await vi.waitFor(() => expect(openDocumentFromLocalPath).toHaveBeenCalledWith({ path: 'file:///documents/it.pdf' }));
});
