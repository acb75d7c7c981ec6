import { Directive, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AssetType } from '../../areas/assets/asset-type';
import { AssetTypeDBService } from '../../areas/assets/asset-type-db.service';
import { AssetService } from '../../areas/assets/asset.service';
import { ProjectTS } from '../../areas/projects/project-ts';
import { AlertService } from '../../base/basics/alert.service';
import { EventService } from '../../base/basics/event.service';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { BarcodeScannerService } from '../../base/device/barcode-scanner.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { AssetResult, AssetResults } from './asset-results.component';

interface Noted {
  notes?: string | null;
}

/**
 * What the two pages with the assets of a cost centre have in common: `assets-list-v2`, and `assets-list` for servers
 * before mobile API 19.0.
 */
@Directive()
export abstract class AssetsList<Asset> implements OnInit {
  protected readonly assetService = inject(AssetService);
  protected readonly assetTypeDBService = inject(AssetTypeDBService);
  protected readonly loadingService = inject(LoadingService);
  protected readonly logService = inject(LogService);
  protected readonly navController = inject(NavController);
  protected readonly navParamsService = inject(NavParamsService);
  protected readonly toastService = inject(ToastService);
  protected readonly translate = inject(TranslateService);
  private readonly alertService = inject(AlertService);
  private readonly barcodeScannerService = inject(BarcodeScannerService);
  private readonly mobileSecurityGroupService = inject(MobileSecurityGroupService);

  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  protected isAllowCreateAssets = 1;
  protected results?: AssetResults;
  protected selectedFilter: AssetResult;
  protected assetOpen?: Asset;
  protected isAssetLoading = true;
  /** The company's asset types, from which a new asset gets its type. */
  protected assetTypes: AssetType[] = [];
  protected isLoading = false;
  private isBackDisabled = false;

  constructor() {
    inject(EventService)
      .events.EVENT_ASSETS_TAKEN_OVER.pipe(takeUntilDestroyed())
      .subscribe(() => void this.showAgain());
  }

  /**
   * Whether the assets can only be looked at. Asked each time, because the work may begin after the list was opened.
   */
  protected get isReadOnly(): boolean {
    return this.assetService.isReadOnly;
  }

  /** The assets that "PASS ALL UNTESTED" passes. If the list is filtered by type, the other types stay as they are. */
  protected abstract getUntested(): Noted[] | Promise<Noted[]>;
  /**
   * Passes only the given assets, because the list may have grown since the technician was asked. Gives those that lack
   * readings, or nothing if the others could not be saved.
   */
  protected abstract passUnTestedAssets(untested: Noted[]): Promise<object[] | undefined>;
  /** Shows the list again after its assets were taken over from the server. */
  protected abstract showAgain(): unknown;
  protected abstract openRequired(assets: object[]): Promise<unknown>;

  async ngOnInit(): Promise<void> {
    this.logService.log('Asset List Page: ');
    const group = await this.mobileSecurityGroupService.getUserSecurityGroup();
    this.isAllowCreateAssets = group.serviceAssets.allowCreateAssets;
  }

  protected async goBack(): Promise<void> {
    if (this.isBackDisabled) return;
    this.isBackDisabled = true;
    this.navParamsService.reset('asset');
    await this.navController.pop();
  }

  protected openRow(asset?: Asset): void {
    this.assetOpen = asset;
    if (asset) this.navParamsService.navParams['asset'] = asset;
  }

  protected async showPassUnTestedAlertPopup(): Promise<void> {
    const untested = await this.getUntested();
    const { length: count } = untested;
    const total = this.results?.untested;
    if (!count) return this.toastService.presentToast(this.translate.instant('No untested assets of this type'));
    // A note may say why an asset was left untested.
    const noted = untested.filter(({ notes }) => notes).length;
    const message = [
      count === total
        ? this.translate.instant('Are you sure you want to pass all untested assets?')
        : this.translate.instant('Are you sure you want to pass {{count}} of {{total}} untested assets?', {
            count,
            total,
          }),
      ...(noted ? [this.translate.instant('Untested assets with a note: {{count}}', { count: noted })] : []),
    ].join(' ');
    const isSure = await this.alertService.confirm(
      {
        title: this.translate.instant('Confirm'),
        message,
        proceedText: this.translate.instant('PASS ALL UNTESTED'),
      },
      true,
    );
    if (!isSure) return;
    await this.loadingService.present({ content: this.translate.instant('Loading...') });
    const required = await this.passUnTestedAssets(untested).finally(() => this.loadingService.dismiss());
    if (required?.length) await this.openRequired(required);
    else if (required && !this.results?.untested)
      await this.toastService.presentToast(this.translate.instant('All untested assets passed.'));
  }

  /** The scanned code. Nothing if the technician cancels the scan or may not use the camera. */
  protected async scan(): Promise<string | undefined> {
    try {
      return await firstValueFrom(this.barcodeScannerService.scanCode$());
    } catch (error) {
      this.logService.err('scanCode() barcodeScannerService.scanCode() in asset-list page', error);
      await this.toastService.presentToast(
        this.translate.instant('The required permission for Camera was not granted.'),
      );
      return undefined;
    }
  }

  /** Reads the asset types unless they are here already. If that fails, there are none. */
  protected async loadAssetTypes(): Promise<void> {
    if (this.assetTypes.length) return;
    this.isLoading = true;
    const companyId = this.projectInfo.companyId ?? 0;
    try {
      this.assetTypes = await this.assetTypeDBService.getOfCompany(companyId);
    } catch (error) {
      this.logService.err(`loadAssetTypes() assetTypeDbService.get companyID: ${companyId} `, error);
    }
    this.isLoading = false;
  }

  protected async hasAssetTypes(): Promise<boolean> {
    this.logService.log('Asset List Page started creating new asset ');
    await this.loadAssetTypes();
    if (this.assetTypes.length) return true;
    await this.toastService.presentToast(
      this.translate.instant('You cannot create an asset. No asset types exist in tarVEX.'),
      ToastOptions.untilClosed(),
    );
    return false;
  }

  /** Opens a page, which gets `params` in addition to the parameters of this page. */
  protected open(address: string, params: object): Promise<boolean> {
    this.navParamsService.navParams = { ...this.navParamsService.navParams, ...params };
    return this.navController.navigateForward(address);
  }
}
