import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../environments/environment';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { ConfigService } from '../../base/server/config.service';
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

/** A job or quote as the server finds it. Those of this device are whole ones, and an activity has a name alone. */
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

/** The server has more where a page of its answer is full. */
const FOUND_A_PAGE = 20;

/** Finds jobs, quotes and activities. Provided by the page that shows them. */
@Injectable()
export class ProjectSearch {
  private readonly activitiesService = inject(ActivitiesService);
  private readonly api = inject(APIService);
  private readonly configService = inject(ConfigService);
  private readonly jobsService = inject(JobsService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly quotesService = inject(QuotesService);
  private readonly searchJobsService = inject(SearchJobsService);
  private readonly searchQuotesService = inject(SearchQuotesService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  kind: ProjectKind = 'job';
  companyId = 0;
  module = 'TS';
  /** For jobs alone. */
  filters: ProjectFilters | null = null;

  searchTerm = '';
  results: FoundProject[] = [];
  /** Until the first answer, too. */
  isLoading = true;
  /** The results are what this device holds. */
  isLocal = false;
  hasMore = false;

  private pageNo = 1;
  /** All that this device holds of the company, once it was needed, and what of it was found. */
  private stored?: Promise<FoundProject[]>;
  private matches: FoundProject[] = [];
  /** The answer that is waited for. Any other comes too late. */
  private awaited?: object;
  private typing?: ReturnType<typeof setTimeout>;

  /** For every change of the text. The server is asked once the technician pauses. */
  type(term: string): void {
    this.stop();
    const isOnServer = this.isOnServer();
    if (this.isLocal || !isOnServer) void this.searchLocally(term);
    if (isOnServer) this.typing = setTimeout(() => void this.search(term), environment.FORMS_DEBOUNCE_DELAY);
  }

  async search(term = this.searchTerm): Promise<void> {
    this.stop();
    if (!this.isOnServer()) return this.searchLocally(term);
    this.searchTerm = term;
    this.pageNo = 1;
    // What this device holds stays until the server answers.
    if (!this.isLocal) this.results = [];
    await this.askServer();
  }

  async showMore(): Promise<void> {
    if (this.isLocal) this.showMatches(this.results.length + environment.INFINITE_SCROLLING_SIZE);
    else await this.askServer();
  }

  /** Whether another company has others. */
  async isOfCompany(): Promise<boolean> {
    return this.companyId > 0 && !(this.kind === 'activity' && (await this.configService.isSharedDefaults()));
  }

  async selectCompany(companyId: number): Promise<void> {
    this.companyId = companyId;
    this.stored = undefined;
    this.results = [];
    await this.search('');
  }

  /** What is typed or asked for no longer counts. */
  stop(): void {
    clearTimeout(this.typing);
    this.awaited = undefined;
  }

  /** A result with all that belongs to it. Nothing where that can't be had now, as the technician has been told. */
  async getProject(found: FoundProject): Promise<ProjectTS | Activity | undefined> {
    if (found instanceof Activity) return found;
    if (found instanceof ProjectTS) return this.isOnServer() ? this.copyProject(found) : found;
    if (!(await this.isOnline())) {
      void this.networkService.showOfflineToast();
      // Shows what can be opened without a network.
      await this.search();
      return undefined;
    }
    const isQuote = this.kind === 'quote';
    const content = this.translate.instant(isQuote ? 'Loading quote...' : 'Loading job...');
    await this.loadingService.present({ content });
    try {
      const { companyId, module } = this;
      const project = await this.projectsAPI.downloadProject(companyId, found.tarVEXId!, isQuote, module);
      if (!project) return undefined;
      if (!isQuote) await this.searchJobsService.saveProjectIfNotExists([project as Job]);
      return await this.copyProject(project);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /** Whether the office's server finds them; this device holds all others. */
  private isOnServer(): boolean {
    return this.kind === 'job' || (this.kind === 'quote' && this.module === 'SE');
  }

  private isOnline(): Promise<boolean> {
    return firstValueFrom(this.networkService.isOnline$);
  }

  private async askServer(): Promise<void> {
    const awaited = (this.awaited = {});
    if (!(await this.isOnline())) return this.searchLocally(this.searchTerm);
    this.isLoading = true;
    try {
      const found = await this.api.get<FoundProject[]>(this.getRoute());
      if (awaited !== this.awaited) return;
      this.showAnswer(found);
    } catch (error) {
      if (awaited !== this.awaited) return;
      this.logService.err('The server found no jobs or quotes', error);
      await this.searchLocally(this.searchTerm);
    }
  }

  private showAnswer(found: FoundProject[]): void {
    this.results = this.pageNo > 1 ? [...this.results, ...found] : found;
    this.isLocal = false;
    this.isLoading = false;
    this.hasMore = found.length === FOUND_A_PAGE;
    if (found.length) this.pageNo++;
    else if (!this.searchTerm)
      void this.toastService.presentToast(
        this.translate.instant(this.kind === 'quote' ? 'No quotes found.' : 'No jobs found.'),
      );
  }

  private getRoute(): string {
    const { companyId, searchTerm, pageNo, module, filters } = this;
    const query: Record<string, unknown> = {
      search: encodeURIComponent(searchTerm),
      loadPage: pageNo,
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

  private async searchLocally(term: string): Promise<void> {
    const awaited = (this.awaited = {});
    this.searchTerm = term;
    // At once: whoever types meanwhile goes on here.
    this.isLocal = true;
    const text = term.trim().toLowerCase();
    const stored = await (this.stored ??= this.getStored());
    if (awaited !== this.awaited) return;
    this.matches = text ? stored.filter(project => textsOf(project).some(known => known.includes(text))) : stored;
    this.showMatches(environment.INFINITE_SCROLLING_SIZE);
    this.isLoading = false;
  }

  private showMatches(count: number): void {
    this.results = this.matches.slice(0, count);
    this.hasMore = this.results.length < this.matches.length;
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

/** What a search looks through. */
const textsOf = ({ name, customerName, siteName, siteAddress, jobName, tarVEXId }: FoundProject) =>
  (name === undefined ? [customerName, siteName, siteAddress, jobName, String(tarVEXId)] : [name]).map(
    text => text?.toLowerCase() ?? '',
  );
