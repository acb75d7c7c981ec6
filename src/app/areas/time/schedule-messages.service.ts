import { Injectable, inject } from '@angular/core';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { ApiMessage } from '../../base/queue/api-message';
import { mayTellLater } from '../../base/queue/api-message-api.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MessageHandlersService, NOTHING_TO_SEND } from '../../base/queue/message-handlers.service';
import { ErrorCode } from '../../base/server/api-message-error.service';
import { APIService, RequestOptions, SILENT } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { QuotesService } from '../projects/quotes.service';
import { UnsentWorkService } from '../projects/unsent-work.service';
import { choicesOf } from './block-choices';
import { ClosedPayrollService } from './closed-payroll.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_QUOTE_TYPE, Schedule, versionOf } from './schedule';
import { BlockTimes, ScheduleBlock } from './schedule-block';
import { SchedulesDbService } from './schedules-db.service';
import { SchedulesService } from './schedules.service';
import { SharedTimesService } from './shared-times.service';
import { StoppedRecordingsService } from './stopped-recordings.service';
import { TimesForOthersAPIService } from './times-for-others-api.service';

const REMOVED_BY_OFFICE = [ErrorCode.costCentreNotFound, ErrorCode.projectNotFound];

/**
 * Handles the messages that report the time or the materials of a schedule. The schedule stays a draft until the server
 * knows all of it.
 */
