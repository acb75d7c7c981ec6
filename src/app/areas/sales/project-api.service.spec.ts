import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { LoadingService } from '../../base/basics/loading.service';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { ProjectApiService } from './project-api.service';

const api = { post: vi.fn(), patch: vi.fn(), delete: vi.fn() };
const ensureOnline = vi.fn();
const loading = { present: vi.fn(), dismiss: vi.fn() };
const presentToast = vi.fn();
let service: ProjectApiService;

beforeEach(async () => {
  vi.resetAllMocks();
  ensureOnline.mockResolvedValue(true);
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: APIService, useValue: api },
      { provide: NetworkService, useValue: { ensureOnline } },
      { provide: LoadingService, useValue: loading },
      { provide: ToastService, useValue: { presentToast } },
    ],
  });
  await TestBed.inject(UserService).update({ appVersion: '11.0.0' });
  service = TestBed.inject(ProjectApiService);
});

it('sections and cost centres are added, changed and deleted at the address of their job or quote', async () => {
  api.post.mockResolvedValue({ Id: 8 });
  const body = { ItemTaxCodeId: 3 };
  const section = { SectionName: 'Roof', Description: '' };
  expect(await service.addSection(1, 501, 'QS', section, 'a new one')).toEqual({ Id: 8 });
  await service.addCostCenter(1, 501, 5, 'QS', body, 'a new one');
  // The server has made the change, although its answer is empty.
  expect(await service.updateCostCenter(1, 901, 5, 7, 'IV', body, false)).toEqual({});
  await service.updateCostCenter(1, 501, 5, 7, 'QS', body, true);
  await service.deleteCostCenter(1, 501, 5, 7, 'QS');
  const quote = 'companies/1/quotes/501/sections/';
  const query = (module = 'QS') => `?module=${module}&appVersion=11.0.0`;
  expect(api.post.mock.calls).toEqual([
    [quote + query(), section, { apiMessageId: expect.any(String) }],
    [`${quote}5/costCenters/${query()}`, body, { apiMessageId: expect.any(String) }],
  ]);
  expect(api.patch.mock.calls).toEqual([
    [`companies/1/jobs/901/sections/5/costCenters/7${query('IV')}`, body],
    [`${quote}5/costCenters/7${query()}`, body],
  ]);
  expect(api.delete.mock.calls).toEqual([[`${quote}5/costCenters/7${query()}`]]);
});

it('tells why the server refused, and gives nothing', async () => {
  api.post.mockRejectedValue('Cost centre not found.');
  for (let tries = 0; tries < 2; tries++)
    expect(await service.addCostCenter(1, 501, 5, 'QS', {}, 'a new one')).toBeUndefined();
  const [first, again] = api.post.mock.calls;
  expect(again).toEqual(first);
  expect(presentToast).toHaveBeenCalledWith('Cost centre not found.', expect.anything());
  expect(loading.dismiss).toHaveBeenCalledTimes(2);
  ensureOnline.mockResolvedValue(false);
  expect(await service.deleteCostCenter(1, 501, 5, 7, 'QS')).toBeUndefined();
  expect(api.delete).not.toHaveBeenCalled();
});

it('tells which section an earlier try has made, and makes the next one', async () => {
  const add = (SectionName: string) => service.addSection(1, 501, 'QS', { SectionName, Description: '' }, 'a new one');
  api.post.mockRejectedValueOnce('no connection').mockResolvedValue({ Id: 8, SectionName: 'Kichen' });
  await add('Kichen');
  expect(await add('Kitchen')).toMatchObject({ Id: 8 });
  expect(presentToast).toHaveBeenLastCalledWith('Already created: Kichen', expect.anything());
  await add('Kitchen');
  const keys = api.post.mock.calls.map(([, , { apiMessageId }]) => apiMessageId);
  expect([keys[0] === keys[1], keys[1] === keys[2]]).toEqual([true, false]);
});
