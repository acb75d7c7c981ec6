import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { AssetHistory } from '../../../areas/assets/asset-history';
import { AssetTestHistoryService } from '../../../areas/assets/asset-test-history.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { CommonService } from '../../../base/server/common.service';
import { AssetRound } from '../asset-round/asset-round';
import { CostCenterAssetRound } from '../asset-round/cost-center-asset-round';
import { AssetHistoryPage } from './asset-history.page';

let toasts: string[];
let offsets: number[];

/** What the server answers to each request: a number of tests, or a failure. */
async function open(assetID: number, answers: (number | Error)[]): Promise<AssetHistoryPage> {
  TestBed.configureTestingModule({
    providers: [withServer(), { provide: AssetRound, useClass: CostCenterAssetRound }],
  });
  TestBed.inject(NavParamsService).navParams = { asset: { assetID }, companyID: 1 };
  vi.spyOn(TestBed.inject(CommonService), 'isMobileAPIVersionGTE').mockResolvedValue(false);
  toasts = [];
  offsets = [];
  Object.assign(TestBed.inject(ToastService), { presentToast: async (text: string) => void toasts.push(text) });
  vi.spyOn(TestBed.inject(AssetTestHistoryService), 'getAssetHistory').mockImplementation(async offset => {
    offsets.push(offset);
    const answer = answers.shift()!;
    if (answer instanceof Error) throw answer;
    return Array.from({ length: answer }, () => new AssetHistory());
  });
  const page = TestBed.runInInjectionContext(() => new AssetHistoryPage());
  await page.ngOnInit();
  return page;
}

it('loads page after page, and one that failed again', async () => {
  const page = await open(71, [5, new Error('offline'), 5, 0]);
  for (let more = 0; more < 3; more++) {
    expect([page.hideShowMoreBtn, page.loadingHistory]).toEqual([false, false]);
    await page.getAssetHistory();
  }
  expect(offsets).toEqual([1, 6, 6, 11]);
  expect([page.assetHistories.length, page.hideShowMoreBtn, toasts]).toEqual([
    10,
    true,
    ['No more asset test history.'],
  ]);
});

it.each([
  ['a short page is the last', 71, 3, []],
  ['there may be none', 71, 0, ['No history found.']],
  ['the server has never heard of a new asset', 0, 0, ['No history found.']],
])('%s', async (_, assetID, tests, expected) => {
  const page = await open(assetID, [tests]);
  expect([page.assetHistories.length, page.hideShowMoreBtn, toasts]).toEqual([tests, true, expected]);
});
