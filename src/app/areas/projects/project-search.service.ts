import { Injectable, inject } from '@angular/core';
import { translatable } from '../../base/basics/translatable';
import { APIService } from '../../base/server/api.service';
import { ConfigService } from '../../base/server/config.service';
import { RecordSearch } from '../../base/server/record-search';
import { ActivitiesService } from './activities.service';
import { Activity } from './activity';
import { Job } from './job';
import { JobsService } from './jobs.service';
import { ProjectFilters } from './project-filters.service';
import { ProjectTS } from './project-ts';
import { Quote } from './quote';
import { QuotesService } from './quotes.service';
import { SearchJobsService } from './search-jobs.service';
import { SearchQuotesService } from './search-quotes.service';
import { TimesheetProjectsAPIService } from './timesheet-projects-api.service';

export type ProjectKind = 'job' | 'quote' | 'activity';

/**
 * A result of the search. The server sends only these fields. What is found on this device is a whole `Job`, `Quote` or
 * `Activity`.
 */
export interface FoundProject {
  tarVEXId: number | null;
  customerName?: string;
  jobName?: string;
  siteName?: string;
  siteAddress?: string;
  dueDate?: string | null;
  stage?: number | null;
  name?: string;
}

/** Finds jobs, quotes and activities. Provided by the page that shows them. */
@Injectable()
export class ProjectSearch extends RecordSearch<FoundProject> {
  private readonly activitiesService = inject(ActivitiesService);
  private readonly api = inject(APIService);
  private readonly configService = inject(ConfigService);
  private readonly jobsService = inject(JobsService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly quotesService = inject(QuotesService);
  private readonly searchJobsService = inject(SearchJobsService);
  private readonly searchQuotesService = inject(SearchQuotesService);

  kind: ProjectKind = 'job';
  companyId = 0;
  module = 'TS';
  /** The filters of a search for jobs. Other searches have none. */
  filters: ProjectFilters | null = null;

  /** The jobs, quotes or activities of the company on this device, read when they are first needed. */
  private stored?: Promise<FoundProject[]>;

  /** Whether the results depend on the chosen company. */
  async isOfCompany(): Promise<boolean> {
    return this.companyId > 0 && !(this.kind === 'activity' && (await this.configService.isSharedDefaults()));
  }

  async selectCompany(companyId: number): Promise<void> {
    this.companyId = companyId;
    this.stored = undefined;
    this.results = [];
    await this.search('');
  }

  /** The whole job, quote or activity behind a result, unless it can't be loaded now. */
  async getProject(found: FoundProject): Promise<ProjectTS | Activity | undefined> {
    if (found instanceof Activity) return found;
    if (found instanceof ProjectTS) return this.isOnServer() ? this.copyProject(found) : found;
    const isQuote = this.kind === 'quote';
    return this.download(this.translate.instant(isQuote ? 'Loading quote...' : 'Loading job...'), async () => {
      const { companyId, module } = this;
      const project = await this.projectsAPI.downloadProject(companyId, found.tarVEXId!, isQuote, module);
      if (!project) return undefined;
      if (!isQuote) await this.searchJobsService.saveProjectIfNotExists([project as Job]);
      return this.copyProject(project);
    });
  }

  protected override isOnServer(): boolean {
    return this.kind === 'job' || (this.kind === 'quote' && this.module === 'SE');
  }

  protected findOnServer(term: string, page: number): Promise<FoundProject[]> {
    return this.api.get(this.getRoute(term, page));
  }

  protected async findStored(term: string, from: number, count: number): Promise<FoundProject[]> {
    const text = term.toLowerCase();
    const stored = await (this.stored ??= this.getStored());
    const matches = text ? stored.filter(project => textsOf(project).some(known => known.includes(text))) : stored;
    return matches.slice(from, from + count);
  }

  protected tellNone(): void {
    if (this.searchTerm) return;
    this.tell(this.kind === 'quote' ? translatable('No quotes found.') : translatable('No jobs found.'));
  }

  private getRoute(term: string, page: number): string {
    const { companyId, module, filters } = this;
    const query: Record<string, unknown> = {
      search: encodeURIComponent(term),
      loadPage: page,
      module,
      showCompleted: filters?.includeCompleted ?? true,
    };
    if (this.kind === 'quote') query['quotes'] = true;
    else if (filters) {
      const { showAssigned, showScheduled, fromDate, toDate, zone, orderBy } = filters;
      Object.assign(query, { showAssigned, showScheduled, fromDate, toDate, zoneID: zone, orderBy });
    }
    const parameters = Object.entries(query).map(([name, value]) => `${name}=${value}`);
    return `companies/${companyId}/searchJobs/?${parameters.join('&')}`;
  }

  private async getStored(): Promise<FoundProject[]> {
    const { kind, companyId } = this;
    const options = (await this.isOfCompany()) ? { filters: { companyId } } : {};
    try {
      if (kind === 'activity') return await this.activitiesService.getActivitiesByCompanyId(options);
      return await (kind === 'quote' ? this.searchQuotesService.get(options) : this.searchJobsService.get(options));
    } catch (error) {
      this.logService.err('getJobsQuotes() job quotes dbService.get() ', error);
      return [];
    }
  }

  private copyProject(project: ProjectTS): Promise<ProjectTS> {
    return project.isQuote
      ? this.quotesService.copyProject(project as Quote)
      : this.jobsService.copyProject(project as Job);
  }
}

/** The texts of a project in which the search looks for its term. */
const textsOf = ({ name, customerName, siteName, siteAddress, jobName, tarVEXId }: FoundProject) =>
  (name === undefined ? [customerName, siteName, siteAddress, jobName, String(tarVEXId)] : [name]).map(
    text => text?.toLowerCase() ?? '',
  );
