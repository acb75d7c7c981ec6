import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { Asset } from '../../areas/assets/asset';
import { AssetDBService } from '../../areas/assets/asset-db.service';
import { CostCenterAssetsDBService } from '../../areas/assets/costcenter-assets-db.service';
import { Job } from '../../areas/projects/job';
import { EventService } from '../../base/basics/event.service';
import { NetworkService } from '../../base/device/network.service';
import { fromServer } from '../../base/store/from-server';
import { AssetsSummary } from './assets-summary';
import { AssetsSummaryNewComponent } from './assets-summary-new.component';
import { AssetsSummaryComponent } from './assets-summary.component';

const job = fromServer(Job, {
  Id: 1001,
  SiteID: 507,
  Sections: {
    1: {
      Departments: {
        501: {
          Assets: [
            { Id: 901, TestResult: 1 },
            { Id: 902, TestResult: 0 },
          ],
        },
        502: { Assets: [{ Id: 903, TestResult: null }] },
      },
    },
  },
});
const schedule = { associatedId: 501 };

const isOnline$ = new BehaviorSubject(false);

beforeEach(() => {
  isOnline$.next(false);
  TestBed.configureTestingModule({
    providers: [withServer(), { provide: NetworkService, useValue: { isOnline$ } }],
  });
});

async function show(widget: Type<AssetsSummary>, inputs: object = {}) {
  const fixture = TestBed.createComponent(widget);
  for (const [name, value] of Object.entries({ projectInfo: job, ...inputs }))
    fixture.componentRef.setInput(name, value);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(fixture.nativeElement.querySelector('[aria-busy=true]')).toBeNull());
  return fixture;
}

const storeSite = (...ids: number[]) =>
  TestBed.inject(AssetDBService).store(
    ids.map(Id => fromServer(Asset, { Id, LocationID: 507 })),
    true,
  );
const counts = (untested: number, passed: number, failed: number) =>
  ['Untested', untested, 'Passed', passed, 'Failed', failed].map(String);

it.each<[string, number[], object, string[]]>([
  ['a whole job', [901, 902, 903], {}, ['3 Assets in the Job', ...counts(1, 1, 1), 'Assets']],
  ['one that the site no longer has', [901], { isJobOverview: true }, ['1 Asset in the Job', ...counts(0, 1, 0)]],
  ['a site whose assets never came', [], { schedule }, ['2 Assets in the Cost Centre', ...counts(0, 1, 1), 'Assets']],
  [
    'new assets on an open card',
    [901],
    { schedule, tempData: { assets: [{ id: 'new', costcenterId: 501 }] } },
    ['1 Asset in the Cost Centre', ...counts(1, 0, 0), 'Assets'],
  ],
])('counts the assets of %s from the job itself on older servers', async (_, site, inputs, expected) => {
  await storeSite(...site);
  expect(textsOf((await show(AssetsSummaryComponent, inputs)).nativeElement)).toEqual(expected);
});

it('hides no asset if those of the site cannot be read', async () => {
  vi.spyOn(TestBed.inject(AssetDBService), 'getTarvexIds').mockRejectedValue(new Error('unreadable'));
  expect(textsOf((await show(AssetsSummaryComponent)).nativeElement)).toContain('3 Assets in the Job');
});

const place = (ID: number, TestResult: number) => ({
  DepartmentAssetId: ID,
  DepartmentId: 501,
  ProjectId: 1001,
  TestResult,
});

it('counts again after a test, and tells the card so', async () => {
  const table = TestBed.inject(CostCenterAssetsDBService);
  await table.updateLocalAssets([place(1, -1)], 1001, false, 501);
  const fixture = await show(AssetsSummaryNewComponent, { schedule });
  expect(textsOf(fixture.nativeElement)).toEqual(['1 Asset in the Cost Centre', ...counts(1, 0, 0), 'Assets']);
  await table.updateLocalAssets([place(1, 1)], 1001, false, 501);
  const told = vi.fn();
  fixture.componentInstance.setAssetDataChanged.subscribe(told);
  fixture.componentRef.setInput('assetInfoChanged', true);
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith(false));
  await fixture.whenStable();
  expect(textsOf(fixture.nativeElement)).toEqual(['1 Asset in the Cost Centre', ...counts(0, 1, 0), 'Assets']);
});

it('leads to the stored assets while the server is slow, and tells the list when its answer has come', async () => {
  isOnline$.next(true);
  await TestBed.inject(CostCenterAssetsDBService).updateLocalAssets([place(1, -1)], 1001, false, 501);
  const takenOver = vi.fn();
  TestBed.inject(EventService).events.EVENT_ASSETS_TAKEN_OVER.subscribe(takenOver);
  const { nativeElement } = await show(AssetsSummaryNewComponent, { schedule });
  expect(textsOf(nativeElement)).toEqual(['1 Asset in the Cost Centre', ...counts(1, 0, 0), 'Assets']);
  expect(takenOver).not.toHaveBeenCalled();
  (await nextRequest('/costCenters/501/assets/?module=SE')).flush([place(1, 1), place(2, -1)]);
  await vi.waitFor(() => expect(textsOf(nativeElement)).toContain('2 Assets in the Cost Centre'));
  expect(takenOver).toHaveBeenCalledOnce();
});

it.each([
  ['without a signal', false, 0, 'No assets on this phone'],
  ['where the server fails', true, 503, 'No assets on this phone'],
  ['as the server says', true, 200, 'No assets in the cost centre'],
])('shows that there are none %s', async (_, isOnline, status, expected) => {
  isOnline$.next(isOnline);
  const shown = show(AssetsSummaryNewComponent, { schedule });
  if (isOnline) {
    const request = await nextRequest('/costCenters/501/assets/?module=SE');
    if (status === 200) request.flush([]);
    else refuse(request, status);
  }
  expect(textsOf((await shown).nativeElement)).toEqual([expected, 'Assets']);
});
