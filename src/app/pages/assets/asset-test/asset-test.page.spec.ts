import { Type } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { AssetType } from '../../../areas/assets/asset-type';
import { AssetTypeAPIService } from '../../../areas/assets/asset-type-api.service';
import { AssetTypeDBService } from '../../../areas/assets/asset-type-db.service';
import { AssetService } from '../../../areas/assets/asset.service';
import { CostCenterAsset } from '../../../areas/assets/cost-center-asset';
import { buildCostCenterAssetFilter } from '../../../areas/assets/cost-center-asset-filter';
import { CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { Job } from '../../../areas/projects/job';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { CommonService } from '../../../base/server/common.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { AssetRound } from '../asset-round/asset-round';
import { CostCenterAssetRound } from '../asset-round/cost-center-asset-round';
import { ProjectAssetRound } from '../asset-round/project-asset-round';
import { AssetTestPage } from './asset-test.page';

const TYPE = {
  Id: 3,
  Name: 'Extinguisher',
  CompanyId: 1,
  CustomFields: [],
  ServiceLevels: [],
  TestReadings: [{ fieldID: 9, fieldName: 'Pressure', type: 5, mandatory: true, serviceLevels: [] }],
};
const COST_CENTRE = 501;
const SOMEBODY = 99;
const reading = (value: string) => [{ id: 9, name: 'Pressure', value }];

let page: AssetTestPage;
let fixture: ComponentFixture<AssetTestPage>;
let toasts: string[];
let left: string[];

async function open(round: Type<AssetRound>, navParams: ServerRecord): Promise<void> {
  TestBed.configureTestingModule({ providers: [withServer(), { provide: AssetRound, useClass: round }] });
  TestBed.inject(NavParamsService).navParams = navParams;
  vi.spyOn(TestBed.inject(CommonService), 'isMobileAPIVersionGTE').mockResolvedValue(false);
  toasts = [];
  left = [];
  Object.assign(TestBed.inject(ToastService), { presentToast: async (text: string) => void toasts.push(text) });
  vi.spyOn(TestBed.inject(NavController), 'navigateBack').mockImplementation(async to => !!left.push(String(to)));
}

async function show(): Promise<void> {
  fixture = TestBed.createComponent(AssetTestPage);
  page = fixture.componentInstance;
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(page.shown).toBeDefined());
}

const enter = (value: string) => {
  const control = page.shown!.test!.testReadingFormGroup.controls[9];
  control.setValue(value);
  control.markAsDirty();
};
const entered = () => page.shown!.test!.testReadingFormGroup.value[9];
const walkOrder = () => page.shown!.asset.walkOrder;

