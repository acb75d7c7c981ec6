import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ListedAsset, isUntested } from '../../../areas/assets/listed-assets.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { AssetRow, listedRow } from '../../../components/asset-list/asset-row';
import { REQUIRED_ASSETS_PARTS, RequiredAssets } from './required-assets';

@Component({
  selector: 'asset-pass-all-required',
  templateUrl: './required-assets.html',
  imports: REQUIRED_ASSETS_PARTS,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetPassAllRequiredPage extends RequiredAssets<ListedAsset> {
  private readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  private readonly departmentID = this.navParamsService.get<number>('costCenterID');
  protected readonly companyID = this.projectInfo.companyId ?? 0;

  protected toRow(asset: ListedAsset): AssetRow<ListedAsset> | undefined {
    return isUntested(asset) ? { ...listedRow(asset), missing: asset.mandatoryTestFieldCount } : undefined;
  }

  protected testOf(): [string, object] {
    const { assets, departmentID, projectInfo } = this;
    return ['/asset-test', { projectInfo, assets, departmentID }];
  }
}
