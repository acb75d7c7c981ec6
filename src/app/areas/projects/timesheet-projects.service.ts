import { inject } from '@angular/core';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { ProjectAsset } from './project-asset';
import { ProjectTS } from './project-ts';
import { TimesheetProjectsAPIService } from './timesheet-projects-api.service';
import { UnsentWorkService } from './unsent-work.service';

/** The server's id of an asset that was made on this device, beside the local id by which it was known. */
export interface AssetId {
  ID: string;
  tarVEXID: number;
}

/**
 * The jobs or the quotes that a technician works on. Refreshes leave a project alone while it is a draft, so that
 * nothing is lost that the server doesn't know yet.
 */
export abstract class TimesheetProjectsService<T extends ProjectTS> extends TableService<T> {
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly unsentWork = inject(UnsentWorkService);

  /** The `messageType` of queued messages about these projects. */
  protected abstract readonly PROJECT_TYPE: 'Job' | 'Quote';

  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: true },
    { colName: 'dueDate', type: 'string', isIndex: true },
    { colName: 'siteId', type: 'int', isIndex: false },
  ];

  /** The project of the open card, and its assets with changes that are not saved yet. */
  projectInfo?: T;
  tempData?: { assets?: ProjectAsset[] | null };

  override getIsDraft(): boolean {
    return true;
  }

  /**
   * The ids of stored projects with messages that are still to be sent. A project that an expired session has cleared
   * is not among them, so that it is downloaded again.
   */
  override async getApiTarvexIds(): Promise<number[]> {
    const messages = await this.unsentWork.getProjectMessages({ messageType: this.PROJECT_TYPE });
    return this.getTarvexIds({ findIn: { tarVEXId: messages.flatMap(({ projectId }) => projectId ?? []) } });
  }

  saveProject(project: T): Promise<void> {
    return this.updateRecordByTarvexId(project);
  }

  reloadProjectFromDB({ tarVEXId }: T): Promise<T | undefined> {
    return this.getBytarVEXId(tarVEXId!);
  }

  /** Stores the project if the table lacks it. */
  checkAndSave(project: T): Promise<void> {
    return this.storeMissing([project]);
  }

  /**
   * Gives the project to work on: the stored one if it is a draft, because it holds what the technician did. Otherwise
   * the given one.
   */
  async copyProject(project: T): Promise<T> {
    try {
      const stored = await this.reloadProjectFromDB(project);
      if (stored?.draft) return stored;
      if (!stored) await this.checkAndSave(project);
    } catch (error) {
      this.logService.err(`copyProject() getBytarVEXId() projectID: ${project.tarVEXId}`, error);
    }
    return project;
  }

  /** Copies the mobile status logs of a cost centre to the stored project, except those that it has already. */
  async updateMobileStatusLogs(project?: T, costCenterId?: number | null): Promise<boolean> {
    if (!project) this.logService.log(`${this.DB_KEY} updateMobileStatusLogs() project information missing`);
    if (!project || !costCenterId) return false;
    const logs = project.getCostCenterById(costCenterId)?.mobileStatusLogs ?? [];
    const changed = await this.changeStored(byId(project), stored => {
      const known = stored.getCostCenterById(costCenterId)?.mobileStatusLogs;
      const isKnown = ({ date, statusId }: (typeof logs)[0]) =>
        known?.some(log => log.date === date && log.statusId === statusId);
      known?.push(...logs.filter(log => !isKnown(log)));
      stored.draft = true;
    });
    return changed.length > 0;
  }

  /**
   * Stores the assets of one cost centre and `draft`, but nothing else of the project. Fails if the device can't store
   * them.
   */
  async saveOnlyAssetsToLocalDB(project: ProjectTS, costCenterId: number, draft = true): Promise<void> {
    const source = project.getCostCenterById(costCenterId);
    await this.changeStored(byId(project), stored => {
      const costCenter = stored.getCostCenterById(costCenterId);
      if (!source || !costCenter) return;
      costCenter.assets = source.assets;
      stored.draft = draft;
    });
  }

  /** Copies the materials and labour of the given project to the stored one. */
  async updateCostcenterMaterials(project: T): Promise<void> {
    await this.changeStored(byId(project), stored => {
      for (const costCenter of stored.getCostCenters()) {
        const { materials, stockMaterials, labour } = project.getCostCenterById(costCenter.tarVEXId) ?? costCenter;
        Object.assign(costCenter, { materials, stockMaterials, labour });
      }
    });
  }

  /**
   * Clears the due date of projects that are no longer listed for this day. Drafts keep it, and so do projects that
   * were written since the list was asked for.
   */
  clearDueDates(dueDate: string, listed: number[], askedAt: number): Promise<void> {
    return this.inTurn(async () => {
      const kept = new Set([...listed, ...this.getWrittenSince(askedAt), ...(await this.getApiTarvexIds())]);
      const due = await this.getRecordsBySqlQuery({ filters: { dueDate, draft: false } });
      const moved = due.filter(({ tarVEXId }) => !kept.has(tarVEXId)).map(record => ({ ...record, dueDate: null }));
      // Written without `applyChanges`. That would count as a newer change, and keep another running download from
      // storing the new due date.
      await this.dbService.write({ rewrites: [{ rows: this.toRows(moved), keys: this.SERVER_KEYS }] });
    });
  }

  /**
   * Takes over the sections and prices of the server, and keeps the assets and mobile statuses of this device. Gives
   * the merged project.
   */
  async updateSections(project: ProjectTS): Promise<ProjectTS> {
    const { sections, projectMembership, totals, closed, orderNo, isOutdated } = project;
    const [changed] = await this.changeStored(byId(project), stored => {
      for (const costCenter of project.getCostCenters()) {
        const { assets, mobileStatusLogs } = stored.getCostCenterById(costCenter.tarVEXId) ?? costCenter;
        Object.assign(costCenter, { assets, mobileStatusLogs });
      }
      Object.assign(stored, { sections, projectMembership, totals, closed, orderNo, isOutdated });
    });
    return changed ?? project;
  }

  updateAssetsID(project: T | undefined, ids: AssetId[], assets = project?.getProjectAssets() ?? []): void {
    for (const { ID, tarVEXID } of ids)
      for (const asset of assets) {
        if (asset.id && asset.id === ID) asset.tarVEXId = tarVEXID;
        if (asset.tarVEXId && asset.tarVEXId === tarVEXID) asset.hasEdit = false;
      }
  }

  /**
   * Drops the changes to assets that the technician has discarded, so that they are not sent with others. Assets that
   * only this device knows are removed.
   */
  forgetAssets(tarVEXId: number, isGivenUp: (asset: ProjectAsset) => boolean): Promise<void> {
    return this.changeAssets(tarVEXId, assets => {
      for (const asset of assets.filter(isGivenUp)) {
        asset.hasEdit = false;
        if (!asset.tarVEXId) assets.splice(assets.indexOf(asset), 1);
      }
    });
  }

  /**
   * Changes the assets of a project wherever this device holds them: in the table, on the open card and in the card's
   * unsaved list.
   */
  async changeAssets(tarVEXId: number, change: (assets: ProjectAsset[]) => void): Promise<void> {
    const changeAll = (project: T) => project.getCostCenters().forEach(({ assets }) => change(assets));
    await this.changeStored({ filters: { tarVEXId } }, changeAll);
    if (this.projectInfo?.tarVEXId !== tarVEXId) return;
    changeAll(this.projectInfo);
    change(this.tempData?.assets ?? []);
  }

  protected async updateStoredAssetsID(projectId: number, ids: AssetId[]): Promise<void> {
    if (!ids.length) return;
    try {
      await this.changeStored({ filters: { tarVEXId: projectId } }, stored => this.updateAssetsID(stored, ids));
    } catch (error) {
      this.logService.err(`updateJobAssetsID() projectID: ${projectId}`, error);
    }
    if (this.projectInfo?.tarVEXId !== projectId) return;
    this.updateAssetsID(this.projectInfo, ids);
    this.updateAssetsID(undefined, ids, this.tempData?.assets ?? []);
  }

  /** Downloads a project that was just made on the server, and stores it. */
  protected async downloadAndStore({ companyId, tarVEXId, isQuote }: T): Promise<T | undefined> {
    const project = (await this.projectsAPI.getProject(companyId, tarVEXId, isQuote)) as T | undefined;
    if (project) await this.updateOrInsertBulkWithTarvexId([project]);
    return project;
  }
}

const byId = ({ tarVEXId }: ProjectTS) => ({ filters: { tarVEXId } });
