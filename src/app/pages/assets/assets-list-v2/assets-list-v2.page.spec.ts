import { ComponentFixture, TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { nextRequest, refuse, withServer } from '../../../../testing/server';
import { AssetType } from '../../../areas/assets/asset-type';
import { AssetTypeDBService } from '../../../areas/assets/asset-type-db.service';
import { CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { Job } from '../../../areas/projects/job';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { NetworkService } from '../../../base/device/network.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { AssetsListPage } from './assets-list-v2.page';

const isOnline$ = new BehaviorSubject(false);
const job = { projectInfo: fromServer(Job, { Id: 1001 }), siteID: 507, companyID: 0, projectID: 1001 };

let fixture: ComponentFixture<AssetsListPage>;

beforeEach(() => {
  isOnline$.next(false);
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: NetworkService, useValue: { isOnline$ } },
      {
        provide: MobileSecurityGroupService,
        useValue: { getUserSecurityGroup: async () => ({ serviceAssets: { allowCreateAssets: 1 } }) },
      },
    ],
  });
  TestBed.inject(NavParamsService).navParams = { ...job, isQuote: 0, costcenterID: 501 };
  fixture = TestBed.createComponent(AssetsListPage);
});

const store = (...results: number[]) =>
  TestBed.inject(CostCenterAssetsDBService).updateLocalAssets(
    results.map((TestResult, at) => ({
      DepartmentAssetId: at + 1,
      DepartmentId: 501,
      ProjectId: 1001,
      AssetTypeID: 1,
      TestResult,
    })),
    1001,
    false,
    501,
  );
const all = (selector: string): HTMLElement[] => [...fixture.nativeElement.querySelectorAll(selector)];

async function enter(): Promise<void> {
  await fixture.componentInstance.ionViewWillEnter();
  fixture.detectChanges();
}

it('tells an empty list from one that never came', async () => {
  const shown = () => all('.empty').map(({ textContent }) => textContent);
  await enter();
  expect(shown()).toEqual(['No assets on this phone']);
  isOnline$.next(true);
  await enter();
  expect(shown()).toEqual(['No assets found']);

  isOnline$.next(false);
  await store(-1);
  all('asset-results .failed')[0].click();
  await enter();
  expect(shown()).toEqual(['No assets found']);
});

it('doesn’t say that a site has no assets if they could not be downloaded', async () => {
  isOnline$.next(true);
  await enter();
  const opened = fixture.componentInstance['segmentChanged']('site');
  (await nextRequest('costCenters/501/assets/?module=SE')).flush([]);
  refuse(await nextRequest('assets/?locationIDs=507&module=SE'), 500);
  await opened;
  fixture.detectChanges();
  expect(all('.empty').map(({ textContent }) => textContent)).toEqual(['No assets on this phone']);
});

it('leaves the open row open when the answer of a slow server comes in', async () => {
  await store(-1, -1);
  await enter();
  all('.more')[1].click();
  fixture.detectChanges();
  await store(1, -1);
  TestBed.inject(EventService).publish('EVENT_ASSETS_TAKEN_OVER');
  await vi.waitFor(() => {
    fixture.detectChanges();
    expect(all('article .passed')).toHaveLength(1);
  });
  expect(all('article').map(({ className }) => className.includes('open'))).toEqual([false, true]);
});

it('passes only what the question was about, and no test that has come in meanwhile', async () => {
  const type = Object.assign(new AssetType(), { tarVEXId: 1 });
  await TestBed.inject(AssetTypeDBService).store(type);
  await store(-1, -1);
  await enter();
  vi.spyOn(TestBed.inject(AlertService), 'confirm').mockImplementation(async () => {
    await store(-1, 0, -1);
    return true;
  });
  await fixture.componentInstance['showPassUnTestedAlertPopup']();
  const places = await TestBed.inject(CostCenterAssetsDBService).get({ sortBy: ['tarVEXId'] });
  expect(places.map(({ testResult }) => testResult)).toEqual([1, 0, -1]);
});
