import { Directive, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { PASS_REQUIRED_PAGE } from '../../../areas/assets/asset';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { AssetRow } from '../../../components/asset-list/asset-row';
import { AssetRowsComponent } from '../../../components/asset-list/asset-rows.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** The imports of `required-assets.html`, the template that `asset-pass-all-required` and its `-v2` share. */
export const REQUIRED_ASSETS_PARTS = [AssetRowsComponent, IonContent, PageHeaderComponent, TranslatePipe];

/**
 * The assets that couldn't be passed together with all others, because their tests lack readings. Each is tested from
 * here, and once none is untested, the page closes itself.
 */
@Directive()
export abstract class RequiredAssets<Asset> implements ViewWillEnter {
  protected readonly navParamsService = inject(NavParamsService);
  private readonly alertService = inject(AlertService);
  private readonly eventService = inject(EventService);
  private readonly navController = inject(NavController);
  private readonly translate = inject(TranslateService);

  protected readonly assets = this.navParamsService.get<Asset[]>('assets');
  protected abstract readonly companyID: number;
  protected assetsList: AssetRow<Asset>[] = [];

  /** The row of an asset that is still to be tested. */
  protected abstract toRow(asset: Asset): AssetRow<Asset> | undefined;
  /** The address of the test page, and its parameters. */
  protected abstract testOf(asset: Asset): [address: string, params: object];

  async ionViewWillEnter(): Promise<void> {
    this.assetsList = this.assets.flatMap(asset => this.toRow(asset) ?? []);
    if (!this.assetsList.length) await this.leave();
  }

  protected async openAssetTest(asset: Asset): Promise<void> {
    const [address, params] = this.testOf(asset);
    this.navParamsService.navParams = {
      ...params,
      asset,
      callbackPage: PASS_REQUIRED_PAGE,
      hasEdits: true,
      returnToMandatoryAssets: this.assetsList.length > 1,
    };
    await this.navController.navigateForward(address);
  }

  protected async goBack(): Promise<void> {
    const isSure = await this.alertService.confirm({
      title: this.translate.instant('Leave untested?'),
      message: this.translate.instant('All listed assets will remain untested.'),
      proceedText: this.translate.instant('Ok'),
    });
    if (isSure) await this.leave();
  }

  private async leave(): Promise<void> {
    this.navParamsService.navParams['returnToMandatoryAssets'] = false;
    this.eventService.publish('EVENT_ASSET_UPDATED');
    await this.navController.pop();
  }
}
