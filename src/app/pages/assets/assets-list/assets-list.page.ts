import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { ASSETS_A_PAGE } from '../../../areas/assets/asset';
import { barcodeSearch, getAssetCountByTestResult, walkOrderofLastAsset } from '../../../areas/assets/asset-rules';
import {
  ListedAsset,
  ListedAssets,
  ListedAssetsService,
  isUntested,
} from '../../../areas/assets/listed-assets.service';
import { Schedule } from '../../../areas/time/schedule';
import { sortedBy } from '../../../base/store/sorted-by';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { AssetPagesComponent } from '../../../components/asset-list/asset-pages.component';
import { AssetResult, AssetResultsComponent } from '../../../components/asset-list/asset-results.component';
import { AssetRow, listedRow, statusOf } from '../../../components/asset-list/asset-row';
import { AssetRowsComponent } from '../../../components/asset-list/asset-rows.component';
import { AssetSearchComponent } from '../../../components/asset-list/asset-search.component';
import { AssetsList } from '../../../components/asset-list/assets-list';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

const ALL_TYPES = -1;

/** The assets of a cost centre on servers before 19.0. A search goes through the whole project and its site. */
@Component({
  selector: 'assets-list',
  templateUrl: './assets-list.page.html',
  imports: [
    AnimateDirective,
    AssetPagesComponent,
    AssetResultsComponent,
    AssetRowsComponent,
    AssetSearchComponent,
    FormsModule,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonSelect,
    IonSelectOption,
    IonToggle,
    PageHeaderComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetsListPage extends AssetsList<ListedAsset> implements ViewWillEnter {
  private readonly listedAssetsService = inject(ListedAssetsService);

  /** The assets that this page shares with the job card, where they stay listed when this page is left. */
  private readonly tempData = this.navParamsService.get<ListedAssets>('tempData');
  private readonly costCenterID = this.navParamsService.get<Schedule>('schedule').associatedId!;
  private readonly currentDate = this.navParamsService.get<string | null>('currentDate', null);

  /** The assets of the cost centre. Pages that open from here add new ones to this array. */
  private costCenterAssets: ListedAsset[] = [];
  /** The assets on all pages of the list. Without a filter or a search it is `costCenterAssets` itself. */
  private assetsList: ListedAsset[] = [];
  protected currentAssetsList: AssetRow<ListedAsset>[] = [];
  protected currentPageNo = 1;
  protected isSearch = false;
  protected searchTerm = '';
  protected assetFilterOpen = false;
  protected isListByAssetType = false;
  protected selectedAssetType = ALL_TYPES;
  /** Every type that was shown so far, by its id. */
  protected readonly costCenterAssetTypes = new Map<number, string>();
  private isLoaded = false;

  protected get totalAssetsFound(): number {
    return this.assetsList.length;
  }

  protected get totalPages(): number {
    return Math.ceil(this.assetsList.length / ASSETS_A_PAGE);
  }

  async ionViewWillEnter(): Promise<void> {
    if (!this.isLoaded) await this.loadData();
    this.searchTerm = '';
    const found = this.navParamsService.get<ListedAsset[]>('filteredAssets', []);
    if (found?.length) {
      this.searchTerm = this.navParamsService.get('searchTerm', '');
      this.showFound(found);
    } else this.showCurrent();
    this.navParamsService.reset('filteredAssets');
    this.navParamsService.reset('searchTerm');
  }

  protected showPage(page: number): void {
    this.currentPageNo = page;
    this.update();
  }

  protected filterByResult(result: AssetResult): void {
    this.selectedFilter = result;
    this.filterAssets();
  }

  protected filterAssets(page = 1): void {
    const { costCenterAssets, selectedAssetType, selectedFilter } = this;
    const hasResult = (asset: ListedAsset) => !selectedFilter || statusOf(asset) === selectedFilter;
    const isAll = selectedAssetType === ALL_TYPES && !selectedFilter;
    this.assetsList = isAll ? costCenterAssets : this.getOfType().filter(hasResult);
    // The last page may be gone, because its last asset is.
    this.showPage(Math.min(page, Math.max(this.totalPages, 1)));
  }

  protected async filterItems(): Promise<void> {
    if (!this.searchTerm) return this.clearSearch();
    await this.searchAll();
    const text = this.searchTerm.toLowerCase();
    const found = this.tempData.assets!.filter(
      ({ removed, fields = [], tarVEXId }) =>
        removed !== 1 &&
        (fields.some(({ searchValue }) => searchValue?.includes(text)) || (!!tarVEXId && tarVEXId === Number(text))),
    );
    this.showFound(this.projectInfo.isMultipleCostCenter() ? this.removeDuplicatesAssets(found) : found);
  }

  /** Shows all assets of the cost centre again. */
  protected clearSearch(): void {
    this.searchTerm = '';
    this.isSearch = false;
    this.selectedFilter = undefined;
    this.selectedAssetType = ALL_TYPES;
    this.filterAssets();
  }

  protected async scanCode(): Promise<void> {
    const code = await this.scan();
    if (!code) return;
    await this.searchAll();
    const { assets: found, isExact } = barcodeSearch(this.tempData.assets!, code);
    if (isExact && found.length === 1 && found[0].costcenterId) return this.openTest(found[0]);
    this.searchTerm = code;
    this.showFound(found);
  }

  /** Opens the test of an asset. One that is on no cost centre is only added to this one. */
  protected async openTest(asset: ListedAsset): Promise<void> {
    if (!asset.costcenterId) return this.addAssetToCostCenter(asset);
    await this.loadAllLocationAssets();
    const { costCenterAssets, costCenterID: departmentID, projectInfo } = this;
    const { assets: allAssets } = this.tempData;
    await this.open('/asset-test', {
      projectInfo,
      assets: costCenterAssets,
      asset,
      departmentID,
      allAssets,
      costCenterAssets,
    });
  }

  protected async openAssetDetails(asset: ListedAsset): Promise<void> {
    const { costCenterAssets, projectInfo } = this;
    this.navParamsService.navParams = { projectInfo, costCenterAssets, asset };
    await this.navController.navigateForward('/asset-details');
  }

  protected async openNewAsset(): Promise<void> {
    if (!(await this.hasAssetTypes())) return;
    await this.loadAllLocationAssets();
    const { assetTypes, costCenterAssets, costCenterID, currentDate, projectInfo } = this;
    const assets = this.tempData.assets!;
    this.navParamsService.navParams = {
      projectInfo,
      currentDate,
      costCenterAssets,
      assets,
      costCenterID,
      assetTypes,
      walkOrderOfLastAsset: walkOrderofLastAsset(assets),
    };
    await this.navController.navigateForward('/asset-new');
  }

  protected getUntested(): ListedAsset[] {
    return this.getOfType().filter(isUntested);
  }

  /** Shows the list again. Assets that were taken off the cost centre go, because the card no longer has them. */
  protected showAgain(): void {
    const { costCenterAssets, tempData } = this;
    const left = costCenterAssets.filter(asset => tempData.assets?.includes(asset));
    costCenterAssets.splice(0, costCenterAssets.length, ...left);
    this.showCurrent();
  }

  private showCurrent(): void {
    if (this.isSearch) this.update();
    else this.filterAssets(this.currentPageNo);
  }

  protected async passUnTestedAssets(): Promise<object[] | undefined> {
    const { costCenterID, projectInfo } = this;
    const required = await this.listedAssetsService.passUntested(this.getUntested(), projectInfo, costCenterID);
    this.update();
    return required;
  }

  protected openRequired(assets: object[]): Promise<boolean> {
    const { costCenterID, projectInfo } = this;
    this.navParamsService.navParams = { assets, projectInfo, costCenterID };
    return this.navController.navigateForward('/asset-pass-all-required');
  }

  private async loadData(): Promise<void> {
    await this.loadAssetTypes();
    await this.listedAssetsService.loadLocationAssets(this.tempData, this.projectInfo, this.assetTypes);
    this.costCenterAssets = this.tempData.assets!.filter(({ costcenterId }) => costcenterId === this.costCenterID);
    this.logService.log('assets-list loadData() Asset loaded successfully');
    this.isAssetLoading = false;
    this.isLoaded = true;
  }

  private getOfType(): ListedAsset[] {
    const { costCenterAssets, selectedAssetType } = this;
    if (selectedAssetType === ALL_TYPES) return costCenterAssets;
    return costCenterAssets.filter(({ assetTypeID }) => assetTypeID === selectedAssetType);
  }

  /** Adds the assets of the site to those that a search goes through. */
  private async searchAll(): Promise<void> {
    this.isAssetLoading = true;
    await this.addLocationAssets().finally(() => (this.isAssetLoading = false));
  }

  private async loadAllLocationAssets(): Promise<void> {
    if (this.tempData.isIncludeLocationAssets) return;
    await this.loadingService.present({ content: this.translate.instant('Loading...') });
    await this.addLocationAssets().finally(() => this.loadingService.dismiss());
  }

  private addLocationAssets(): Promise<void> {
    return this.listedAssetsService.loadAllLocationAssets(this.tempData, this.projectInfo, this.assetTypes);
  }

  private async addAssetToCostCenter(asset: ListedAsset): Promise<void> {
    if (this.isReadOnly || !(await this.listedAssetsService.add(asset, this.projectInfo, this.costCenterID))) return;
    this.costCenterAssets.push(asset);
    this.update();
    await this.toastService.presentToast(this.translate.instant('Asset added.'));
  }

  private showFound(assets: ListedAsset[]): void {
    this.isSearch = true;
    this.assetsList = assets;
    this.showPage(1);
  }

  /** Shows the current page of the list again, with what other pages have changed. */
  private update(): void {
    const start = (this.currentPageNo - 1) * ASSETS_A_PAGE;
    const sorted = this.isListByAssetType ? sortedBy(this.assetsList, ['assetTypeID']) : this.assetsList;
    this.currentAssetsList = sorted.slice(start, start + ASSETS_A_PAGE).map(listedRow);
    this.assetOpen = undefined;
    this.results = getAssetCountByTestResult(this.costCenterAssets);
    for (const { assetTypeID, assetTypeName = '' } of this.assetsList)
      this.costCenterAssetTypes.set(assetTypeID, assetTypeName);
  }

  /** Drops an asset's entries on other cost centres if it is also on this one. Assets without a server id come last. */
  private removeDuplicatesAssets(assets: ListedAsset[]): ListedAsset[] {
    const entries = new Map<number | string, ListedAsset[]>();
    for (const asset of sortedBy(assets, [({ tarVEXId }) => tarVEXId || Infinity])) {
      const key = asset.tarVEXId || asset.id!;
      entries.set(key, [...(entries.get(key) ?? []), asset]);
    }
    return [...entries.values()].flatMap(same => {
      const here = same.filter(({ costcenterId }) => costcenterId === this.costCenterID);
      return here.length ? here : same;
    });
  }
}
