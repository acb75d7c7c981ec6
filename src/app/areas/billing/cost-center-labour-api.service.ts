import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { APIService } from '../../base/server/api.service';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectTS } from '../projects/project-ts';
import { SalesProject } from '../sales/sales-project';
import { SalesProjectDownloadService } from '../sales/sales-project-download.service';

const NO_CONTENT = 204;

/** Asks the server to bill the hours that were worked on a cost centre. */
@Injectable({ providedIn: 'root' })
export class CostCenterLabourAPIService {
  private readonly api = inject(APIService);
  private readonly logService = inject(LogService);
  private readonly projectDownload = inject(SalesProjectDownloadService);

  /**
   * Whether the job has changed on the server. The page that shows a job of Sales then takes over `project`, and resets
   * this.
   */
  isProjectUpdated = false;
  project?: SalesProject;

  async resolveTime(
    project: ProjectTS | SalesProject,
    sectionId: number,
    { tarVEXId: costCenterId, name }: { tarVEXId: number; name: string },
  ): Promise<boolean> {
    const { companyId, tarVEXId } = project;
    const route = `companies/${companyId}/jobs/${tarVEXId}/sections/${sectionId}/costCenters/${costCenterId}?module=IV`;
    try {
      const { status } = await this.api.patch(route, { Name: name, IsResolve: 1 }, { returnFullResponse: true });
      if (status !== NO_CONTENT) return false;
    } catch (error) {
      this.logService.err(`resolveTime() apiService.patch() URL: ${route}`, error);
      return false;
    }
    if (project instanceof SalesProject) await this.getSalesModuleJob(tarVEXId!, companyId!);
    else this.isProjectUpdated = true;
    return true;
  }

  /** Reads a job of Sales again. If that fails, the page keeps the one that it shows. */
  async getSalesModuleJob(tarVEXId: number, companyId: number): Promise<void> {
    const route = `companies/${companyId}/jobs/${tarVEXId}?module=IV`;
    try {
      this.project = await this.projectDownload.read(await this.api.get<ServerRecord>(route), false);
      this.isProjectUpdated = true;
    } catch (error) {
      this.logService.err(`getSalesModuleJob() apiService.get() URL: ${route}`, error);
    }
  }
}