@Injectable({ providedIn: 'root' })
export class ScheduleMessagesService {
  private readonly api = inject(APIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly closedPayroll = inject(ClosedPayrollService);
  private readonly eventService = inject(EventService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly jobsService = inject(JobsService);
  private readonly logService = inject(LogService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly quotesService = inject(QuotesService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly sharedTimes = inject(SharedTimesService);
  private readonly stoppedRecordings = inject(StoppedRecordingsService);
  private readonly timesForOthersAPI = inject(TimesForOthersAPIService);
  private readonly unsentWork = inject(UnsentWorkService);

  constructor() {
    const handlers = inject(MessageHandlersService);
    const finalCodes = REMOVED_BY_OFFICE;
    const refused = (message: ApiMessage) => this.giveUp(message);
    handlers.register(['schedule'], {
      finalCodes,
      refused,
      load: (message, options) => this.takeOverFromOthers(message, options),
      succeeded: (...answer) => this.takeTimeAnswer(...answer),
    });
    handlers.register(['stock-material'], {
      finalCodes,
      refused,
      load: (message, options) => this.takeOverNotes(message, options),
      discarded: message => this.withdraw(message),
      succeeded: async (message, data) => {
        await this.setScheduleAndProjects(message, data);
        this.eventService.publish('UPDATE_STOCK');
      },
    });
  }

  /** Whether the server refuses the time because the office has removed what it was for. */
  canRelease({ entity, errorCode }: ApiMessage): boolean {
    const { jobcardBlocks = [], duplicateEmployeeID } = (entity?.entityObj ?? {}) as Partial<Schedule>;
    return REMOVED_BY_OFFICE.includes(errorCode ?? 0) && !!jobcardBlocks.length && !duplicateEmployeeID;
  }

  /**
   * Turns refused time back into recordings, so that the technician can choose anew what it was for. Gives the messages
   * for colleagues who worked along. The caller discards them, because their time is submitted again with his.
   */
  async release(message: ApiMessage): Promise<ApiMessage[]> {
    const schedule = scheduleOf(message);
    const { date, projectInfo: project, activityName } = schedule;
    const forOthers = await this.sharedTimes.getWaiting(schedule);
    const projectInfo = message.errorCode === ErrorCode.costCentreNotFound ? await this.getRemaining(schedule) : null;
    const lostWork = activityName || project?.customerName;
    for (const block of schedule.jobcardBlocks) {
      const { startTime, endTime } = block as Record<'startTime' | 'endTime', string>;
      const employeeIds = forOthers
        .filter(other => scheduleOf(other).jobcardBlocks.some(one => one.isSameTime(block)))
        .map(other => scheduleOf(other).duplicateEmployeeID!);
      const choices = { ...choicesOf(block), employeeIds, associatedId: null, costCenters: null };
      // The recording gets an id of its own. With the id of the block, it would count as submitted while a schedule
      // still holds that block.
      const id = `released ${block.id}`;
      await this.stoppedRecordings.keep({ id, date, startTime, endTime, projectInfo, lostWork, choices });
    }
    // The time is taken off the old card. Otherwise, it would show as reported there until the next refresh.
    await this.schedulesDbService.changeSame(schedule, stored => {
      for (const { id } of stored.jobcardBlocks.filter(block =>
        schedule.jobcardBlocks.some(one => one.isSameTime(block)),
      ))
        this.schedulesDbService.deleteTimeblock(stored, id);
      return stored.scheduleBlocks.length > 0;
    });
    this.eventService.publish('EVENT_TIMESHEET_REFRESH_AGENDA');
    return forOthers;
  }

  /** The job or quote without the cost centre that the office has removed. */
  private async getRemaining(schedule: Schedule): Promise<ProjectTS | null> {
    const project = await this.schedulesService.getProjectObject(schedule);
    for (const section of project?.sections ?? [])
      section.costCenters = section.costCenters.filter(({ tarVEXId }) => tarVEXId !== schedule.associatedId);
    return project ?? null;
  }

  /**
   * Merges what others have changed on the card into the body that is sent. The queued card stays as the technician
   * left it, because others may change more before the next try.
   */
  private async takeOverFromOthers(message: ApiMessage, options: RequestOptions): Promise<unknown> {
    const queued = scheduleOf(message);
    // A message for a colleague adds a single block to his card, so only his notes have to be kept.
    if (queued.duplicateEmployeeID) return this.keepNotesOf(message, queued.duplicateEmployeeID, options);
    const current = await this.getCurrent(message, options);
    if (!current) return undefined;
    if (deletesNewVisit(queued, current)) return NOTHING_TO_SEND;
    // An earlier attempt may have reached the server, even if no answer came. The server may then have dropped visits
    // already, and only the older plan lists them.
    const isTried = message.syncAttempts || (await this.idempotencyKeys.getCount({ filters: { id: message.id } }));
    if (!isTried) queued.plan = current.plan;
    return merge(message, sent => this.schedulesService.takeOverFromOthers(sent, current));
  }

  /**
   * A colleague for whom time is reported has notes of his own on his card. The message repeats them, so that they stay
   * as they are.
   */
  private async keepNotesOf(message: ApiMessage, employeeId: number, options: RequestOptions): Promise<unknown> {
    const sent = scheduleOf(message);
    const { projectId, scheduleType, moduleName = 'TS' } = sent;
    if (scheduleType === SCHEDULE_ACTIVITY) return undefined;
    const project = {
      companyId: message.entity!.companyId,
      tarVEXId: projectId,
      isQuote: scheduleType === SCHEDULE_QUOTE_TYPE,
    };
    try {
      const answer = await this.timesForOthersAPI.read(project, sent, moduleName, options);
      const told = answer?.TechnicianSchedules?.find(({ id }) => id === employeeId);
      return merge(message, merged => Object.assign(merged, { workOrderNotes: told?.['workNotes'] ?? null }));
    } catch (error) {
      // Not everybody who reports time for others may read theirs.
      if (mayTellLater(error, message)) throw error;
      this.logService.err(`The notes of ${employeeId} on ${sent.getCardKey()} are unknown`, error);
      return undefined;
    }
  }

  /** Merges what others have written into the notes that are sent with the materials. */
  private async takeOverNotes(message: ApiMessage, options: RequestOptions): Promise<unknown> {
    const current = await this.getCurrent(message, options);
    return current && merge(message, sent => sent.takeNotes(current));
  }

  /**
   * The card as the server has it. Undefined if the server refuses to tell, or fails too often. The message is then
   * sent without it.
   */
  private async getCurrent(message: ApiMessage, options: RequestOptions): Promise<Schedule | undefined> {
    try {
      return await this.read(message, options);
    } catch (error) {
      if (mayTellLater(error, message)) throw error;
      this.logService.err(`The server's time card of ${scheduleOf(message).getKey()} is unknown`, error);
      return undefined;
    }
  }

  /** Reads the card of a message from the server. */
  private async read(message: ApiMessage, options: RequestOptions = SILENT): Promise<Schedule | undefined> {
    const sent = scheduleOf(message);
    const { date, moduleName = 'TS' } = sent;
    const query = `date=${date}&module=${moduleName}&appVersion=${UserService.appVersion}`;
    const answer = await this.api.get<Record<string, ServerRecord[] | null> | null>(
      `companies/${message.entity!.companyId}/serviceAgenda/?${query}`,
      options,
    );
    const listed = [answer?.['Schedules'], answer?.['ActivitySchedules']].flatMap(schedules => schedules ?? []);
    return listed.map(record => fromServer(Schedule, record)).find(one => one.getKey() === sent.getKey());
  }

  /**
   * The visits that the server has dropped because the card was sent without them. The technician may still have to
   * make them.
   */
  private async findDropped(message: ApiMessage): Promise<ScheduleBlock[]> {
    const sent = scheduleOf(message);
    const leftOut = sent.getPlannedBlocks().filter(plan => sent.plan?.some(times => plan.isSameTime(times)));
    if (!leftOut.length) return [];
    try {
      const current = await this.read(message);
      return leftOut.filter(plan => !current?.scheduleBlocks.some(block => plan.isSameTime(block)));
    } catch (error) {
      // As long as the server can't tell, all these visits count as dropped, so that none is lost. The next download shows
      // which ones the server still has.
      this.logService.err(`What the server still plans for ${sent.getKey()} is unknown`, error);
      return leftOut;
    }
  }

  /**
   * The server answers with the id of the schedule. If the payroll allows no more changes, it answers with the schedule
   * as it holds it.
   */
  private async takeTimeAnswer(message: ApiMessage, data: ServerRecord): Promise<void> {
    const { isPayRollLocked, scheduleID = data } = data;
    const serverId = Number(scheduleID) || null;
    if (isPayRollLocked) await this.setScheduleAndProjects(message, data);
    else await this.settle(message, serverId, undefined, await this.findDropped(message));
    this.eventService.publish('EVENT_SCHEDULE_SENT');
    if (isPayRollLocked) await this.closedPayroll.tell(message, data['Schedule']);
  }

  private async setScheduleAndProjects(message: ApiMessage, data: ServerRecord): Promise<void> {
    const { Project, Schedule: record, scheduleID } = data;
    await this.settle(message, record?.Id ?? scheduleID, record && fromServer(Schedule, record));
    // If another report for this job or quote still waits, the server's list of needed materials doesn't take that
    // report into account, and is not taken over.
    const others = await this.getOtherMessages(message);
    if (!Project || others.some(other => isReport(other) && isSameProject(other, message))) return;
    if (Project.IsQuote) await this.quotesService.updateCostcenterMaterials(fromServer(Quote, Project));
    else await this.jobsService.updateCostcenterMaterials(fromServer(Job, Project));
  }

  /**
   * Replaces the stored schedule with the server's. If the server's lacks something that was done here, the stored one
   * stays, and only gets the server's id.
   */
  private async settle(
    message: ApiMessage,
    serverId: number | null,
    server?: Schedule,
    dropped: BlockTimes[] = [],
  ): Promise<void> {
    const sent = scheduleOf(message);
    // The id is needed even if the schedule is no longer stored: with it, `changeSame` keeps a list on its way from
    // bringing the schedule back.
    sent.tarVEXId = serverId || sent.tarVEXId;
    await this.schedulesDbService.changeSame(sent, async stored => {
      // The technician had deleted all time of this schedule. The server refused that at first, so that a list brought
      // the schedule back.
      if (!stored.draft && !sent.scheduleBlocks.length && stored.scheduleBlocks.length) return false;
      stored.tarVEXId = sent.tarVEXId || stored.tarVEXId;
      if (dropped.length) stored.dropped = [...(stored.dropped ?? []), ...dropped.map(toTimes)];
      if (isReport(message)) stored.countAsReported(sent);
      else stored.confirm(versionOf(sent));
      const isCovered = stored.isCoveredBy(sent) || (server && stored.isCoveredBy(server));
      if (!isCovered || (await this.isAnotherQueued(message))) return true;
      if (server) {
        if (isReport(message)) server.keepLocal(stored);
        else server.keepIds(stored);
        Object.assign(stored, server);
      }
      stored.draft = stored.isAhead();
      return true;
    });
  }

  private async giveUp(message: ApiMessage): Promise<void> {
    await this.schedulesDbService.changeSame(scheduleOf(message), async stored => {
      stored.draft = await this.isAnotherQueued(message);
      // Without `plan`, the next download brings back the planned time that the refused time had replaced.
      stored.plan = undefined;
    });
  }

  /**
   * Counts the materials of a discarded report as never used. This is not done for a refused report, because that may
   * still be sent.
   */
  private async withdraw(message: ApiMessage): Promise<void> {
    const discarded = scheduleOf(message);
    // The quantities in later messages include those of this one.
    for (const later of await this.apiMessageDbService.getSince(message)) {
      if (later.id === message.id || !isReport(later)) continue;
      scheduleOf(later).withdraw(discarded);
      await this.apiMessageDbService.updateRecordByUUID(later);
    }
    await this.schedulesDbService.changeSame(discarded, stored => stored.withdraw(discarded));
    const table = this.projectTables.for({ isQuote: message.messageType === 'Quote' });
    await table.changeStored({ filters: { tarVEXId: discarded.projectId! } }, job => job.needAgain(discarded));
  }

  private async isAnotherQueued(message: ApiMessage): Promise<boolean> {
    return (await this.getOtherMessages(message)).some(({ entityId }) => entityId === message.entityId);
  }

  private async getOtherMessages({ id }: ApiMessage): Promise<ApiMessage[]> {
    return (await this.unsentWork.getScheduleMessages()).filter(other => other.id !== id);
  }
}

const scheduleOf = ({ entity }: ApiMessage) => entity!.entityObj as Schedule;

/**
 * Merges what others have done into the body that goes out. The message keeps this body in case the server can't tell
 * at the next attempt what they did.
 */
function merge(message: ApiMessage, takeOver: (sent: Schedule) => unknown): unknown {
  const merged = copyOf(message);
  takeOver(scheduleOf(merged));
  merged.mapBody();
  return (message.body = merged.body);
}

const isReport = ({ entityType }: ApiMessage) => entityType === 'stock-material';
const isSameProject = (a: ApiMessage, b: ApiMessage) => a.projectId === b.projectId && a.messageType === b.messageType;
const toTimes = ({ startTime, endTime }: BlockTimes): BlockTimes => ({ startTime, endTime });

/**
 * Whether an empty card would delete a visit that the office has planned since. Where nothing was recorded, the server
 * takes an empty card as a deletion of the plan.
 */
const deletesNewVisit = ({ jobcardBlocks, plan }: Schedule, current: Schedule) =>
  !jobcardBlocks.length &&
  !current.jobcardBlocks.length &&
  current.scheduleBlocks.some(visit => !plan?.some(times => visit.isSameTime(times)));
