import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { CostCenterAssetsAPIService } from '../../areas/assets/costcenter-assets-api.service';
import { ActivitiesService } from '../../areas/projects/activities.service';
import { Job } from '../../areas/projects/job';
import { JobsService } from '../../areas/projects/jobs.service';
import { ProjectTS } from '../../areas/projects/project-ts';
import { Quote } from '../../areas/projects/quote';
import { QuotesService } from '../../areas/projects/quotes.service';
import { TimesheetProjectsService } from '../../areas/projects/timesheet-projects.service';
import { SCHEDULE_ACTIVITY, Schedule } from '../../areas/time/schedule';
import { SchedulesDbService } from '../../areas/time/schedules-db.service';
import { formatDate, readDate, readDateAs } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { NetworkService } from '../../base/device/network.service';
import { LastRefreshDateService } from '../../base/server/last-refresh-date.service';
import { UserAPIService } from '../../base/server/user-api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { ModelClass } from '../../base/store/table-types';
import { AgendaAPIService } from './agenda-api.service';
import { AgendaAnswer, AgendaTSAPIService } from './agenda-ts-api.service';
import { SetupDownloadService } from './setup-download.service';
import { TableDownloadsService } from './table-downloads.service';

/** The first and the last day that an agenda was asked for, and when it was asked. */
interface Asked {
  first: string;
  last: string;
  askedAt: number;
}

