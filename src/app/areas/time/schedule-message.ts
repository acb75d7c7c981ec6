import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, PostMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { UserService } from '../../base/server/user.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule, versionOf } from './schedule';

export const projectOf = ({ projectId, scheduleType }: Schedule): ProjectOfMessage => ({
  projectId,
  messageType: scheduleType === SCHEDULE_QUOTE_TYPE ? 'Quote' : scheduleType === SCHEDULE_JOB_TYPE ? 'Job' : 'Activity',
});

class ScheduleEntity extends entityOf('schedule', Schedule) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    const schedule = configuration.entityObj as Schedule;
    const { projectInfo, projectId, tarVEXId } = schedule;
    this.id = schedule.getKey();
    this.companyId = projectInfo?.companyId ?? 0;
    this.projectId = String(projectId ?? '');
    this.activityId = tarVEXId ?? 0;
  }

  override getProject(): ProjectOfMessage | undefined {
    const schedule = this.getRecord();
    return schedule && projectOf(schedule);
  }

  override getURL(): string {
    const module = this.entityObj['moduleName'] === 'SE' ? 'SE' : 'TS';
    return `/jobCards/?module=${module}&appVersion=${UserService.appVersion}`;
  }
}

/**
 * The time card of a day. The technician's own card replaces the one that the server has. A card for a colleague holds
 * a single block, and leaves his other blocks alone.
 */
export class SchedulePostMessage extends PostMessage(ScheduleEntity) {
  override bodyOf(schedule: Schedule): object {
    const { associatedId, scheduleType, duplicateEmployeeID } = schedule;
    return {
      ProjectID: schedule.projectId,
      ScheduleType: scheduleType,
      JobCardDepID: associatedId,
      JobCardDate: schedule.date,
      AssociateID: associatedId,
      WorkNotes: schedule.workOrderNotes,
      TechnicianNotes: schedule.technicianNotes,
      ...(scheduleType === SCHEDULE_ACTIVITY && {
        ActivityNotes: schedule.scheduleNotes,
        ActivityID: schedule.tarVEXId,
      }),
      ...(duplicateEmployeeID && { DuplicateEmployeeID: duplicateEmployeeID }),
      Blocks: schedule.jobcardBlocks.map(({ startTime, endTime, labourTypeId }) => ({
        StartTime: startTime ?? '',
        EndTime: endTime ?? '',
        LabourType: labourTypeId || 0,
      })),
    };
  }

  override setsState(): boolean {
    return true;
  }

  /**
   * While something is planned, an empty card is sent after the waiting card with time, and doesn't replace it: the
   * server would take the empty one alone as a deletion of the plan.
   */
  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) && !(this.undoes(waiting) && this.entity.getRecord()?.scheduleBlocks.length);
  }

  /**
   * Remembers what the replaced message reported, because the server may have it. Otherwise, time that was discarded
   * since would look as if a colleague had added it.
   */
  override takeOver({ entity }: ApiMessage): void {
    const replaced = entity!.entityObj as Schedule;
    this.entity.getRecord()?.learn([...replaced.server, versionOf(replaced)]);
  }

  override undoes(earlier: ApiMessage): boolean {
    return this.isSameRecord(earlier) && hasTime(earlier) && !hasTime(this);
  }
}

const hasTime = (message: ApiMessage) =>
  message instanceof SchedulePostMessage && !!message.entity.getRecord()?.jobcardBlocks.length;
