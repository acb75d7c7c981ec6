import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { withSqlite } from '../../../testing/local-store';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { fromServer } from '../../base/store/from-server';
import { CatalogueItemWithImagesService } from './catalogue-item-with-images.service';
import { ItemPictureService } from './item-picture.service';
import { ItemWithImages } from './item-with-images';

describe('the picture of an item', () => {
  const record = (Id: number, Base64Content: string) => ({
    Id,
    Attachments: { Default: { Base64Content, FileType: 'image/png' } },
  });
  const get = vi.fn();
  const isOnline$ = new BehaviorSubject(true);
  const presentToast = vi.fn();
  let pictures: ItemPictureService;

  beforeEach(async () => {
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: APIService, useValue: { get } },
        { provide: NetworkService, useValue: { isOnline$ } },
        { provide: ToastService, useValue: { presentToast } },
      ],
    });
    pictures = TestBed.inject(ItemPictureService);
    await TestBed.inject(CatalogueItemWithImagesService).store(fromServer(ItemWithImages, record(1, 'elbow')));
  });
  const stored = () => Promise.all([1, 2].map(id => pictures.checkImageInTable(id)));

  it('is downloaded once and kept beside the others', async () => {
    get.mockResolvedValue({ ...record(2, 'valve'), Id: undefined });
    expect(await pictures.downloadImage(2, 1)).toBe('data:image/png;base64,valve');
    await pictures.downloadImage(2, 1);
    expect(await stored()).toEqual(['data:image/png;base64,elbow', 'data:image/png;base64,valve']);
    expect(await TestBed.inject(CatalogueItemWithImagesService).getCount()).toBe(2);
  });

  it('is none when it can’t be downloaded', async () => {
    get.mockRejectedValue('Server error');
    expect(await pictures.downloadImage(2, 1)).toBe('');
    isOnline$.next(false);
    expect(await pictures.downloadImage(2, 1)).toBe('');
    expect(get).toHaveBeenCalledOnce();
    expect(presentToast).toHaveBeenCalledOnce();
  });
});

it.each([
  [1000, 900, { width: 'auto', maxHeight: '688px' }],
  [1000, 600, {}],
  [0, 900, {}],
])('a picture of width %i and height %i fits the screen', (naturalWidth, height, style) => {
  vi.stubGlobal('innerHeight', 768);
  const picture = { naturalWidth, height, style: {} };
  TestBed.inject(ItemPictureService).checkImageHeight(picture as HTMLImageElement);
  expect(picture.style).toEqual(style);
});
