import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { firstValueFrom } from 'rxjs';
import {
  getLocationAssetCustomFields,
  mapTestReadings,
  sortAssets,
  walkOrderofLastAsset,
} from '../../../areas/assets/asset-rules';
import { AssetType } from '../../../areas/assets/asset-type';
import { EditedAsset } from '../../../areas/assets/asset.service';
import { ListedAsset } from '../../../areas/assets/listed-assets.service';
import { NewProjectAssetsService } from '../../../areas/assets/new-project-assets.service';
import { shownValue } from '../../../areas/assets/shown-value';
import { failureText } from '../../../base/basics/failure-text';
import { LoadingService } from '../../../base/basics/loading.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { MobileActivityLogAPIService } from '../../../base/server/mobile-activity-log-api.service';
import { ContractChoice } from '../asset-contract/contract-choice';
import { CustomerContractChoice } from '../asset-contract/customer-contract-choice';
import { AssetAction, NEW_ASSET_PARTS, NewAsset } from './new-asset';

const ACTIONS = translatable({ DONE: '< DONE', TEST: 'TEST', COPY: '+ COPY', NEW: '+ NEW' });

/** Adds an asset on servers before mobile API 19.0. With a signal, the technician waits until the server has it. */
@Component({
  selector: 'page-asset-new',
  templateUrl: './new-asset.html',
  styleUrl: './new-asset.scss',
  imports: NEW_ASSET_PARTS,
  providers: [{ provide: ContractChoice, useClass: CustomerContractChoice }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetNewPage extends NewAsset {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly activityLog = inject(MobileActivityLogAPIService);
  private readonly loadingService = inject(LoadingService);
  private readonly networkService = inject(NetworkService);
  private readonly newProjectAssetsService = inject(NewProjectAssetsService);

  protected readonly actions = Object.entries(ACTIONS) as [AssetAction, string][];

  private readonly costCenterID = this.navParamsService.get<number>('costCenterID');
  /** The arrays of the list page. What is added to them here is shown there. */
  private readonly costCenterAssets = this.navParamsService.get<ListedAsset[]>('costCenterAssets');
  private readonly assets = this.navParamsService.get<ListedAsset[]>('assets');

  /** The asset that was saved last. */
  private asset!: ListedAsset;

  protected async save(): Promise<boolean> {
    const asset = this.createNewAssetDepartmentObject();
    if (!(await this.create(asset, this.id))) return false;
    this.asset = this.getAssetDetailObject(asset);
    this.costCenterAssets.push(this.asset);
    this.assets.push(this.asset);
    sortAssets(this.assets);
    return true;
  }

  protected async openTest(): Promise<void> {
    const { projectInfo, costCenterAssets: assets, assets: allAssets, asset, costCenterID: departmentID } = this;
    this.navParamsService.navParams = { projectInfo, assets, allAssets, asset, departmentID };
    await this.navController.navigateForward('/asset-test');
  }

  protected getNextWalkOrder(): number {
    return walkOrderofLastAsset(this.assets);
  }

  protected override resetContract(): void {
    this.contractChoice.undo();
  }

  private async create(asset: EditedAsset, messageId: string): Promise<boolean> {
    const { projectInfo, costCenterID } = this;
    if (!(await firstValueFrom(this.networkService.isOnline$)))
      return this.newProjectAssetsService.createLater(projectInfo, costCenterID, asset, messageId);

    await this.loadingService.present({ content: this.translate.instant('Creating Asset..') });
    try {
      await this.newProjectAssetsService.createNow(projectInfo, costCenterID, asset, messageId);
      void this.activityLog.submitMobileActivityLog('create_asset', 'SE');
      return true;
    } catch (failure) {
      await this.loadingService.dismiss();
      // The second try has the same message id: by that the server knows the asset if only its answer got lost.
      if (await this.isTriedAgain(failureText(failure))) return await this.create(asset, messageId);
      await this.navController.pop();
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async isTriedAgain(header: string): Promise<boolean> {
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      cssClass: 'warning',
      header: header || this.translate.instant('Unknow error occured'),
      subHeader: this.translate.instant('Would you like to try again?'),
      backdropDismiss: false,
      buttons: [
        { text: 'Try Again ?', role: 'retry' },
        { text: 'Discard ?', role: 'discard' },
      ],
    });
    await sheet.present();
    return (await sheet.onDidDismiss()).role === 'retry';
  }

  /** The new asset in the form in which the record of the project holds it. */
  private createNewAssetDepartmentObject(): EditedAsset {
    const { assetType, contractChoice, serviceLevelID, startDate, autoAddServiceLevels } = this;
    const { id: contractId, name: contractName } = contractChoice.contract;
    return {
      tarVEXId: 0,
      id: this.id,
      costcenterId: this.costCenterID,
      assetTypeID: assetType!.tarVEXId!,
      testReading: mapTestReadings(assetType!),
      failurePoints: [],
      notes: '',
      testResult: null,
      projectLastDate: '',
      hasEdit: true,
      addToDep: true,
      customFields: this.getCustomFields(),
      displayOrder: this.getWalkOrder(),
      serviceLevelID,
      startDate,
      autoAddServiceLevels,
      contractId,
      contractName,
    };
  }

  /** The new asset in the form in which the list shows it. */
  private getAssetDetailObject(asset: EditedAsset): ListedAsset {
    const { customFields = [], displayOrder = null } = asset;
    const type = new AssetType(structuredClone(this.assetType));
    for (const [at, field] of type.customFields.entries())
      field['fieldValue'] = shownValue(field, customFields[at]['fieldValue']);
    const level = type.serviceLevels.find(({ serviceLevelID }) => serviceLevelID === asset.serviceLevelID);
    return {
      ...asset,
      // The asset is on the cost centre by now, so a test must not add it again.
      addToDep: false,
      walkOrder: displayOrder,
      fields: getLocationAssetCustomFields(customFields),
      removed: 0,
      assetType: type,
      assetTypeName: type.name,
      serviceLevelName: level?.['serviceLevelName'] ?? this.translate.instant('No service level due'),
      contractId: asset.contractId ?? 0,
      contractName: asset.contractName ?? '',
    };
  }
}
