import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { LoadingService } from '../../base/basics/loading.service';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { CatalogItemApiService } from './catalog-item-api.service';
import { CatalogueItem } from './catalogue-item';
import { CatalogueItemWithImagesService } from './catalogue-item-with-images.service';
import { ItemWithImages } from './item-with-images';
import { PrebuildItem } from './prebuild-item';

const get = vi.fn();
const network = { ensureOnline: vi.fn(), showOfflineToast: vi.fn() };
const loading = { present: vi.fn(), dismiss: vi.fn() };
let catalogue: CatalogItemApiService;

beforeEach(async () => {
  vi.resetAllMocks();
  network.ensureOnline.mockResolvedValue(true);
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: APIService, useValue: { get } },
      { provide: NetworkService, useValue: network },
      { provide: LoadingService, useValue: loading },
    ],
  });
  await TestBed.inject(UserService).update({ currentModule: 'SA' });
  catalogue = TestBed.inject(CatalogItemApiService);
});

const routes = () => get.mock.calls.map(([route]) => route);

describe('browsing the server’s catalogue', () => {
  it('asks for a level of groups, a page of items or what a search finds', async () => {
    get.mockResolvedValue([{ name: 'Valves' }]);
    expect(await catalogue.downloadGroups(0, 1)).toEqual([{ name: 'Valves' }]);
    await catalogue.downloadGroups(1, 1, 604);
    await catalogue.downloadItems('', 1, 1, 'nuts & bolts');
    await catalogue.downloadItems(604, 2, 1, '', true);
    expect(routes()).toEqual([
      'companies/1/searchCatalogGroups/?groupLevel=0&module=SA',
      'companies/1/searchCatalogGroups/?groupLevel=1&groupId=604&module=SA',
      'companies/1/searchCatalogs/?groupId=&loadPage=1&search=nuts%20%26%20bolts&module=SA',
      'companies/1/catalogs/?groupId=604&loadPage=2&search=&onlineCatalog=true&module=SA',
    ]);
  });

  it.each([
    [{ status: 0, type: null }, 'unstable'],
    [{ status: 0, type: 3 }, null],
    [{ status: 500, type: null }, null],
  ])('says by %o whether trying again may help', async (error, result) => {
    get.mockRejectedValue(error);
    expect(await catalogue.downloadGroups(0, 1)).toBe(result);
  });

  it('asks for nothing offline', async () => {
    network.ensureOnline.mockResolvedValue(false);
    expect([await catalogue.downloadGroups(0, 1), await catalogue.downloadCatalogItem(1, 1)]).toEqual([false, null]);
    expect(get).not.toHaveBeenCalled();
  });
});

describe('the images of ticked items', () => {
  const item = (Id: number, IsImageAvailable = true, IsAttachment = false) =>
    fromServer(CatalogueItem, { Id, IsImageAvailable, Attachments: { Default: { IsAttachment } } });
  const listed = [item(1), item(2), item(3, false), item(4, true, true), fromServer(PrebuildItem, { Id: 5 })];
  const download = (...ids: string[]) => catalogue.downloadItemAttachments(ids, listed, 1);

  it('come for those that lack them', async () => {
    get.mockImplementation(async route => (route.includes('catalogs/1?') ? { Id: 1 } : [{ Id: 1 }, { Id: 2 }]));
    expect(await download('catalogue-1', 'catalogue-3')).toMatchObject([{ tarVEXId: 1 }]);
    expect(await download('catalogue-1', 'catalogue-2', 'prebuild-5')).toMatchObject([
      { tarVEXId: 1 },
      { tarVEXId: 2 },
    ]);
    expect(routes()).toEqual([
      'companies/1/catalogs/1?loadAttachments=true&module=SA',
      'companies/1/catalogs/?downloadAttachmentIds=1%2C2&loadAttachments=true&module=SA',
    ]);
  });

  it('are not asked for if there are none, if they are loaded, or if the technician wants none', async () => {
    expect(await download('catalogue-3', 'catalogue-4', 'prebuild-1', 'labor-2')).toBeNull();
    await TestBed.inject(UserService).update({ downloadImages: false });
    expect(await download('catalogue-1')).toBeNull();
    expect(get).not.toHaveBeenCalled();
  });

  it('need no signal if this device holds them', async () => {
    await TestBed.inject(CatalogueItemWithImagesService).store(fromServer(ItemWithImages, { Id: 1 }));
    network.ensureOnline.mockResolvedValue(false);
    expect(await download('catalogue-1')).toBeNull();
    expect(network.ensureOnline).not.toHaveBeenCalled();
  });

  it('leave the items as they are if they can’t be loaded', async () => {
    get.mockRejectedValue('Server error');
    expect([await download('catalogue-1'), await download('catalogue-1', 'catalogue-2')]).toEqual([null, null]);
    expect(loading.dismiss).toHaveBeenCalledTimes(2);
  });
});
