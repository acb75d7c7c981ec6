import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { Attachment } from '../files/attachment';
import { AttachmentsAPIService } from './attachments-api.service';

let service: AttachmentsAPIService;
let mobileAPIVersion: string | undefined;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), {
    isLoggedIn: async () => false,
    getMobileAPIVersion: async () => mobileAPIVersion,
    compareVersion: UserService.prototype.compareVersion,
  });
  service = TestBed.inject(AttachmentsAPIService);
});

describe('the lists of single records', () => {
  it.each<[string, () => Promise<unknown>, string, object]>([
    [
      'a job and its site',
      () => service.downloadProjectAttachments(5, 7, 2, false),
      'companies/2/attachments/?quote=false&siteID=7&projectID=5&module=SE',
      { jobs: [5], sites: [7] },
    ],
    [
      'a quote and its site',
      () => service.downloadProjectAttachments(5, 7, 2, true),
      'companies/2/attachments/?quote=true&siteID=7&projectID=5&module=SE',
      { quotes: [5], sites: [7] },
    ],
    [
      'several tasks',
      () => service.downloadAttachmentsTaskAttachments([401, 402], 2),
      'companies/2/attachments/?taskID=401,402&module=SE',
      { tasks: [401, 402] },
    ],
    [
      'an asset of the only company',
      () => service.downloadAttachmentByTypeAndId('assets', 901),
      'companies/0/attachments/?attachmentType=assets&attachmentID=901&module=SE',
      { assets: [901] },
    ],
  ])('name the records that were asked for: %s', async (_, download, address, AttachmentIds) => {
    const lists = download();
    // The server leaves out records without files.
    (await nextRequest(address)).flush({ Attachments: [], AttachmentFolders: [], AttachmentIds: [] });
    expect(await lists).toEqual({ Attachments: [], AttachmentFolders: [], AttachmentIds });
  });

  it('are no empty lists when the server fails', async () => {
    const failed = expect(service.downloadAttachmentByTypeAndId('assets', 901)).rejects.toBeTruthy();
    refuse(await nextRequest('attachmentID=901&module=SE'), 500);
    await failed;
    const senseless = expect(service.downloadAttachmentByTypeAndId('assets', 901)).rejects.toThrow();
    (await nextRequest('attachmentID=901&module=SE')).flush({});
    await senseless;
  });
});

describe('a file', () => {
  it.each<[string | undefined, string, string, string, string]>([
    ['19', 'assets', 'photo.final.jpeg', 'attachmentView/?module=CM&tempName=f%2F1', 'atts/f_1/f_1.jpeg'],
    ['20.1', 'jobs', 'report', 'attachmentView/?module=CM&tempName=f%2F1', 'atts/f_1/f_1'],
    ['18.9', 'jobs', 'a.pdf', 'jobs/5/attachments/files/f%2F1/view/', 'atts/f_1/f_1.pdf'],
    ['18.9', 'assets', 'a.pdf', 'sites/7/assets/5/attachments/files/f%2F1/view/', 'atts/f_1/f_1.pdf'],
    [undefined, 'assetTypes', 'a.pdf', 'setup/assetTypes/5/attachments/files/f%2F1/view/', 'atts/f_1/f_1.pdf'],
  ])('of a server %s comes from its address: %s %s', async (version, type, name, source, target) => {
    mobileAPIVersion = version;
    const download = vi.spyOn(TestBed.inject(APIService), 'downloadFile').mockResolvedValue('file:///atts/f%201.pdf');
    expect(await service.downloadFile(5, type, 'f/1', name, 2, 7)).toBe('file:///atts/f 1.pdf');
    expect(download).toHaveBeenCalledWith(`companies/2/${source}`, target);
  });
});

it('fails if a file cannot be queued, because it would never arrive', async () => {
  const photo = fromServer(Attachment, { ID: 5, Type: 'jobs', Name: 'leak.jpg' });
  await service.upload([photo]);
  const messages = TestBed.inject(ApiMessageDbService);
  expect(await messages.get()).toMatchObject([{ url: '/attachments/?module=SE', body: { FileName: 'leak.jpg' } }]);
  vi.spyOn(messages.dbService, 'write').mockRejectedValue(new Error('The disk is full.'));
  await expect(service.upload([photo])).rejects.toThrow('The disk is full.');
});
