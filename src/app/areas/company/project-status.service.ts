import { Injectable, inject } from '@angular/core';
import { EventService } from '../../base/basics/event.service';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { JobsService } from '../projects/jobs.service';
import { MobileStatusLog } from '../projects/mobile-status-log';
import { ProjectTS } from '../projects/project-ts';
import { MobileStatus } from './mobile-status';
import { MobileStatusesService } from './mobile-statuses.service';
import { ProjectStatus } from './project-status';
import { TimesheetConfigService } from './timesheet-config.service';

/** The office's statuses of jobs, and how they follow what the technician does. */
@Injectable({ providedIn: 'root' })
export class ProjectStatusService extends KeptTableService<ProjectStatus> {
  private readonly eventService = inject(EventService);
  private readonly jobsService = inject(JobsService);
  private readonly mobileStatusesService = inject(MobileStatusesService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);

  readonly DB_KEY = 'ProjectStatuses-Sevice';

  createObject(record: ServerRecord): ProjectStatus {
    return new ProjectStatus(record);
  }

  async updateProjectStatus(mobileStatusName: string, project: ProjectTS): Promise<void> {
    const status = await this.mobileStatusesService.findNamed(mobileStatusName, false, project.companyId);
    if (status) await this.setNewJobStatus(status, project);
  }

  /**
   * Gives a job the project status that goes with a mobile status. The job goes back to an earlier status only if
   * `ignoreStatusPriority` is set.
   */
  async setNewJobStatus(mobileStatus: MobileStatus | undefined, project: ProjectTS): Promise<void> {
    const target = mobileStatus?.jobStatusCode;
    if (!target || project.isQuote || !project.isAutoAdjust || target === project.status) return;
    const ignoreStatusPriority =
      mobileStatus.ignoreStatusPriority ??
      (await this.timesheetConfigService.getIgnoreStatusPriority(project.companyId));
    if (ignoreStatusPriority || (await this.isLater(target, project.status)))
      await this.updateJobStatus(project, target, mobileStatus.stage);
  }

  /** Changes the status on this device alone. The server works it out from the log of the mobile status. */
  async updateJobStatus(job: ProjectTS, status: ProjectTS['status'], stage: MobileStatus['stage']): Promise<void> {
    if (!status) return;
    const changes = stage ? { status, stage } : { status };
    Object.assign(job, changes);
    try {
      await this.jobsService.updateBytarVEXId(changes, job.tarVEXId!);
    } catch (error) {
      this.logService.err(`updateJobStatus() jobsService.updateBytarVEXId projectID:${job.tarVEXId}`, error);
    }
  }

  createMessagesForMobileStatuslogs(log: MobileStatusLog): void {
    const { projectId, statusId } = log;
    this.logService.log(
      `DATA SYNC [ProjectStatusService] JobNo: ${projectId} createMessagesForMobileStatuslogs() StatusID :${statusId}`,
    );
    this.eventService.publish('EVENT_API_CREATE_MESSAGE', [{ entityObj: log }]);
  }

  /** Whether a status comes after the current one. Also true if the order of either is unknown. */
  private async isLater(target: number, current: ProjectTS['status']): Promise<boolean> {
    const statuses = await this.loadData();
    const orderOf = (status: ProjectTS['status']) => statuses.find(({ tarVEXId }) => tarVEXId === status)?.displayOrder;
    const [next, now] = [orderOf(target), orderOf(current)];
    return next == null || now == null || next > now;
  }
}
