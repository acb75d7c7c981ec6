import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { UserError } from '../../base/basics/user-error';
import { NetworkService } from '../../base/device/network.service';
import { ServerRecord } from '../../base/store/server-record';
import { SetupService } from '../company/setup.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { QuotesService } from '../projects/quotes.service';
import { SCHEDULE_QUOTE_TYPE, Schedule } from './schedule';

/** Jobs and quotes that are scheduled but not on this device, because the download of their list failed. */
@Injectable({ providedIn: 'root' })
export class MissingProjectsService {
  private readonly jobsService = inject(JobsService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly quotesService = inject(QuotesService);
  private readonly setupService = inject(SetupService);
  private readonly translate = inject(TranslateService);

  /** A stand-in for a missing job or quote, made of what its schedule knows. It has no cost centres. */
  async describe({ projectId, scheduleType, projectInfo }: Schedule): Promise<Job | Quote> {
    const isQuote = scheduleType === SCHEDULE_QUOTE_TYPE;
    return Object.assign(isQuote ? new Quote() : new Job(), {
      tarVEXId: projectId,
      isQuote,
      companyId: projectInfo?.companyId ?? (await this.setupService.getDefaultCompanyId()),
      customerName: projectInfo?.customerName ?? '',
    });
  }

  /** The job or quote as it is stored now, or else `record`, the copy that a recording or an open card has of it. */
  async getStored(record: ServerRecord): Promise<ProjectTS> {
    const project = this.jobsService.getProjectInfo(record);
    if (record['isActivity']) return Object.assign(project, { isActivity: true });
    return (await this.projectTables.for(project).reloadProjectFromDB(project)) ?? project;
  }

  /**
   * Gives the whole job or quote. If it is missing, it is downloaded and stored. Fails if that isn't possible now, for
   * example without a signal.
   */
  async complete(project: ProjectTS): Promise<ProjectTS> {
    if (project.getCostCenters().length) return project;
    if (!(await firstValueFrom(this.networkService.isOnline$)))
      throw new UserError(translatable('This is not on your device yet. Please open it again once you are online.'));
    const content = this.translate.instant(project.isQuote ? 'Loading quote...' : 'Loading job...');
    await this.loadingService.present({ content });
    try {
      return await this.download(project);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /** A schedule doesn't say to which company its job belongs, so one company after the other is asked. */
  private async download(project: ProjectTS): Promise<ProjectTS> {
    const others = (await this.setupService.getMulticompanyList()) ?? [];
    for (const companyId of new Set([project.companyId, ...others.map(({ id }) => id)])) {
      const wanted = Object.assign(project, { companyId });
      try {
        const found = await (project.isQuote
          ? this.quotesService.updateServiceQuote(wanted as Quote)
          : this.jobsService.updateServiceJob(wanted as Job));
        if (found) return found;
      } catch (error) {
        this.logService.err(`Project ${project.tarVEXId} of company ${companyId} can't be loaded`, error);
      }
    }
    throw new Error(`Project ${project.tarVEXId} can't be loaded`);
  }
}
