import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LogService } from '../../base/basics/log.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService, RequestOptions } from '../../base/server/api.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Job } from './job';
import { Quote } from './quote';

/** A time for which a technician is scheduled on a job. */
export interface ScheduledTechnician {
  startTime: string;
  endTime: string;
  sectionName: string;
  costCenterName: string;
}

/** Single jobs and quotes, as technicians work on them. */
@Injectable({ providedIn: 'root' })
export class TimesheetProjectsAPIService {
  private readonly api = inject(APIService);
  private readonly commonService = inject(CommonService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly log = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly userService = inject(UserService);

  /** Gives undefined if the server doesn't send the project, and false without a network. */
  async downloadProject(
    companyId: number,
    projectId: number,
    isQuote: boolean,
    module: string,
  ): Promise<Job | Quote | undefined | false> {
    const knowsQuotes = await this.commonService.isMobileAPIVersionGTE('11.0');
    const isMeant = (project: Job | Quote) => knowsQuotes || !project.isQuote === !isQuote;
    try {
      let project = await this.getProject(companyId, projectId, isQuote, module, knowsQuotes);
      // If the request doesn't name the kind, the answer may be the job that has the quote's number. The second request
      // names it.
      if (project && !isMeant(project)) project = await this.getProject(companyId, projectId, isQuote, module, true);
      if (project && isMeant(project)) return project;
    } catch (error) {
      if (this.errors.isExpiredSession(error)) return undefined;
      this.log.err(`downloadProject() apiService.get URL: companies/${companyId}/projects/${projectId}`, error);
    }
    // Without a network, the failed request has told the technician already.
    if (!(await firstValueFrom(this.networkService.isOnline$))) return false;
    void this.networkService.showOfflineToast();
    return undefined;
  }

  async getProject(
    companyId: number | null,
    projectId: number | null,
    isQuote: boolean,
    module = 'SE',
    namesKind = isQuote,
    options?: RequestOptions,
  ): Promise<Job | Quote | undefined> {
    const appVersion = await this.userService.getAppVersion();
    const kind = namesKind ? `&quotes=${isQuote}` : '';
    const record = await this.api.get<ServerRecord | null>(
      `companies/${companyId}/projects/${projectId}?module=${module}&appVersion=${appVersion}${kind}`,
      options,
    );
    return record ? fromServer<Job | Quote>(isQuote ? Quote : Job, record) : undefined;
  }

  /** Downloads who is scheduled on a job on one day. Each key of `Technicians` ends in the id of an employee. */
  async downloadScheduledProjectTechnicians(
    jobId: number,
    companyId: number,
    date: string,
  ): Promise<{ Technicians: Record<string, ScheduledTechnician[]> }> {
    try {
      return await this.api.get(`companies/${companyId}/projectTechnicians/?module=SE&jobId=${jobId}&date=${date}`);
    } catch (error) {
      this.errors.tell(error);
      throw error;
    }
  }
}
