import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { AlertService } from '../../base/basics/alert.service';
import { formatDate } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { WorkerNamesService } from '../company/worker-names.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { SCHEDULE_ACTIVITY, SCHEDULE_QUOTE_TYPE, Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { SchedulesDbService } from './schedules-db.service';
import { TimeRightsService } from './time-rights.service';
import { TimesForOthersOpenerService } from './times-for-others-opener.service';

const STAYS = translatable('This time was also submitted for others. It stays there as it was:');
const DISCARD_TOO = translatable('This time was also submitted for others. Discard it for them, too?');
const TO_CORRECT = translatable('Correct it on “Edit times”.');
const ONLY_OFFICE = translatable('Only the office can correct it.');

/** Time that the technician has changed or discarded after it was submitted for others. */
interface ChangedTime {
  schedule: Schedule;
  block: ScheduleBlock;
  /** The ids of the others for whom the time was submitted. */
  others: number[];
}

/** The time of one person on a cost centre, before and after "Edit times" was submitted. */
export interface CorrectedTime {
  employeeId: number;
  before: ScheduleBlock[];
  now: ScheduleBlock[];
}

interface ChangedTimes {
  /** The ids of waiting messages that would report the time to others as it was. New messages take their place. */
  replaced: string[];
  kept: ChangedTime[];
}

/** How long the notice about the time of others waits after "Submit", in milliseconds. */
const NOTICE_DELAY = 1000;

/** The id of the schedule that reports the time of a block for somebody who worked along. */
export const copyIdOf = (block: ScheduleBlock, employeeId: number): string => `${block.id} ${employeeId}`;

/**
 * Updates for whom blocks count as submitted, after "Edit times" has changed the time of others. Whoever has lost the
 * time of a block there can be given it again.
 */
export function applyCorrections(blocks: ScheduleBlock[], corrected: CorrectedTime[]): void {
  for (const block of blocks) {
    block.submittedFor = block.submittedFor?.filter(
      id => !corrected.some(time => time.employeeId === id && isLost(block, time)),
    );
    const isSame = (other: ScheduleBlock) => timesOf(other.asText()).join() === timesOf(block.asText()).join();
    const hasSame = (id: number) => corrected.some(({ employeeId, now }) => employeeId === id && now.some(isSame));
    if (block.submittedFor?.length && block.submittedFor.every(hasSame)) block.submittedAs = block.asText();
  }
}

/**
 * Whether somebody has lost the time of a block, which may have been corrected or split since it was submitted for him.
 */
function isLost(block: ScheduleBlock, { before, now }: CorrectedTime): boolean {
  const [own, submitted] = [block.asText(), block.submittedAs ?? ''].map(timesOf);
  const isIn = (blocks: ScheduleBlock[], [startTime, endTime]: string[]) =>
    blocks.some(other => other.overlaps({ startTime, endTime }));
  if (isIn(now, own)) return false;
  return isIn(before, own) || (isIn(before, submitted) && !isIn(now, submitted));
}

/** The start and the end out of a text that `ScheduleBlock.asText` has made. */
const timesOf = (text: string): string[] => text.match(/\S+ \S+/g) ?? ['', ''];

const copyIdsOf = (changed: ChangedTime[]): string[] =>
  changed.flatMap(({ block, others }) => others.map(id => copyIdOf(block, id)));

/** The changed time, with only those people for whom `isMeant` is true. Time without any such person is left out. */
const onlyFor = (changed: ChangedTime[], isMeant: (block: ScheduleBlock, employeeId: number) => boolean) =>
  changed
    .map(time => ({ ...time, others: time.others.filter(id => isMeant(time.block, id)) }))
    .filter(({ others }) => others.length);

/** The stored time that was submitted for others, and is no longer on its schedule as it was. */
const findChanged = (schedules: Schedule[], stored: Schedule[]): ChangedTime[] =>
  stored.flatMap(schedule => {
    const { jobcardBlocks } = schedules.find(({ id }) => id === schedule.id)!;
    // The blocks are also compared by their ids: if the same time was discarded and typed again, the new block may be
    // meant for other people.
    const isSame = (block: ScheduleBlock) => (now: ScheduleBlock) =>
      now.id === block.id && [block.asText(), block.submittedAs, now.submittedAs].includes(now.asText());
    return schedule.jobcardBlocks
      .filter(block => block.submittedFor?.length && !jobcardBlocks.some(isSame(block)))
      .map(block => ({ schedule, block, others: block.submittedFor! }));
  });

