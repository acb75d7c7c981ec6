import { Injectable, inject } from '@angular/core';
import { SalesProject } from '../../areas/sales/sales-project';
import { SalesProjectDownloadService } from '../../areas/sales/sales-project-download.service';
import { ScheduleBlockTSService } from '../../areas/time/schedule-block-ts.service';
import { LogService } from '../../base/basics/log.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';

/** What one company has for the technician on some days. */
export interface AgendaAnswer {
  Projects?: ServerRecord[] | null;
  Quotes?: ServerRecord[] | null;
  Schedules?: ServerRecord[] | null;
  ActivitySchedules?: ServerRecord[] | null;
  /** The job or quote that time is being recorded for, if the request named it. */
  updatedJob?: ServerRecord | null;
}

@Injectable({ providedIn: 'root' })
export class AgendaTSAPIService {
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly log = inject(LogService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly userService = inject(UserService);

  async downloadServiceAgenda(date: string): Promise<(AgendaAnswer | null)[]> {
    const project = (await this.scheduleBlockTSService.getDbData())?.projectInfo;
    const isAskedFor = project?.['tarVEXId'] && !project['isActivity'];
    return this.download(
      { date },
      isAskedFor ? { updateJob: project['tarVEXId'], updateProjectType: !!project['isQuote'] } : {},
    );
  }

  /** Downloads the agenda of several days, both dates included. */
  downloadWeekData(startDate: string, endDate: string): Promise<(AgendaAnswer | null)[]> {
    return this.download({ startDate, endDate });
  }

  /** A quote with all that Service edits. Undefined if it can't be had: the caller goes on with the one it shows. */
  async downloadQuote(companyId: number, quoteId: number): Promise<SalesProject | undefined> {
    try {
      const appVersion = await this.userService.getAppVersion();
      const { downloadImages } = await this.userService.getDownloadImages();
      const images = downloadImages ? '&loadAttachments=true' : '';
      const record = await this.api.get<ServerRecord | null>(
        `companies/${companyId}/quotes/${quoteId}?module=QS&appVersion=${appVersion}${images}`,
      );
      return record ? await this.projectDownload.read(record, true) : undefined;
    } catch (error) {
      if (this.errors.isExpiredSession(error)) throw error;
      this.log.err('downloading quote in service module quotes', error);
      return undefined;
    }
  }

  /** One answer for each company, null if it is empty. Throws if any company fails. */
  private async download(
    days: Record<string, string>,
    running: Record<string, number | boolean> = {},
  ): Promise<(AgendaAnswer | null)[]> {
    const answers = await this.assignedDataAPIService.getAnswers({
      type: 'serviceAgenda',
      scope: this.api.COMPANY_SHARED_GET_ALL,
      query: {
        ...days,
        module: await this.userService.getCurrentModule('TS'),
        appVersion: (await this.userService.getAppVersion()) ?? '',
        ...running,
      },
      needsAll: true,
    });
    return answers.map(records => records?.[0] ?? null);
  }
}
