import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { AssetAPIService } from './asset-api.service';
import { AssetDBService } from './asset-db.service';
import { AssetService, EditedAsset } from './asset.service';

/** Makes assets in the record of a job or quote, where servers before mobile API 19.0 have them. */
@Injectable({ providedIn: 'root' })
export class NewProjectAssetsService {
  private readonly assetAPIService = inject(AssetAPIService);
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetService = inject(AssetService);
  private readonly logService = inject(LogService);
  private readonly projectTables = inject(ProjectTablesService);

  /**
   * Creates an asset on the server at once. Fails unless the server confirms it. Another try with the same message id
   * doesn't create a second one.
   */
  async createNow(project: ProjectTS, costCenterId: number, asset: EditedAsset, messageId: string): Promise<void> {
    const entityObj = this.assetService.createAPIMessage({ ...asset, addToDep: false }, costCenterId, project);
    const answer = await this.assetAPIService.submitAsset(entityObj, project, messageId);
    if (!answer?.[0]?.['tarVEXID']) throw new Error('');
    Object.assign(asset, { tarVEXId: answer[0]['tarVEXID'], addToDep: false, hasEdit: false });
    this.assetService.saveAssetProjectData(asset, project, costCenterId);
    // The server has the asset. If it can't be stored here, the next refresh brings it.
    await this.keep(project, costCenterId, asset).catch(error =>
      this.logService.err('A new asset could not be stored', error),
    );
    this.assetService.publishEventAfterAssetApiRequest();
  }

  /** Queues a new asset. Gives false if that fails, after telling the technician. */
  async createLater(project: ProjectTS, costCenterId: number, asset: EditedAsset, messageId: string): Promise<boolean> {
    this.assetService.saveAssetProjectData(asset, project, costCenterId);
    const isQueued = await this.assetService.submitSingleAsset(project, costCenterId, asset, { messageId });
    if (!isQueued) project.getCostCenterAssets(costCenterId).pop();
    return isQueued;
  }

  private async keep(project: ProjectTS, costCenterId: number, asset: EditedAsset): Promise<void> {
    const { tarVEXId } = asset;
    const record = this.assetService.getNewAssetObject(asset, Number(project.siteId));
    await this.assetDBService.store(Object.assign(record, { tarVEXId }), true);
    await this.projectTables.for(project).saveOnlyAssetsToLocalDB(project, costCenterId, project.draft);
  }
}
