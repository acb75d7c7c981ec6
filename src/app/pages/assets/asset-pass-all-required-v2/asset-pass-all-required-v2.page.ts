import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RequiredAsset } from '../../../areas/assets/asset-lists.service';
import { TEST_UNTESTED } from '../../../areas/projects/test-result';
import { AssetRow, toRow as rowOf } from '../../../components/asset-list/asset-row';
import { REQUIRED_ASSETS_PARTS, RequiredAssets } from '../asset-pass-all-required/required-assets';

@Component({
  selector: 'asset-pass-all-required',
  templateUrl: '../asset-pass-all-required/required-assets.html',
  imports: REQUIRED_ASSETS_PARTS,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetPassAllRequiredPage extends RequiredAssets<RequiredAsset> {
  protected readonly companyID = this.navParamsService.get<number>('companyID');

  protected toRow(asset: RequiredAsset): AssetRow<RequiredAsset> | undefined {
    if (asset.testResult !== TEST_UNTESTED) return undefined;
    return { ...rowOf(asset), missing: asset.mandatoryTestFieldCount };
  }

  protected testOf(): [string, object] {
    return ['/asset-test-v2', this.navParamsService.navParams];
  }
}