/** Marks the blocks that have replaced changed time, so that they are reported for the same others again. */
function recordAgain(changed: ChangedTime[], blocks: ScheduleBlock[], stored: Schedule[]): void {
  const known = stored.flatMap(({ jobcardBlocks }) => jobcardBlocks.map(({ id }) => id));
  for (const { block, others } of changed)
    for (const now of blocks.filter(({ id }) => id === block.id || !known.includes(id))) {
      const again = others.filter(id => now.submittedFor?.includes(id));
      now.submittedFor = now.submittedFor?.filter(id => !again.includes(id));
      now.employeeIds = [...now.employeeIds, ...again];
    }
}

/**
 * Looks after time that was submitted for the technician and for others who worked along. The README says what happens
 * if he changes it later.
 */
@Injectable({ providedIn: 'root' })
export class SharedTimesService {
  private readonly alertService = inject(AlertService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly logService = inject(LogService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly timeRights = inject(TimeRightsService);
  private readonly timesForOthers = inject(TimesForOthersOpenerService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly workerNames = inject(WorkerNamesService);

  readonly corrected$ = new Subject<{ card: Schedule; corrected: CorrectedTime[] }>();

  /** The waiting messages that report time on a card for others who worked along. */
  async getWaiting(card: Schedule): Promise<ApiMessage[]> {
    const queued = await this.apiMessageDbService.get({ filters: { entityType: 'schedule' } });
    return queued.filter(({ entity }) => {
      const time = entity!.entityObj as Schedule;
      return time.duplicateEmployeeID && time.getCardKey() === card.getCardKey();
    });
  }

  /**
   * Called when "Edit times" was submitted for a card. Updates that card, the page below, and the stored cards of the
   * same job on that day.
   */
  async takeCorrections(card: Schedule, corrected: CorrectedTime[]): Promise<void> {
    const { date, projectId, scheduleType } = card;
    const change = ({ scheduleBlocks, jobcardBlocks }: Schedule) =>
      applyCorrections([...scheduleBlocks, ...jobcardBlocks], corrected);
    change(card);
    this.corrected$.next({ card, corrected });
    try {
      // "Edit times" has listed the time of these waiting messages, and so has already submitted it.
      const isOver = ({ entity }: ApiMessage) =>
        corrected.some(({ employeeId }) => employeeId === entity!.entityObj['duplicateEmployeeID']);
      const id = (await this.getWaiting(card)).filter(isOver).map(message => message.id);
      await this.apiMessageDbService.delete({ findIn: { id } });
      await this.schedulesDbService.changeStored({ filters: { date, projectId, scheduleType } }, change);
    } catch (error) {
      this.logService.err('What others have lost may come again, or still counts as submitted for them', error);
    }
  }

  /**
   * Finds submitted time that was changed or discarded. If the messages for others still wait, the schedules report the
   * new time for the same people.
   */
  async takeBack(schedules: Schedule[], stored: Schedule[]): Promise<ChangedTimes> {
    const changed = findChanged(schedules, stored);
    if (!changed.length) return { replaced: [], kept: [] };
    const untaken = await this.apiMessageDbService.getUntaken(copyIdsOf(changed));
    const findCopy = (block: ScheduleBlock, id: number) =>
      untaken.find(({ entityId }) => entityId === copyIdOf(block, id));
    const waiting = onlyFor(changed, (...time) => !!findCopy(...time));
    const blocks = schedules.flatMap(({ jobcardBlocks }) => jobcardBlocks);
    recordAgain(waiting, blocks, stored);
    // A waiting message is only replaced if there is new time for the same person. If the technician just discards his
    // own time, the message stays.
    const isReplaced = (block: ScheduleBlock, id: number) =>
      blocks.some(now => now.employeeIds.includes(id) && (now.id === block.id || now.overlaps(block)));
    // Whether the person rightly keeps the changed time, because another block that covers it was submitted for him.
    const isJoined = (block: ScheduleBlock, id: number) =>
      blocks.some(
        now => now.submittedFor?.includes(id) && now.startTime! <= block.startTime! && now.getEnd()! >= block.endTime!,
      );
    const replaced = onlyFor(waiting, isReplaced);
    return {
      replaced: replaced.flatMap(({ block, others }) => others.map(id => findCopy(block, id)!.id)),
      kept: onlyFor(changed, (...time) => !findCopy(...time) || !(isReplaced(...time) || isJoined(...time))),
    };
  }

  /**
   * Called once the changes are queued. Deletes the messages that were replaced, and tells the technician which time
   * others keep.
   */
  async settle({ replaced, kept }: ChangedTimes): Promise<void> {
    try {
      if (replaced.length) await this.apiMessageDbService.delete({ findIn: { id: replaced } });
    } catch (error) {
      this.logService.err('Others may get time that was changed', error);
    }
    // This notice waits, so that the question that follows "Submit" shows first.
    if (kept.length) setTimeout(() => void this.tell(kept), NOTICE_DELAY);
  }

  private async tell(changed: ChangedTime[]): Promise<void> {
    try {
      for (const schedule of new Set(changed.map(time => time.schedule)))
        await this.tellOf(
          schedule,
          changed.filter(time => time.schedule === schedule),
        );
    } catch (error) {
      this.logService.err('The technician doesn’t know that others keep their time', error);
    }
  }

  private async tellOf(schedule: Schedule, changed: ChangedTime[]): Promise<void> {
    const format = await this.userService.getTimeFormat();
    const told = changed.map(async ({ block, others }) => {
      const names = await Promise.all(others.map(id => this.workerNames.getName(id)));
      const times = timesOf(block.submittedAs ?? block.asText()).map(time => formatDate(time, format));
      return `${times.join(' - ')}: ${names.join(', ')}`;
    });
    const { projectId, scheduleType } = schedule;
    const isQuote = scheduleType === SCHEDULE_QUOTE_TYPE;
    const project =
      scheduleType === SCHEDULE_ACTIVITY
        ? undefined
        : await this.projectTables.for({ isQuote }).getBytarVEXId(projectId!);
    const lines = await Promise.all(told);
    const copyIds = copyIdsOf(changed);
    if (!(await this.apiMessageDbService.getUntaken(copyIds)).length)
      return this.leadToOthers([this.translate.instant(STAYS), ...lines], changed[0].block, project, schedule);
    // The time of others still waits to be sent, so it can be discarded here. "Edit times" would need a signal for
    // that.
    const isWanted = await this.alertService.confirm({
      type: 'discard',
      title: this.translate.instant('Discard this time block'),
      message: [this.translate.instant(DISCARD_TOO), ...lines].join('\n'),
      proceedText: this.translate.instant('Discard'),
    });
    if (!isWanted) return;
    const waiting = await this.apiMessageDbService.getUntaken(copyIds);
    await this.apiMessageDbService.delete({ findIn: { id: waiting.map(({ id }) => id) } });
    const left = onlyFor(changed, (block, id) => !waiting.some(({ entityId }) => entityId === copyIdOf(block, id)));
    if (left.length) await this.tellOf(schedule, left);
  }

  /** Tells the technician about time that others have. If he may correct it, he can open "Edit times" from here. */
  async leadToOthers(
    lines: string[],
    block: ScheduleBlock,
    project: ProjectTS | undefined,
    schedule: Schedule | undefined,
  ): Promise<void> {
    const canCorrect =
      project &&
      schedule &&
      schedule.scheduleType !== SCHEDULE_ACTIVITY &&
      (await this.timeRights.getRights(project.companyId)).recordForOthers;
    const isWanted = await this.alertService.confirm({
      title: this.translate.instant('Edit times'),
      message: [...lines, this.translate.instant(canCorrect ? TO_CORRECT : ONLY_OFFICE)].join('\n'),
      ...(canCorrect ? { proceedText: this.translate.instant('Edit times') } : { type: undefined }),
    });
    if (!isWanted || !canCorrect) return;
    // "Edit times" must open the cost centre on which the others have the time. The technician may have moved his own
    // time to another one since.
    const associatedId = block.submittedOn ?? schedule.associatedId;
    const isOpen = await this.timesForOthers.open(project, Object.assign(copyOf(schedule), { associatedId }));
    if (!isOpen) await this.leadToOthers(lines, block, project, schedule);
  }
}