/** Of four assets the first has passed. While the second is tested, the first and the third are removed. */
describe.each([
  {
    generation: 'second',
    start: async () => {
      const place = (id: string, WalkOrder: number, TestResult = -1) => {
        const about = { AssetID: WalkOrder, AssetTypeID: 3, DepartmentId: COST_CENTRE, ProjectId: 12, CompanyID: 1 };
        const record = {
          ...about,
          DepartmentAssetId: 70 + WalkOrder,
          WalkOrder,
          TestResult,
          TestReadings: reading(''),
          TestedEmployeeID: SOMEBODY,
        };
        return Object.assign(fromServer(CostCenterAsset, record), { id });
      };
      const places = [place('a', 1, 1), place('b', 2), place('c', 3), place('d', 4)];
      const untested = {
        convertToAssetFilter: () => buildCostCenterAssetFilter(false, COST_CENTRE, 0, -1),
        convertToAssetSortBy: () => ['walkOrder'],
      };
      await open(CostCenterAssetRound, { asset: places[1], companyID: 1, assetCCFilters: untested });
      const table = TestBed.inject(CostCenterAssetsDBService);
      await table.store(places);
      const types = TestBed.inject(AssetTypeDBService);
      await types.store(fromServer(AssetType, TYPE));
      const stored = async () => {
        const { testResult, testReadings, testedEmployeeID } = (await table.getById('b'))!;
        return [testResult, testReadings[0].value, testedEmployeeID];
      };
      return { stored, remove: () => table.delete({ findIn: { id: ['a', 'c'] } }), forgetType: () => types.delete() };
    },
    number: '7.5',
    list: '/assets-list-v2',
  },
  {
    generation: 'first',
    start: async () => {
      const Assets = [1, 2, 3, 4].map(Id => ({
        Id,
        TestResult: null,
        TestReadings: reading(''),
        TestedEmployeeID: SOMEBODY,
      }));
      const department = { DepartmentID: COST_CENTRE, CostCenterID: COST_CENTRE, Assets };
      const Sections = { 1: { Departments: { [COST_CENTRE]: department } } };
      const projectInfo = fromServer(Job, { Id: 12, CompanyId: 1, Sections });
      const costCenterId = projectInfo.getCostcentersIDs()[0];
      const about = { assetType: fromServer(AssetType, TYPE), assetTypeName: 'Extinguisher' };
      const assets = projectInfo
        .getCostCenterAssets(costCenterId)
        .map(asset => ({ ...asset, ...about, walkOrder: asset.tarVEXId }));
      await open(ProjectAssetRound, { projectInfo, assets, asset: assets[1], allAssets: assets });
      const stored = async () => {
        const { testResult, testReading, testedEmployeeID } = projectInfo.getCostCenterAssets(costCenterId)[1];
        return [testResult ?? -1, testReading[0]['value'], testedEmployeeID];
      };
      const forgetType = async () => (assets[1].assetType = new AssetType());
      return { stored, remove: async () => assets.splice(0, 3, assets[1]), forgetType };
    },
    number: '007.50',
    list: '/assets-list',
  },
])('in the $generation generation', ({ start, number, list }) => {
  it('asset follows asset, and a test goes on only once it is saved', async () => {
    const { stored, remove } = await start();
    await show();
    // As if a notification had opened a page above, which replaces the parameters.
    TestBed.inject(NavParamsService).navParams = {};
    page.chooseResult(1);
    await page.openNext();
    expect([walkOrder(), toasts.pop()]).toEqual([2, 'Please make sure you entered all test readings correctly.']);

    enter('007.50');
    const messages = TestBed.inject(ApiMessageDbService);
    vi.spyOn(messages, 'storeMessages').mockRejectedValueOnce(new Error('database or disk is full'));
    await page.openNext();
    expect([walkOrder(), entered(), toasts]).toEqual([
      2,
      '007.50',
      ['Unable to add Asset into background queue, please try again '],
    ]);
    expect(await stored()).toEqual([-1, '', SOMEBODY]);

    await remove();
    await Promise.all([page.openNext(), page.openNext()]);
    expect(await stored()).toEqual([1, number, -1]);
    expect([walkOrder(), entered(), page.hasEdits, toasts.pop()]).toEqual([4, '', false, 'Asset test result updated.']);

    enter('8');
    const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValueOnce(false);
    await page.done();
    expect([left, entered()]).toEqual([[], '8']);
    confirm.mockResolvedValueOnce(true);
    await page.openNext();
    expect(left).toEqual([list]);
    const [{ entity }, ...others] = await messages.get();
    expect([entity!.companyId, others]).toEqual([1, []]);
    // The message says what the technician saw, because the server may have something else by now.
    expect(entity!.entityObj['assets']).toMatchObject([{ shown: { failurePoints: [] } }]);
  });

  it('asks before it skips an asset whose test has begun', async () => {
    await start();
    await show();
    const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValueOnce(false);
    page.chooseResult(0);
    await page.openServiceLevel();
    await page.skip();
    expect([walkOrder(), page.hasServiceLevel]).toEqual([2, false]);
    confirm.mockResolvedValueOnce(true);
    await page.skip();
    expect([walkOrder(), page.hasServiceLevel]).toEqual([3, true]);
    // Nothing was recorded on this asset, so there is no question.
    page['movedOnAt'] = -Infinity;
    await page.skip();
    expect([walkOrder(), confirm.mock.calls.length]).toEqual([4, 2]);
  });

  it('a test that the end of the app has interrupted can be continued on its asset until it is saved', async () => {
    await start();
    const navParams = { ...TestBed.inject(NavParamsService).navParams };
    const openAgain = async () => {
      fixture?.destroy();
      TestBed.inject(NavParamsService).navParams = { ...navParams };
      await show();
    };
    const shownTest = () => [page.shown!.test!.testResult, entered(), page.shown!.test!.notes, page.hasEdits];
    await openAgain();
    page.chooseResult(0);
    page.saveNotesChange('Rusty');
    enter('8');
    await openAgain();
    expect(shownTest()).toEqual([0, '8', 'Rusty', true]);
    await page.openNext();
    expect([walkOrder(), ...shownTest()]).toEqual([3, -1, '', '', false]);

    await openAgain();
    expect(shownTest()).toEqual([0, '8', 'Rusty', false]);
    // A test that is only looked at is not saved again.
    const save = vi.spyOn(page['round'], 'save');
    await page.openNext();
    expect(save).not.toHaveBeenCalled();

    await openAgain();
    page.chooseResult(1);
    vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(true);
    await page.goBack();
    await openAgain();
    expect(shownTest()).toEqual([0, '8', 'Rusty', false]);
  });

  it('an asset is only looked at until the work begins, and the page says so', async () => {
    await start();
    TestBed.inject(AssetService).isReadOnly = true;
    await show();
    page.chooseResult(0);
    expect([page.isReadOnly, page.shown!.test!.testResult]).toEqual([true, -1]);
    expect(fixture.nativeElement.textContent).toContain('Start work on this cost centre to test its assets.');
  });

  it('an asset is only looked at while its type is nowhere to be had', async () => {
    const { stored, forgetType } = await start();
    await forgetType();
    vi.spyOn(TestBed.inject(AssetTypeAPIService), 'downloadAssetType').mockResolvedValue(new AssetType());
    await show();
    expect([page.isReadOnly, toasts]).toEqual([
      true,
      ['Asset type not found in mobile, please connect to internet to get asset type details.'],
    ]);
    await page.done();
    expect([await stored(), left]).toEqual([[-1, '', SOMEBODY], [list]]);
  });
});
