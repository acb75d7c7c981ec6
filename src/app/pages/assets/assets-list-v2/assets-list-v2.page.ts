import { ChangeDetectionStrategy, Component, OnDestroy, ViewChild, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { Asset } from '../../../areas/assets/asset';
import { AssetAPIService } from '../../../areas/assets/asset-api.service';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { AssetFiltersDbService, AssetSearches, AssetTab } from '../../../areas/assets/asset-filters-db.service';
import { AssetCostCenterFilters, AssetSiteFilters } from '../../../areas/assets/asset-list-filters';
import { AssetListsService } from '../../../areas/assets/asset-lists.service';
import { AssetType } from '../../../areas/assets/asset-type';
import { CostCenterAsset } from '../../../areas/assets/cost-center-asset';
import { CostCenterAssetsAPIService } from '../../../areas/assets/costcenter-assets-api.service';
import { CostCenterAssetsDBService } from '../../../areas/assets/costcenter-assets-db.service';
import { TEST_FAILED, TEST_PASSED, TEST_UNTESTED } from '../../../areas/projects/test-result';
import { EventService } from '../../../base/basics/event.service';
import { WindowService } from '../../../base/basics/window.service';
import { NetworkService } from '../../../base/device/network.service';
import { ServerRecord } from '../../../base/store/server-record';
import { AssetPagesComponent } from '../../../components/asset-list/asset-pages.component';
import { AssetResult, AssetResultsComponent } from '../../../components/asset-list/asset-results.component';
import { AssetRow, toRow } from '../../../components/asset-list/asset-row';
import { AssetRowsComponent } from '../../../components/asset-list/asset-rows.component';
import { AssetSearchComponent } from '../../../components/asset-list/asset-search.component';
import { AssetsList } from '../../../components/asset-list/assets-list';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { AssetOptionsPage } from '../asset-options/asset-options.page';

const TEST_RESULTS = { untested: TEST_UNTESTED, passed: TEST_PASSED, failed: TEST_FAILED };

/** A tab of the list: its filters, and the page and position at which the technician has left it. */
class View {
  page = 1;
  pages = 0;
  scrollPosition = 0;

  constructor(readonly filters: AssetSiteFilters) {}
}

/** The assets of a cost centre, to be tested, and all that stand at its site. */
@Component({
  selector: 'assets-list',
  templateUrl: './assets-list-v2.page.html',
  imports: [
    AssetPagesComponent,
    AssetResultsComponent,
    AssetRowsComponent,
    AssetSearchComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonToggle,
    IonToolbar,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetsListPage extends AssetsList<ServerRecord> implements OnDestroy, ViewWillEnter {
  private readonly assetAPIService = inject(AssetAPIService);
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetFiltersDbService = inject(AssetFiltersDbService);
  private readonly assetListsService = inject(AssetListsService);
  private readonly costCenterAssetsAPIService = inject(CostCenterAssetsAPIService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly eventService = inject(EventService);
  private readonly networkService = inject(NetworkService);
  private readonly windowService = inject(WindowService);

  private readonly siteID = this.navParamsService.get<number>('siteID');
  protected readonly companyID = this.navParamsService.get<number>('companyID');
  protected readonly place = {
    projectID: this.navParamsService.get<number>('projectID'),
    isQuote: Number(this.navParamsService.get<number | boolean>('isQuote')),
    costcenterID: this.navParamsService.get<number>('costcenterID'),
  };
  private readonly assetCCFilters = new AssetCostCenterFilters(
    Object.entries(this.place).map(([name, value]) => ({ name, value })),
  );
  private readonly views: Record<AssetTab, View> = {
    job: new View(this.assetCCFilters),
    site: new View(new AssetSiteFilters([{ name: 'locationID', value: this.siteID }])),
  };
  /** The ids of the asset's record at the site. The list may hold its record on the cost centre instead. */
  protected readonly siteAssetOf = ({ costcenterID, assetID, assetLocalID, tarVEXId, id }: ServerRecord) =>
    costcenterID ? { tarVEXId: assetID, id: assetLocalID } : { tarVEXId, id };

  @ViewChild(IonContent) private readonly content?: IonContent;

  protected tab: AssetTab = 'job';
  protected searches: AssetSearches = { job: { search: '' }, site: { search: '' } };
  protected currentAssetsList: AssetRow[] = [];
  protected isSearch = false;
  protected totalAssetsFound = 0;
  protected isHidingAssigned = false;
  protected isRefreshing = false;
  /** Whether no assets are stored and the server could not be asked, so that there may be some. */
  protected isNoneStored = false;
  /** Whether an empty site tab still downloads the assets of the site by itself. It does so once. */
  private siteTabInitialClick = true;
  /** Whether something could not be downloaded at the last attempt. An empty list may then be a list that never came. */
  private isIncomplete = false;
  private hasEntered = false;
  private typing?: ReturnType<typeof setTimeout>;
  private latestLoad?: object;

  protected get view(): View {
    return this.views[this.tab];
  }

  async ionViewWillEnter(): Promise<void> {
    const isBack = this.hasEntered;
    this.hasEntered = true;
    this.assetOpen = undefined;
    if (!isBack) {
      const { costcenterID, projectID } = this.place;
      this.logService.log(
        `assets-list.page, page opened: costcenterID is ${costcenterID}, site ID is ${this.siteID}, project ID is ${projectID}.`,
      );
      this.searches = await firstValueFrom(this.assetFiltersDbService.get$());
    }
    const barcode = this.navParamsService.get<string | null>('barcodeSearch', null);
    this.navParamsService.reset('barcodeSearch');
    // After a test the rows stay where they are.
    const load = barcode ? this.searchBarcode(barcode) : this.load({ isQuiet: isBack });
    await Promise.all([this.getAssetCountByTestResult(), load]);
  }

  ngOnDestroy(): void {
    clearTimeout(this.typing);
  }

  protected async segmentChanged(tab: AssetTab): Promise<void> {
    this.view.page = 1;
    this.view.scrollPosition = await this.getScrollPosition();
    this.tab = tab;
    await this.search();
    const { scrollPosition } = this.view;
    if (scrollPosition && this.tab === tab) await this.content?.scrollToPoint(0, scrollPosition, 1000);
  }

  /** A text belongs to the tab on which it was typed, also when another one is opened meanwhile. */
  protected type(text: string): void {
    this.searches[this.tab].search = text;
    this.view.page = 1;
    clearTimeout(this.typing);
    this.typing = setTimeout(() => void this.search(), environment.FORMS_DEBOUNCE_DELAY);
  }

  protected clearSearch(): Promise<void> {
    return this.searchFor('');
  }

  protected async scanCode(): Promise<void> {
    const code = await this.scan();
    if (code) await this.searchBarcode(code);
  }

  protected async filterAssetByTestStatus(result: AssetResult): Promise<void> {
    this.selectedFilter = result;
    const keys = this.assetCCFilters.filterKey.filter(({ name }) => name !== 'testResult');
    this.assetCCFilters.setFilterKey(result ? [...keys, { name: 'testResult', value: TEST_RESULTS[result] }] : keys);
    await this.showPage(1);
  }

  protected async onAssingedAssetChange(isHidingAssigned: boolean): Promise<void> {
    this.isHidingAssigned = isHidingAssigned;
    await this.showPage(1);
  }

  protected async showPage(page: number): Promise<void> {
    this.view.page = page;
    await this.load();
  }

  protected async openFilterOptions(): Promise<void> {
    const isJob = this.tab === 'job';
    await this.loadingService.present({ content: this.translate.instant('Loading asset types') });
    const assetTypes = await (
      isJob ? this.loadCostCenterAssetTypes() : this.assetTypeDBService.getSiteAssetTypes(this.siteID, this.companyID)
    ).finally(() => this.loadingService.dismiss());
    const assetListFilters = this.view.filters;
    const params = { assetTypes, assetListFilters, viewJobSegment: isJob };
    if ((await this.windowService.open(AssetOptionsPage, params)) === assetListFilters) await this.showPage(1);
  }

  /** Opens the test of an asset. One that isn't on the cost centre yet is only added to it. */
  protected async openTest(asset: ServerRecord): Promise<void> {
    if (!asset['costcenterID']) return this.addAssetToCostCenter(asset);
    const { isQuote, costcenterID } = this.place;
    // After this asset, the test page goes on with the next one on the job's tab.
    await this.open('/asset-test-v2', {
      asset: new CostCenterAsset(asset),
      companyID: this.companyID,
      siteID: this.siteID,
      projectInfo: this.projectInfo,
      assetCCFilters: this.assetCCFilters,
      filter: { isQuote, costcenterID },
      sortBy: ['walkOrder', 'tarVEXId'],
    });
  }

  protected async addAssetToCostCenter(asset: ServerRecord): Promise<void> {
    if (this.isReadOnly) return;
    const { costcenterID, projectID, isQuote } = this.place;
    await this.loadingService.present({ content: this.translate.instant('Adding asset test…') });
    try {
      const added = await this.assetService.createCostcenterAsset(
        asset as Asset,
        costcenterID,
        projectID,
        !!isQuote,
        this.companyID,
      );
      if (!added) return;
      const row = toRow({ ...added, assetTypeName: asset['assetTypeName'] });
      this.currentAssetsList = this.currentAssetsList.map(other => (other.asset === asset ? row : other));
      if (this.assetOpen === asset) this.assetOpen = row.asset;
    } finally {
      await this.loadingService.dismiss();
    }
    await this.toastService.presentToast(this.translate.instant('Asset added.'));
    await this.getAssetCountByTestResult();
  }

  protected async openAssetDetails(asset: ServerRecord): Promise<void> {
    const { costcenterID, tarVEXId, id, assetTypeID } = asset;
    const site = this.siteAssetOf(asset);
    this.logService.log(
      `assets-list.page, openAssetDetails(): asset costcenterID is ${costcenterID}, asset ID is ${site.tarVEXId}, asset tarVEXId is ${tarVEXId}, asset local ID is ${id}.`,
    );
    await this.open('/asset-details-v2', {
      siteAssetID: site.tarVEXId,
      siteAssetUUID: site.id,
      isCCAsset: costcenterID,
      ccAssetID: costcenterID ? tarVEXId : null,
      ccAssetUUID: costcenterID ? id : null,
      assetTypeID,
      isDownloadingAttachments: false,
    });
  }

  protected async openNewAsset(): Promise<void> {
    if (!(await this.hasAssetTypes())) return;
    const locationID = this.siteID;
    // The assets of the site are needed, because the new one goes to the end of the walk through them.
    if (!(await this.assetDBService.getCount({ filters: { locationID } }))) await this.download();
    await this.open('/asset-new-v2', {
      assetCCFilters: this.assetCCFilters,
      walkOrderOfLastAsset: await this.assetDBService.getNextWalkOrder(locationID),
      assetTypes: this.assetTypes,
    });
  }

  protected async refresh(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.download();
    await Promise.all([this.getAssetCountByTestResult(), this.load()]);
  }

  protected getUntested(): Promise<CostCenterAsset[]> {
    return this.assetListsService.getUntested(this.assetCCFilters.convertToAssetFilter());
  }

  protected async passUnTestedAssets(untested: CostCenterAsset[]): Promise<object[] | undefined> {
    const required = await this.assetListsService.passUntested(untested, this.companyID);
    await this.showAgain();
    return required;
  }

  protected showAgain(): Promise<unknown> {
    return Promise.all([this.getAssetCountByTestResult(), this.load({ isQuiet: true })]);
  }

  protected openRequired(assets: object[]): Promise<boolean> {
    return this.open('/asset-pass-all-required-v2', { assets, companyID: this.companyID });
  }

  private async searchFor(text: string, isBarcode = false): Promise<void> {
    this.searches[this.tab].search = text;
    this.view.page = 1;
    await this.search(isBarcode);
  }

  /**
   * Opens the test of the one asset on this cost centre that has exactly this label. Otherwise lists what fits the
   * code.
   */
  private async searchBarcode(code: string): Promise<void> {
    const { assets, isExact } = await this.assetListsService.scan(this.place, code);
    if (isExact && assets.length === 1) await this.openTest(assets[0]);
    else await this.searchFor(code, true);
  }

  protected async search(isBarcode = false): Promise<void> {
    clearTimeout(this.typing);
    await Promise.all([this.assetFiltersDbService.store(this.searches), this.load({ isBarcode })]);
  }

  /** Loads the list. If several calls run at once, only the latest one is shown. */
  private async load({ isQuiet = false, isBarcode = false } = {}): Promise<void> {
    const load = (this.latestLoad = {});
    const { tab, view } = this;
    const search = this.searches[tab].search.trim();
    this.isSearch = !!search;
    if (!isQuiet) {
      this.assetOpen = undefined;
      this.isAssetLoading = true;
      this.currentAssetsList = [];
    }
    try {
      const { isHidingAssigned } = this;
      const query = { list: view.filters, search, page: view.page, isHidingAssigned, isBarcode };
      const found = await (tab === 'job'
        ? this.assetListsService.getAssets(this.place, query)
        : this.assetListsService.getSiteAssets(this.place, query));
      const isNoneStored = !found.count && (await this.isNoneStoredOf(tab));
      if (load !== this.latestLoad) return;
      Object.assign(view, { page: found.page, pages: found.pages });
      this.totalAssetsFound = found.count;
      this.isNoneStored = isNoneStored;
      this.currentAssetsList = found.assets.map(toRow);
      this.assetOpen &&= found.assets.find(({ id }) => id === this.assetOpen!['id']);
    } finally {
      if (load === this.latestLoad) this.isAssetLoading = false;
    }
    if (tab === 'site' && !search && !this.totalAssetsFound) await this.downloadSite();
  }

  private async isNoneStoredOf(tab: AssetTab): Promise<boolean> {
    if (!this.isIncomplete && (await firstValueFrom(this.networkService.isOnline$))) return false;
    const { place: filters, siteID: locationID } = this;
    return !(await (tab === 'job'
      ? this.costCenterAssetsDBService.getCount({ filters })
      : this.assetDBService.getCount({ filters: { locationID } })));
  }

  private async downloadSite(): Promise<void> {
    if (!this.siteTabInitialClick) return;
    this.siteTabInitialClick = false;
    if (await this.download()) await this.load();
  }

  /** Downloads the assets of the cost centre and the site. What can't be downloaded stays. False without a signal. */
  private async download(): Promise<boolean> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) {
      const text = this.translate.instant(
        'To download site assets you must be online. Please establish an internet connection and try again',
      );
      await this.toastService.presentToast(text);
      return false;
    }
    const { projectID, isQuote, costcenterID } = this.place;
    this.isRefreshing = true;
    await this.loadingService.present({ content: this.translate.instant('Loading...') });
    try {
      const hasOwn = await this.costCenterAssetsAPIService.downloadCostCenterAssetsByCostCenterID(
        this.companyID,
        projectID,
        isQuote,
        costcenterID,
      );
      const hasSite = await this.assetAPIService.downloadAssetsByLocationID(this.companyID, this.siteID);
      this.isIncomplete = !hasOwn || !hasSite;
    } finally {
      this.isRefreshing = false;
      await this.loadingService.dismiss();
    }
    this.eventService.publish('EVENT_ASSET_UPDATED');
    return true;
  }

  private async getAssetCountByTestResult(): Promise<void> {
    const { costcenterID, projectID, isQuote } = this.place;
    const { untestedCount, passedCount, failedCount } = await this.costCenterAssetsDBService.getCountAssetsTestResult(
      [costcenterID],
      projectID,
      isQuote,
    );
    this.results = { untested: untestedCount, passed: passedCount, failed: failedCount };
  }

  private async loadCostCenterAssetTypes(): Promise<AssetType[]> {
    const tarVEXId = await this.costCenterAssetsDBService.getValues('assetTypeID', { filters: this.place });
    return this.assetTypeDBService.get({ findIn: { tarVEXId }, sortBy: ['name', 'tarVEXId'] });
  }

  private async getScrollPosition(): Promise<number> {
    return (await this.content?.getScrollElement())?.scrollTop ?? 0;
  }
}
