import { TestBed } from '@angular/core/testing';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { ItemList } from '../../base/server/item-list';
import { CatalogItemApiService } from './catalog-item-api.service';
import { OnlineCatalogue } from './online-catalogue';

it('goes five levels deep, searches the open group and says when a full page was the last', async () => {
  const rows = Array.from({ length: 60 }, (_, at) => ({ name: `Valve ${at}`, totalCount: [60] }));
  const api = {
    downloadGroups: vi.fn(async (level: number) => [{ tarVEXId: level + 1, name: `Level ${level + 1}` }]),
    downloadItems: vi.fn(async (_group: number | '', page: number, _company: number, _search: string) =>
      page === 1 ? rows : [],
    ),
  };
  const presentToast = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: CatalogItemApiService, useValue: api },
      { provide: NetworkService, useValue: { ensureOnline: async () => true } },
      { provide: ToastService, useValue: { presentToast } },
    ],
  });
  const list = TestBed.runInInjectionContext(() => new ItemList(new OnlineCatalogue(7, row => row)));
  await list.refresh();
  while (list.level.groups.length) await list.open(list.level.groups[0]);
  expect(list.path).toHaveLength(4);
  expect(api.downloadGroups).toHaveBeenCalledTimes(4);

  await list.search('valve');
  expect(api.downloadItems).toHaveBeenLastCalledWith(4, 1, 7, 'valve', false);
  expect(list.level).toMatchObject({ total: 60, hasMore: true });
  await list.showMore();
  expect(presentToast).toHaveBeenCalledExactlyOnceWith('No more catalogs available.');
  expect(list.level).toMatchObject({ items: { length: 60 }, hasMore: false });
});
