import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { fromServer } from '../../base/store/from-server';
import { LocalStoreService } from '../../base/store/local-store.service';
import { Site } from './site';
import { SitesService } from './sites.service';

describe.each([
  ['SQLite', withSqlite],
  ['the key-value storage', withKeyValueStorage],
])('sites in %s', (_, store) => {
  let sitesService: SitesService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: store() });
    sitesService = TestBed.inject(SitesService);
  });

  const madeHere = (id: string, newCustomerId = '') =>
    Object.assign(fromServer(Site, { Name: id }), { id, newCustomerId });
  const ids = async () => (await sitesService.get()).map(({ id, tarVEXId }) => [id, tarVEXId]);

  it('are found by their customer alone, by name', async () => {
    const records = [
      { Id: 1, Name: 'workshop', ClientIds: [7, 12] },
      { Id: 2, Name: 'Office', ClientIds: [12] },
      { Id: 3, Name: 'Home', ClientIds: [71] },
    ];
    await sitesService.updateAPIData(records, false, Site);
    await sitesService.store([madeHere('Garage', 'ann'), madeHere('Shed', 'ben')], true);
    const found = await Promise.all(
      [7, 12, 1, 2, 0].map(tarVEXId => sitesService.getCustomerSites({ tarVEXId, id: 'ann' })),
    );
    expect(found.map(sites => sites.map(({ name }) => name).join())).toEqual([
      'workshop',
      'Office,workshop',
      '',
      '',
      'Garage',
    ]);
  });

  it('that were made here outlive every download and a session that expired', async () => {
    await sitesService.store([madeHere('a'), madeHere('b')]);
    await sitesService.updateAPIData([{ Id: 5 }], false, Site);
    await sitesService.updateAPIData([{ Id: 6 }], true, Site);
    await TestBed.inject(LocalStoreService).clear([], true);
    expect(await ids()).toEqual([
      ['a', 0],
      ['b', 0],
    ]);
  });

  it('that were made here appear once, though a download was faster than the answer', async () => {
    await sitesService.store([madeHere('a')]);
    await sitesService.updateAPIData([{ Id: 5 }], true, Site);
    await sitesService.setServerId('a', 5);
    await sitesService.setServerId('a', 5);
    expect(await ids()).toEqual([['a', 5]]);

    await sitesService.updateAPIData([{ Id: 5, Name: 'new' }], true, Site);
    expect(await sitesService.getById('a')).toMatchObject({ tarVEXId: 5, name: 'new' });
    await sitesService.updateAPIData([{ Id: 6 }], false, Site);
    expect((await ids()).map(([, tarVEXId]) => tarVEXId)).toEqual([6]);
  });

  it('keep their downloaded copy if the one made here is gone', async () => {
    await sitesService.updateAPIData([{ Id: 5 }], false, Site);
    await sitesService.setServerId('a', 5);
    expect(await sitesService.getTarvexIds()).toEqual([5]);
  });
});
