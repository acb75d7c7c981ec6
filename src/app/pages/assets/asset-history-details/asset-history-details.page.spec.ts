import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { AssetHistory } from '../../../areas/assets/asset-history';
import { AssetService } from '../../../areas/assets/asset.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { MobileSecurityGroup } from '../../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { AssetRound } from '../asset-round/asset-round';
import { ProjectAssetRound } from '../asset-round/project-asset-round';
import { AssetHistoryDetailsPage } from './asset-history-details.page';

interface Card {
  isReadOnly?: boolean;
  testedEmployeeID?: number;
  currentServiceLevelID?: number;
  ServiceLevelID?: number | null;
}

it.each<[string, Card, boolean]>([
  ['by whoever tests now', {}, false],
  ['without a service level', { currentServiceLevelID: 0, ServiceLevelID: null }, false],
  ['at another service level not', { currentServiceLevelID: 3 }, true],
  ['on a card that is only looked at not', { isReadOnly: true }, true],
  ['in place of somebody else’s test not', { testedEmployeeID: 99 }, true],
])(
  'past results can be used: %s',
  async (_, { isReadOnly = false, testedEmployeeID = 7, ServiceLevelID = 2, ...params }, isDisabled) => {
    const providers = [withServer(), { provide: AssetRound, useClass: ProjectAssetRound }];
    TestBed.configureTestingModule({ providers });
    const assetHistory = fromServer(AssetHistory, { ServiceLevelID });
    TestBed.inject(NavParamsService).navParams = {
      assetHistory,
      asset: { testedEmployeeID },
      currentServiceLevelID: 2,
      ...params,
    };
    TestBed.inject(AssetService).isReadOnly = isReadOnly;
    const groups = TestBed.inject(MobileSecurityGroupService);
    vi.spyOn(groups, 'getUserSecurityGroup').mockResolvedValue(fromServer(MobileSecurityGroup, {}));
    const page = TestBed.runInInjectionContext(() => new AssetHistoryDetailsPage());
    await page.ngOnInit();
    expect([page.isAllowUseAssetHistory, page.disableUSeResultBtn]).toEqual([true, isDisabled]);
  },
);
