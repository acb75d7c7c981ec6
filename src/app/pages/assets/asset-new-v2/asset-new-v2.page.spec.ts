import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { AssetType } from '../../../areas/assets/asset-type';
import { CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { SitesAPIService } from '../../../areas/customers/sites-api.service';
import { Job } from '../../../areas/projects/job';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { CommonService } from '../../../base/server/common.service';
import { fromServer } from '../../../base/store/from-server';
import { AssetNewPage } from './asset-new-v2.page';

const level = (serviceLevelID: number) => ({ serviceLevelID, serviceLevelName: `Level ${serviceLevelID}` });
const ROOM = { fieldID: 11, fieldName: 'Room', type: 1, mandatory: true };
const [VALVE, PUMP, SIGN] = [
  { Id: 1, Name: 'Valve', CustomFields: [ROOM], ServiceLevels: [level(1), level(2)] },
  { Id: 2, Name: 'Pump', CustomFields: [ROOM], ServiceLevels: [level(2)] },
  { Id: 3, Name: 'Sign' },
].map(record => fromServer(AssetType, record));

const pop = vi.fn();
let fixture: ComponentFixture<AssetNewPage>;
let page: AssetNewPage;

beforeEach(async () => {
  pop.mockReset();
  const contracts = [{ id: 8, name: 'Gold', status: 0 }];
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: CommonService, useValue: { isMobileAPIVersionGTE: async () => true } },
      { provide: NavController, useValue: { pop } },
      { provide: SitesAPIService, useValue: { downloadSite: async () => ({ contracts }) } },
      { provide: ToastService, useValue: { presentToast: async () => {} } },
    ],
  });
  TestBed.inject(NavParamsService).navParams = {
    projectInfo: fromServer(Job, { Id: 7, CompanyId: 0, UserContractID: 8 }),
    siteID: 5,
    costcenterID: 71,
    assetTypes: [VALVE, PUMP, SIGN],
    walkOrderOfLastAsset: 4,
    currentDate: '2030-01-02',
  };
  fixture = TestBed.createComponent(AssetNewPage);
  fixture.autoDetectChanges();
  page = fixture.componentInstance;
  await vi.waitFor(() => expect(page['contractChoice'].contract.name).toBe('Gold'));
});

const enter = (room: string) => page['form']!.controls[11].setValue(room);

it('a copy has the next place on the walk, and a new one begins empty but for the service level', async () => {
  page['changeAssetType'](VALVE);
  await fixture.whenStable();
  await page['done']('COPY');
  expect(await TestBed.inject(AssetDBService).getCount()).toBe(0);
  enter('Attic');
  // A double tap, as it happens with gloves.
  await Promise.all([page['done']('COPY'), page['done']('COPY')]);
  expect(page['walkOrder'].value).toBe('5');
  page['walkOrder'].setValue('0012');
  page['serviceLevelID'] = 2;
  await page['done']('NEW');
  expect([page['assetType'], page['walkOrder'].value]).toEqual([undefined, '13']);
  page['changeAssetType'](VALVE);
  expect([page['form']!.value, page['serviceLevelID']]).toEqual([{ 11: '' }, 2]);

  const details = { fields: [{ fieldID: 11, value: 'Attic' }], contractId: 8, contractName: 'Gold', draft: 1 };
  const assets = await TestBed.inject(AssetDBService).get();
  expect(assets).toMatchObject([4, 12].map(walkOrder => ({ ...details, walkOrder, locationID: 5 })));
  expect(await TestBed.inject(CostCenterAssetsDBService).get()).toMatchObject(
    assets.map(({ id, walkOrder }) => ({ ...details, walkOrder, assetLocalID: id, costcenterID: 71, testResult: -1 })),
  );
  expect(pop).not.toHaveBeenCalled();
});

it.each<[string, AssetType, number]>([
  ['stays if the other type has it, too', PUMP, 2],
  ['goes with a type that has none', SIGN, 0],
])('a service level %s', (_, type, expected) => {
  page['changeAssetType'](VALVE);
  enter('Attic');
  page['serviceLevelID'] = 2;
  page['changeAssetType'](type);
  expect(page['serviceLevelID']).toBe(expected);
  page['changeAssetType'](VALVE);
  expect(page['form']!.value).toEqual({ 11: 'Attic' });
});
