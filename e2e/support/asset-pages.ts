import type { Page } from '@playwright/test';
import type { Phone } from './phone.ts';
import { openProjectPage } from './project-pages.ts';

/** The mixing valves at St Brigid, which are tested on this job of the sample company. */
export const VALVES = { siteID: 512, job: 1008, costcenterID: 10081 };

/** Opens the details of an asset as the lists of its cost centre do. */
export async function openAssetDetails(page: Page, phone: Phone, siteAssetID: number): Promise<void> {
  const place = (await phone.table('CostCenterAssets')).find(({ assetID }) => assetID === siteAssetID)!;
  await openProjectPage(page, '/asset-details-v2', VALVES.job, {
    ...VALVES,
    siteAssetID,
    siteAssetUUID: place.assetLocalID,
    isCCAsset: VALVES.costcenterID,
    ccAssetID: place.tarVEXId,
    ccAssetUUID: place.id,
    assetTypeID: place.assetTypeID,
  });
}

/** Tells the asset pages which cost centre they are about, as the list of its assets does when it opens them. */
export const showAssetsOf = (page: Page, { costcenterID }: { costcenterID: number }): Promise<void> =>
  page.evaluate(id => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    app.moduleNavigation.navParamsService.navParams.assetCCFilters = {
      convertToAssetFilter: () => ({ costcenterID: id }),
      convertToAssetSortBy: () => ['walkOrder'],
    };
  }, costcenterID);
