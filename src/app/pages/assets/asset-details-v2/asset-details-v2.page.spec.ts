import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer, withoutLoader } from '../../../../testing/server';
import { Asset } from '../../../areas/assets/asset';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { AssetType } from '../../../areas/assets/asset-type';
import { CostCenterAsset } from '../../../areas/assets/cost-center-asset';
import { CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { Contract } from '../../../areas/customers/contract';
import { SitesAPIService } from '../../../areas/customers/sites-api.service';
import { Job } from '../../../areas/projects/job';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { WindowService } from '../../../base/basics/window.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { fromServer } from '../../../base/store/from-server';
import { AssetDetailsPage } from './asset-details-v2.page';
import { AssetDetailsResolver } from './asset-details.resolver';

const CONTRACTS: Contract[] = [
  { id: 1, name: 'Gold', status: 0 },
  { id: 2, name: 'Silver', status: 2 },
];
const TYPE = fromServer(AssetType, {
  Id: 3,
  CustomFields: [
    { fieldID: 11, fieldName: 'Room', type: 1, mandatory: true },
    { fieldID: 14, fieldName: 'Installed', type: 2 },
  ],
});
const FIELDS = [
  { fieldID: 11, name: 'Room', value: 'Attic' },
  { fieldID: 14, name: 'Installed', value: '31/02/2020' },
];

const confirm = vi.fn();
const open = vi.fn();
const pop = vi.fn();
const presentToast = vi.fn();
const refresh = vi.fn();

async function show(assetType: AssetType | null = TYPE) {
  vi.resetAllMocks();
  refresh.mockImplementation(async data => data);
  const record = { Id: 901, AssetTypeID: 3, WalkOrder: 4, Fields: FIELDS, ContractID: 2, ContractName: 'Silver' };
  const asset = fromServer(Asset, record);
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      {
        provide: ActivatedRoute,
        useValue: { snapshot: { data: { assetData: { asset, assetType } } } },
      },
      { provide: AssetDetailsResolver, useValue: { refresh } },
      { provide: AlertService, useValue: { confirm } },
      withoutLoader,
      { provide: NavController, useValue: { pop } },
      { provide: SitesAPIService, useValue: { downloadSite: async () => ({ contracts: CONTRACTS }) } },
      { provide: ToastService, useValue: { presentToast } },
      { provide: WindowService, useValue: { open } },
    ],
  });
  const place = fromServer(CostCenterAsset, { DepartmentAssetId: 9901, AssetID: 901, WalkOrder: 4 });
  await TestBed.inject(AssetDBService).store(asset);
  await TestBed.inject(CostCenterAssetsDBService).store(place);
  TestBed.inject(NavParamsService).navParams = {
    projectInfo: fromServer(Job, { Id: 7, CompanyId: 0 }),
    siteID: 5,
    costcenterID: 71,
    isCCAsset: 71,
    ccAssetID: 9901,
    ccAssetUUID: place.id,
  };
  const fixture = TestBed.createComponent(AssetDetailsPage);
  fixture.autoDetectChanges();
  const page = fixture.componentInstance;
  await vi.waitFor(() => expect(refresh).toHaveBeenCalled());
  const bodies = async () => (await TestBed.inject(ApiMessageDbService).get()).map(({ body }) => body);
  return { fixture, page, bodies, host: fixture.nativeElement as HTMLElement };
}

it('tells the server what was changed, and the tables everything', async () => {
  const { page, bodies } = await show();
  page['setEditForm'](true);
  page['walkOrder'].setValue('');
  page['walkOrder'].markAsDirty();
  page['form'].controls[11].setValue('Cellar');
  page['form'].controls[11].markAsDirty();
  await page['saveChanges']();
  const room = { fieldID: 11, name: 'Room', value: 'Cellar', searchValue: 'cellar' };
  const installed = expect.objectContaining({ fieldID: 14, value: '31/02/2020' });
  expect(await bodies()).toEqual([{ Fields: [room], WalkOrder: 4 }]);
  const [asset] = await TestBed.inject(AssetDBService).get();
  const [place] = await TestBed.inject(CostCenterAssetsDBService).get();
  for (const stored of [asset, place, TestBed.inject(NavParamsService).navParams['asset']])
    expect(stored).toMatchObject({ walkOrder: 4, contractId: 2, fields: [room, installed] });

  page['setEditForm'](true);
  await page['saveChanges']();
  expect(await bodies()).toHaveLength(1);
});

it.each<[string, Contract | undefined, object[]]>([
  ['that is not chosen after all', undefined, []],
  ['chosen anew', { id: 1, name: 'Gold', status: 0 }, [{ ContractID: 1 }]],
  ['that no longer counts', { id: 0, name: '', status: 0 }, [{ ContractID: 0 }]],
])('a contract %s', async (_, chosen, expected) => {
  const { page, host, bodies } = await show();
  expect(host.querySelector('asset-contract')!.textContent).toContain('Silver (EXPIRED)');
  page['setEditForm'](true);
  open.mockResolvedValue(chosen);
  await page['contractChoice'].choose();
  const { customerContracts } = open.mock.calls[0][1];
  expect(customerContracts.map(({ name }: Contract) => name)).toEqual(['Gold', 'Silver (EXPIRED)']);
  await page['saveChanges']();
  expect(await bodies()).toEqual(expected);
});

it('asks before typed text is lost, and cancelling brings back what was there', async () => {
  const { page } = await show();
  page['setEditForm'](true);
  page['form'].controls[11].setValue('');
  page['form'].controls[11].markAsDirty();
  await page['saveChanges']();
  expect(presentToast).toHaveBeenCalledWith('Some fields have not been filled correctly.');
  await page['goBack']();
  expect([confirm.mock.calls.length, pop.mock.calls.length]).toEqual([1, 0]);
  page['cancelChangesSave']();
  expect(page['form'].getRawValue()).toEqual({ 11: 'Attic', 14: '31/02/2020' });
  await page['goBack']();
  expect([confirm.mock.calls.length, pop.mock.calls.length]).toEqual([1, 1]);
});

it('a late answer of the server changes nothing that is being typed', async () => {
  const { page, host } = await show(null);
  expect(host.querySelector('[aria-label=Edit]')).toBeNull();
  let answer = (_data: object): void => undefined;
  refresh.mockReturnValueOnce(new Promise(resolve => (answer = resolve)));
  Object.assign(page, { data: { assetType: TYPE }, customFields: TYPE.customFields });
  page['updateForm']();
  const refreshed = page['refresh']();
  page['setEditForm'](true);
  page['form'].controls[11].setValue('Cellar');
  page['form'].controls[11].markAsDirty();
  const fields = [
    { fieldID: 11, value: 'Roof' },
    { fieldID: 14, value: '2030-01-01' },
  ];
  answer({ asset: Object.assign(new Asset(), page['asset'], { fields, walkOrder: 9 }), assetType: TYPE });
  await refreshed;
  expect(page['form'].getRawValue()).toEqual({ 11: 'Cellar', 14: '2030-01-01' });
  expect([page['walkOrder'].value, page['isEditing']]).toEqual(['9', true]);
});

it('an asset of an unknown type can only be looked at', async () => {
  const { host } = await show(null);
  expect(presentToast).toHaveBeenCalledOnce();
  expect(host.querySelector('[aria-label=Edit]')).toBeNull();
  expect(host.textContent).toContain('901');
});
