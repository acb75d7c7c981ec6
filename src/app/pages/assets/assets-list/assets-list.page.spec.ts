import { ComponentFixture, TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { withServer } from '../../../../testing/server';
import { AssetType } from '../../../areas/assets/asset-type';
import { ListedAsset, ListedAssets } from '../../../areas/assets/listed-assets.service';
import { Job } from '../../../areas/projects/job';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { AssetsListPage } from './assets-list.page';

const asset = (id: string, tarVEXId: number, costcenterId: number | undefined, testResult: number | null = null) =>
  ({
    id,
    tarVEXId,
    costcenterId,
    testResult,
    assetTypeID: 3,
    assetTypeName: 'Pump',
    walkOrder: 1,
    assetType: new AssetType({ tarVEXId: 3, customFields: [{ fieldName: 'Room', fieldValue: id }] }),
    fields: [{ searchValue: `room ${id}` }],
  }) as unknown as ListedAsset;

let fixture: ComponentFixture<AssetsListPage>;
let tempData: ListedAssets;

beforeEach(async () => {
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      {
        provide: MobileSecurityGroupService,
        useValue: { getUserSecurityGroup: async () => ({ serviceAssets: { allowCreateAssets: 1 } }) },
      },
    ],
  });
  tempData = {
    isIncludeLocationAssets: true,
    assets: [
      asset('new', 0, 501, -1),
      asset('also new', 0, undefined),
      asset('hall', 72, 501, 1),
      asset('hall here', 71, 501),
      asset('hall there', 71, 502),
    ],
  };
  const projectInfo = fromServer(Job, { Id: 1001, Sections: { 1: { Departments: { 501: {}, 502: {} } } } });
  TestBed.inject(NavParamsService).navParams = { projectInfo, schedule: { associatedId: 501 }, tempData };
  fixture = TestBed.createComponent(AssetsListPage);
  await enter();
});

async function enter(): Promise<void> {
  await fixture.componentInstance.ionViewWillEnter();
  fixture.detectChanges();
}

const all = (selector: string) => [...fixture.nativeElement.querySelectorAll(selector)] as HTMLElement[];
const rooms = () => all('asset-rows dd').map(({ textContent }) => textContent);

async function search(text: string): Promise<void> {
  const [bar] = all('ion-searchbar');
  bar.dispatchEvent(new CustomEvent('ionInput', { detail: { value: text } }));
  bar.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter' }));
  await vi.waitFor(() => {
    fixture.detectChanges();
    expect(all('asset-search p')).toHaveLength(1);
    expect(all('.waiting')).toEqual([]);
  });
}

it('shows what other pages have tested and added, also after a filter was taken back', async () => {
  const [listAll, untested] = all('asset-results button');
  untested.click();
  fixture.detectChanges();
  expect(rooms()).toEqual(['new', 'hall here']);
  const { costCenterAssets } = fixture.componentInstance as unknown as { costCenterAssets: ListedAsset[] };
  costCenterAssets[0].testResult = 1;
  await enter();
  expect(rooms()).toEqual(['hall here']);
  listAll.click();
  costCenterAssets.push(asset('made meanwhile', 0, 501));
  await enter();
  expect(rooms()).toEqual(['new', 'hall', 'hall here', 'made meanwhile']);
  expect(all('asset-results strong').map(({ textContent }) => textContent)).toEqual(['4', '2', '2', '0']);
});

it('finds an asset once, as this cost centre has it, and each that the server does not know yet', async () => {
  await search('ROOM');
  expect(rooms()).toEqual(['hall here', 'hall', 'new', 'also new']);
  await search('72');
  expect(rooms()).toEqual(['hall']);
});

it('shows once what was scanned on the page of a test', async () => {
  const params = TestBed.inject(NavParamsService).navParams;
  Object.assign(params, { filteredAssets: [tempData.assets![4]], searchTerm: 'FX-1' });
  await enter();
  expect(rooms()).toEqual(['hall there']);
  expect(params).toMatchObject({ filteredAssets: null, searchTerm: null });
});

const SOME = 'Are you sure you want to pass {{count}} of {{total}} untested assets?';

it('passes only what is of the chosen type, and says how many that are', async () => {
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('en', { [SOME]: SOME });
  translate.use('en');
  const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(true);
  const toast = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
  const page = fixture.componentInstance as unknown as {
    selectedAssetType: number;
    showPassUnTestedAlertPopup: () => Promise<void>;
  };
  const [light] = tempData.assets!;
  light.assetTypeID = 4;
  const passAll = async (type: number) => {
    page.selectedAssetType = type;
    await page.showPassUnTestedAlertPopup();
    return tempData.assets!.filter(({ testResult }) => testResult === 1).map(({ id }) => id);
  };
  expect(await passAll(4)).toEqual(['new', 'hall']);
  expect(await passAll(4)).toEqual(['new', 'hall']);
  expect(await passAll(-1)).toEqual(['new', 'hall', 'hall here']);
  expect(confirm.mock.calls.map(([{ message }]) => message)).toEqual([
    'Are you sure you want to pass 1 of 2 untested assets?',
    'Are you sure you want to pass all untested assets?',
  ]);
  expect(toast.mock.calls.map(([text]) => text)).toEqual([
    'No untested assets of this type',
    'All untested assets passed.',
  ]);
});