/** Keeps the jobs, quotes and schedules of a day or a week in step with the server. */
@Injectable({ providedIn: 'root' })
export class AgendaRefreshService {
  private readonly activitiesService = inject(ActivitiesService);
  private readonly agendaAPIService = inject(AgendaAPIService);
  private readonly agendaTSAPIService = inject(AgendaTSAPIService);
  private readonly costCenterAssetsAPI = inject(CostCenterAssetsAPIService);
  private readonly jobsService = inject(JobsService);
  private readonly lastRefreshDateService = inject(LastRefreshDateService);
  private readonly log = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly quotesService = inject(QuotesService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly tableDownloads = inject(TableDownloadsService);
  private readonly translate = inject(TranslateService);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  /** Set by the pages while they show a job or quote from an agenda: nothing is written meanwhile. */
  isAnyJobCardOpened = false;

  /** True while downloaded data is being written. The pages open no card then. */
  updatingInfo = false;

  private isRefreshRunning = false;

  /** The running refreshes of days and of weeks. */
  private readonly underWay = new Set<Promise<unknown>>();

  /**
   * Refreshes a day. False without a network. Undefined while a day is already being refreshed, or if the module was
   * never downloaded. Throws if the server fails.
   */
  async updateServiceSchedule(date: string, updatesSales = false, isTimesheet = false): Promise<boolean | undefined> {
    if (this.isRefreshRunning) return undefined;
    this.isRefreshRunning = true;
    try {
      return await this.follow(this.refreshDay(date, updatesSales, isTimesheet));
    } catch (error) {
      this.log.err('updateServiceSchedule() agendaTsAPIService.downloadServiceAgenda()', error);
      throw error;
    } finally {
      this.isRefreshRunning = false;
    }
  }

  /** Refreshes a day once all running refreshes have ended. Those may have asked too early, or for other days. */
  async updateInTurn(date: string, updatesSales: boolean, isTimesheet: boolean): Promise<boolean | undefined> {
    while (this.isRefreshRunning || this.underWay.size) await Promise.allSettled(this.underWay);
    return this.updateServiceSchedule(date, updatesSales, isTimesheet);
  }

  updateWeekAgendaInfo(first: string, last: string): Promise<void> {
    return this.follow(this.refreshWeek(first, last));
  }

  /** The text that tells when a page was last refreshed. `lastRefresh` is a date of `LastRefreshDateService`. */
  async getLastUpdatedRefreshDateTime(lastRefresh: string | null, selectedDate: string): Promise<string | undefined> {
    if (!lastRefresh) return undefined;
    const refreshed = readDateAs(lastRefresh.slice(0, 25), 'DD MMM YYYY HH:mm:ss');
    const today = readDate().format('DD MMM');
    const isToday = [refreshed, readDate(selectedDate)].every(date => date.format('DD MMM') === today);
    const time = refreshed.format(await this.userService.getTimeFormat());
    return `${this.translate.instant('Updated')}: ${isToday ? '' : `${refreshed.format('DD MMM')} `}${time}`;
  }

  private follow<T>(refresh: Promise<T>): Promise<T> {
    this.underWay.add(refresh);
    return refresh.finally(() => this.underWay.delete(refresh));
  }

  private async refreshWeek(first: string, last: string): Promise<void> {
    const askedAt = performance.now();
    const answers = await this.agendaTSAPIService.downloadWeekData(first, last);
    await this.store(answers, { first, last, askedAt });
  }

  private async refreshDay(date: string, updatesSales: boolean, isTimesheet: boolean): Promise<boolean | undefined> {
    if (!(await this.isDownloaded(isTimesheet))) return undefined;
    if (!date || !(await firstValueFrom(this.networkService.isOnline$))) return false;
    await this.userAPIService.updateCurrentUser();
    const askedAt = performance.now();
    const answers = await this.agendaTSAPIService.downloadServiceAgenda(date);
    const hasProjects = await this.store(answers, { first: date, last: date, askedAt }, isTimesheet);
    if (hasProjects && updatesSales)
      this.agendaAPIService.downloadAgenda().catch(error => this.log.err('updateSalesModuleQuotes()', error));
    return true;
  }

  /**
   * Whether the module was downloaded, even if one of its lists failed. Its refresh date wouldn't tell, because such a
   * download sets none.
   */
  private async isDownloaded(isTimesheet: boolean): Promise<boolean> {
    const downloaded = await this.setupDownloadService.get();
    return !!downloaded?.[isTimesheet ? 'isTimesheetDownloaded' : 'isServiceDownloaded'];
  }

  /**
   * Stores the answers, and tells whether they had any jobs or quotes. If a step fails, the date of the last refresh
   * stays, and the next refresh makes up for it.
   */
  private async store(sent: (AgendaAnswer | null)[], asked: Asked, isTimesheet = true): Promise<boolean> {
    const answers = sent.filter(answer => answer !== null);
    if (!answers.length || this.updatingInfo) return false;
    // If a company's answer is empty, work that isn't listed may still exist. Without dates, none is removed.
    const days = answers.length < sent.length ? { ...asked, first: '', last: '' } : asked;
    const running = answers.flatMap(({ updatedJob }) => updatedJob ?? []);
    const listed = (name: Exclude<keyof AgendaAnswer, 'updatedJob'>) =>
      answers.flatMap(answer => answer[name] ?? []).filter(Boolean);
    const jobs = unique([...running.filter(({ IsQuote }) => !IsQuote), ...listed('Projects')]);
    const quotes = unique([...running.filter(({ IsQuote }) => IsQuote), ...listed('Quotes')]);
    // Companies that share their activities all send the same ones, so duplicates are left out.
    const schedules = unique([...listed('ActivitySchedules'), ...listed('Schedules')]).map(record =>
      fromServer(Schedule, record),
    );
    let isComplete = true;
    const added: ProjectTS[] = [];
    const steps = [
      async () => added.push(...(await this.updateProjects(this.jobsService, Job, jobs, days))),
      async () => added.push(...(await this.updateProjects(this.quotesService, Quote, quotes, days))),
      () => this.schedulesDbService.replaceDays(schedules, days.first, days.last, days.askedAt),
      () => this.downloadNewActivities(schedules),
      async () => {
        if (isComplete) await this.lastRefreshDateService.setServiceRefreshDate();
      },
    ];
    const { logouts } = this.userService;
    this.updatingInfo = true;
    try {
      for (const step of steps) {
        // Stops if the technician has opened a card or logged out during the last step.
        if (this.isAnyJobCardOpened || !(await this.isDownloaded(isTimesheet))) return false;
        if (this.userService.logouts !== logouts) return false;
        await step().catch(error => {
          this.log.err('updateLocalAgendaDB()', error);
          isComplete = false;
        });
      }
    } finally {
      this.updatingInfo = false;
      // The assets are only downloaded if the days include today or a later one. Nobody needs them for past days.
      if (asked.last >= formatDate()) void this.downloadAssets(added);
    }
    return jobs.length + quotes.length > 0;
  }

  /** Stores the jobs or quotes of an answer, and returns those that the phone didn't have. */
  private async updateProjects<T extends ProjectTS>(
    table: TimesheetProjectsService<T>,
    model: ModelClass<T>,
    records: ServerRecord[],
    { first, last, askedAt }: Asked,
  ): Promise<T[]> {
    const listed: number[] = records.map(({ Id }) => Id);
    const tarVEXId = await table.getIdsNotExists(listed);
    const today = formatDate();
    if (first <= today && today <= last) await table.clearDueDates(today, listed, askedAt);
    await table.updateAPIData(records, true, model, askedAt);
    return table.get({ findIn: { tarVEXId } });
  }

  /** Downloads the assets of new work, which may be opened without a signal. Only Service has pages for them. */
  private async downloadAssets(projects: ProjectTS[]): Promise<void> {
    for (const { companyId, tarVEXId, isQuote } of projects) {
      // Stops if the signal has gone or the technician has logged out during the last download.
      const isOnline = await firstValueFrom(this.networkService.isOnline$);
      if (!isOnline || !(await this.setupDownloadService.getIsServiceDownloaded())) return;
      await this.costCenterAssetsAPI.downloadCostCenterAssetsByCostCenterID(companyId ?? 0, tarVEXId!, isQuote, 0);
    }
  }

  private async downloadNewActivities(schedules: Schedule[]): Promise<void> {
    const ids = schedules.flatMap(({ scheduleType, associatedId, deletedActivity }) =>
      scheduleType === SCHEDULE_ACTIVITY && associatedId && !deletedActivity ? associatedId : [],
    );
    if (!ids.length || !(await this.activitiesService.getIdsNotExists(ids)).length) return;
    this.log.log('downloadNewActivities() is called and downloading activities');
    await this.tableDownloads.downloadActivities(false).catch(error => this.log.err('downloadNewActivities()', error));
  }
}

/** Schedules of a job and of a quote may have the same id. */
const unique = (records: ServerRecord[]) => [
  ...new Map(records.map(record => [[record['Id'], record['ScheduleType']].join(), record])).values(),
];
