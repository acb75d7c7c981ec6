import { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { Attachment } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { AttachmentFolderDBService } from '../files/attachment-folder-db.service';
import { AttachmentSaveApiDataService } from './attachment-save-api-data.service';

const PHOTO = 'data:image/jpeg;base64,iVBORw0KGgo=';

/** The fields of an attachment, from a text like "jobs 5 plan". The name is the server's key, too. */
const toFields = (text: string) => {
  const [type, id, name] = text.split(' ');
  return { type, id: Number(id), name, tempName: name };
};
const listed = (...texts: string[]) =>
  texts.map(toFields).map(({ type, id, name }) => ({ Type: type, ID: id, Name: name, TempName: name }));

describe.each<[string, () => Provider[]]>([
  ['SQLite', withSqlite],
  ['the key-value storage', withKeyValueStorage],
])('the server’s lists in %s', (_, store) => {
  let attachments: AttachmentDBService;
  let folders: AttachmentFolderDBService;
  let service: AttachmentSaveApiDataService;

  beforeEach(async () => {
    TestBed.configureTestingModule({ providers: store() });
    attachments = TestBed.inject(AttachmentDBService);
    folders = TestBed.inject(AttachmentFolderDBService);
    service = TestBed.inject(AttachmentSaveApiDataService);
    await attachments.store([
      stored('jobs 5 plan'),
      stored('jobs 5 old'),
      stored('jobs 5 roof', { name: 'renamed', draft: true }),
      stored('jobs 5 photo', { tempName: '', uploading: 1, url: PHOTO }),
      stored('assets 5 plan'),
    ]);
  });

  const stored = (text: string, more: Partial<Attachment> = {}) =>
    Object.assign(new Attachment(), toFields(text), more);
  const names = async () => (await attachments.get()).map(({ type, id, name }) => `${type} ${id} ${name}`).sort();

  it.each<[string, string[], Record<string, number[]>, string[]]>([
    [
      'takes the place of what was sent, and of no other record',
      ['jobs 5 plan', 'jobs 5 roof', 'jobs 5 new'],
      { jobs: [5] },
      ['assets 5 plan', 'jobs 5 new', 'jobs 5 photo', 'jobs 5 plan', 'jobs 5 renamed'],
    ],
    ['may be empty', [], { jobs: [5] }, ['assets 5 plan', 'jobs 5 photo', 'jobs 5 renamed']],
    [
      'changes nothing when it didn’t come',
      [],
      {},
      ['assets 5 plan', 'jobs 5 old', 'jobs 5 photo', 'jobs 5 plan', 'jobs 5 renamed'],
    ],
  ])('that of one record %s', async (__, list, AttachmentIds, expected) => {
    const local = await service.getLocalAttachmentsFromDb(5, 'jobs', 0, 0);
    await service.handleUpdateAttachments({ Attachments: listed(...list), AttachmentIds }, local, performance.now());
    expect(await names()).toEqual(expected);
  });

  it.each<[string, string[], boolean, string[]]>([
    ['replaces what was sent', ['jobs 6 plan'], false, ['jobs 5 photo', 'jobs 5 renamed', 'jobs 6 plan']],
    [
      'takes nothing away while a company could not answer',
      ['jobs 6 plan'],
      true,
      ['assets 5 plan', 'jobs 5 old', 'jobs 5 photo', 'jobs 5 plan', 'jobs 5 renamed', 'jobs 6 plan'],
    ],
    [
      'changes nothing when it is empty',
      [],
      false,
      ['assets 5 plan', 'jobs 5 old', 'jobs 5 photo', 'jobs 5 plan', 'jobs 5 renamed'],
    ],
  ])('that of all work %s', async (__, list, isMerge, expected) => {
    await service.updateAPIData([{ Attachments: listed(...list) }], isMerge, performance.now());
    expect(await names()).toEqual(expected);
  });

  it('a list of files doesn’t undo changes that have reached the server since it was requested', async () => {
    const askedAt = performance.now();
    const find = async (name: string) => (await attachments.get({ filters: { tempName: name } }))[0];
    await attachments.endUpload((await find('')).uuID, false, 'photo');
    await attachments.changeStored({ filters: { tempName: 'old' } }, file => file.setName('new'), ['uuID']);
    const roof = await find('roof');
    await attachments.delete({ filters: { uuID: roof.uuID } });
    await attachments.endDeletion(roof);
    const answer = { Attachments: listed('jobs 5 old', 'jobs 5 roof') };
    await service.updateAPIData([answer], false, askedAt);
    expect(await names()).toEqual(['jobs 5 new', 'jobs 5 photo']);
    await service.updateAPIData([answer], false, performance.now());
    expect(await names()).toEqual(['jobs 5 old', 'jobs 5 roof']);
  });

  it('a file keeps its own key, even if it belongs to two records', async () => {
    const keysOf = async () => (await attachments.get()).map(({ uuID }) => uuID);
    const before = await keysOf();
    await service.updateAPIData([{ Attachments: listed('jobs 5 plan', 'assets 5 plan') }], true, performance.now());
    expect(await keysOf()).toEqual(before);
    expect(new Set(before).size).toBe(5);
  });

  it('a photo is stored once, and survives changes of its row', async () => {
    await attachments.changeStored({ filters: { uploading: 1 } }, photo => photo.setName('tap'), ['uuID']);
    const [row] = await attachments.dbService.select({ filters: { uploading: 1 } });
    expect(row).toMatchObject({ url: PHOTO, record: expect.not.stringContaining(PHOTO) });
    expect(await attachments.get({ filters: { uploading: 1 } })).toMatchObject([{ name: 'tap', url: PHOTO }]);
  });

  it('photos follow their asset to its server id', async () => {
    await attachments.store(
      ['a', 'b'].map(name => stored(`assets 0 ${name}`, { id: 'local-asset' })),
      true,
    );
    await attachments.updateIdOfAttachmentRecords('local-asset', 901, 'assets');
    expect(await attachments.getAttachmentCount(901, 'assets')).toBe(2);
  });

  it('folders are replaced for the records that the answer is about', async () => {
    const folder = (Type: string, ID: number, FolderName: string) => ({ Type, ID, FolderName });
    await service.updateAPIData(
      [{ AttachmentFolders: [folder('jobs', 5, 'Old'), folder('assets', 5, 'Tests'), folder('sites', 7, 'Plans')] }],
      false,
      performance.now(),
    );
    await service.updateAttachmentFolders({ AttachmentFolders: [], AttachmentIds: { jobs: [5] } });
    expect(await folders.getAttachmentFoldersByID(5, 'jobs')).toHaveLength(1);
    const AttachmentFolders = [folder('jobs', 5, 'New')];
    await service.updateAttachmentFolders({ AttachmentFolders, AttachmentIds: { jobs: [5], sites: [7] } });
    expect((await folders.get()).map(({ folderName }) => folderName)).toEqual(['Tests', 'New']);
  });
});
