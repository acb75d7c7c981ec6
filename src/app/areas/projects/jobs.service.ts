import { Injectable, inject } from '@angular/core';
import { formatDate } from '../../base/basics/dates';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { ActivitiesService } from './activities.service';
import { Activity } from './activity';
import { Job } from './job';
import { ProjectTS } from './project-ts';
import { Quote } from './quote';
import { AssetId, TimesheetProjectsService } from './timesheet-projects.service';

/** The jobs that technicians work on in Timesheet and Service. Those of Sales are in `ProjectsService`. */
@Injectable({ providedIn: 'root' })
export class JobsService extends TimesheetProjectsService<Job> {
  private readonly activitiesService = inject(ActivitiesService);
  private readonly configService = inject(ConfigService);
  private readonly userService = inject(UserService);

  readonly DB_KEY = 'Jobs-TimeSheet';
  protected readonly PROJECT_TYPE = 'Job';

  createObject(record: ServerRecord): Job {
    return new Job(record);
  }

  /** Rebuilds a stored record as the job or quote that it is. */
  getProjectInfo(record: ServerRecord): Job | Quote {
    return record['isQuote'] ? new Quote(record) : new Job(record);
  }

  /**
   * Makes the job that stands for an activity. If the office has deleted the activity, its details come from the
   * schedule.
   */
  async getNewActivityObject(
    activityId?: number | null,
    schedule?: { deletedActivity?: Activity | null },
  ): Promise<Job> {
    const job = Object.assign(new Job(), { isActivity: true });
    if (!activityId) return job;
    const activity = (await this.activitiesService.getActivity(activityId)) ?? schedule?.deletedActivity;
    job.tarVEXId = activityId;
    job.companyId =
      activity && !(await this.configService.isSharedDefaults())
        ? activity.companyId
        : ((await this.userService.getDefaultCompanyID()) ?? null);
    if (activity) {
      job.customerName = activity.name;
      job.activityLabourTypeId = activity.labourTypeId;
    } else this.logService.log('getNewActivityObject() Activity not found associatedId', activityId);
    return job;
  }

  /** The jobs or quotes of the given table that are due on a day. */
  getProjectsByDueDate<T extends ProjectTS>(table: TimesheetProjectsService<T>, date = formatDate()): Promise<T[]> {
    return table.get({ filters: { dueDate: date } });
  }

  updateJobAssetsID({ projectId }: { projectId: number }, ids: AssetId[]): Promise<void> {
    return this.updateStoredAssetsID(projectId, ids);
  }

  updateServiceJob(job: Job): Promise<Job | undefined> {
    return this.downloadAndStore(job);
  }
}
