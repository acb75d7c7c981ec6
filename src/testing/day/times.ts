import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM, inDays } from '../../../dev/tenant/sample/company';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { NORMAL_TIME } from '../../../dev/tenant/sample/setup';
import { EventService } from '../../app/services/shell/event.service';
import { AgendaRefreshService } from '../../app/services/timesheet/agenda-refresh.service';
import { DayTimesService } from '../../app/services/timesheet/day-times.service';
import { JobsService } from '../../app/services/timesheet/jobs.service';
import { ProjectTimes } from '../../app/services/timesheet/project-times.service';
import { QuotesService } from '../../app/services/timesheet/quotes.service';
import { RunningBlockActionsService } from '../../app/services/timesheet/running-block-actions.service';
import { ScheduleBlockTSService } from '../../app/services/timesheet/schedule-block-ts.service';
import { SchedulesDbService } from '../../app/services/timesheet/schedules-db.service';
import { StoppedRecordingsService } from '../../app/services/timesheet/stopped-recordings.service';
import { TimeSelectionUtils } from '../../app/services/timesheet/time-selection-utils.service';
import { Deeds, TODAY, deed } from './deeds';

const TOMORROW = inDays(1);

/** What time is recorded for: cost centres, or an activity. */
interface Place {
  projectType: 'job' | 'quote' | 'activity';
  id: number;
  associatedIds: number[];
}

const PLACES: Place[] = [
  { projectType: 'job', id: 1009, associatedIds: [10091, 10092] },
  { projectType: 'quote', id: 2001, associatedIds: [20011] },
  { projectType: 'activity', id: 51, associatedIds: [51] },
];

/** They neither overlap nor touch each other. The last ones are divided: among cost centres, and by midnight. */
const SPANS = [
  [`${TODAY} 08:00`, `${TODAY} 09:00`],
  [`${TODAY} 10:00`, `${TODAY} 11:00`, `${TODAY} 12:00`],
  [`${TODAY} 22:00`, `${TOMORROW} 00:00`, `${TOMORROW} 01:00`],
];

const aPlace = fc.constantFrom(...PLACES);
const aSpan = fc.constantFrom(...SPANS);
const aRate = fc.constantFrom(NORMAL_TIME, 32);
const aBlock = fc.nat(3);

/** Time that a technician enters or records, corrects, submits and discards. */
export class Times implements Deeds {
  /** What was submitted or planned: the end and the rate by what it is for and the start. */
  private readonly submitted = new Map([
    [`20011 ${TODAY} 15:30`, `${TODAY} 16:30 ${NORMAL_TIME}`],
    [`51 ${TODAY} 07:00`, `${TODAY} 07:30 ${NORMAL_TIME}`],
  ]);
  /** Recorded, and neither submitted nor discarded. */
  private recordings: { id: string; place: Place; startTime: string; isRunning: boolean }[] = [];

  /** The open page, and what was done there since the last submit. */
  private page?: { times: ProjectTimes; place: Place; app: EnvironmentInjector };
  private edits: [block: string, time: string | null][] = [];
  private done: string[] = [];

  readonly all = {
    'enter time': deed([aPlace, aSpan, aRate], async (place, span, rate) => {
      const times = await this.open(place);
      if (!times.openBlock) await times.newTimeBlock();
      if (times.openBlock!.startTime && !times.openBlock!.endTime) await this.stop(span);
      else await this.setTimes(span);
      await this.finish(rate);
    }),
    'start recording': deed([aPlace], async place => {
      const times = await this.open(place);
      if (!times.openBlock) await times.newTimeBlock();
      const { id, startTime } = times.openBlock!;
      if (!startTime) await this.record(id, place);
    }),
    'stop recording': deed([aSpan], async span => {
      const running = this.recordings.find(({ isRunning }) => isRunning);
      if (!running) return;
      await this.open(running.place);
      await this.stop(span);
    }),
    'change rate': deed([aBlock, aRate], async (which, rate) => {
      const block = this.getBlocks().at(which);
      if (!block) return;
      this.page!.times.setRateId(block, rate);
      this.edits.push([keyOf(block), `${block.endTime} ${rate}`]);
    }),
    'discard block': deed([aBlock], async which => {
      const block = this.getBlocks().at(which);
      if (!block) return;
      this.page!.times.deleteTimeBlockEvent(block);
      this.edits.push([keyOf(block), null]);
    }),
    'submit times': deed([], async () => {
      const times = this.getTimes();
      if (times?.hasManualEdits) await this.finish(NORMAL_TIME);
      if (!times?.hasEdits) return;
      await times.submit('TS');
      for (const [block, time] of this.edits.splice(0))
        if (time) this.submitted.set(block, time);
        else this.submitted.delete(block);
      await this.forget(this.done);
    }),
    'leave times': deed([], () => this.leave()),
    'discard time': deed([aBlock], async which => {
      await this.leave();
      const service = TestBed.inject(DayTimesService);
      const ours = (await service.getTimes(TODAY)).filter(({ schedule }) => isOurs(schedule));
      const time = ours.at(which);
      if (!time) return;
      await service.discard(time);
      this.submitted.delete(keyOf({ associatedId: time.schedule.associatedId, startTime: time.startDateTime! }));
    }),
  };

  /** None once the app was started anew. */
  private getTimes(): ProjectTimes | undefined {
    if (this.page?.app !== TestBed.inject(EnvironmentInjector)) this.close();
    return this.page?.times;
  }

  private getBlocks() {
    return this.getTimes()?.schedules.flatMap(({ scheduleBlocks }) => scheduleBlocks) ?? [];
  }

  private async open(place: Place): Promise<ProjectTimes> {
    if (this.getTimes() && this.page?.place === place) return this.page.times;
    await this.leave();
    const app = TestBed.inject(EnvironmentInjector);
    const times = createEnvironmentInjector([ProjectTimes, TimeSelectionUtils], app).get(ProjectTimes);
    TestBed.inject(AgendaRefreshService).isAnyJobCardOpened = true;
    const { projectType, id } = place;
    const table = projectType === 'quote' ? TestBed.inject(QuotesService) : TestBed.inject(JobsService);
    const projectInfo = projectType === 'activity' ? { tarVEXId: id } : await table.getBytarVEXId(id);
    await times.open({ projectInfo, projectType, currentDate: TODAY });
    TestBed.inject(EventService).events.EVENT_LOGOUT.subscribe(() => this.close());
    this.page = { times, place, app };

    const recorded = this.recordings.filter(recording => recording.place === place);
    expect(recorded.length ? recorded.map(({ startTime }) => startTime) : [null]).toContain(times.openBlock!.startTime);
    return times;
  }

  private close(): void {
    this.page = undefined;
    this.edits = [];
    this.done = [];
    TestBed.inject(AgendaRefreshService).isAnyJobCardOpened = false;
  }

  private async leave(): Promise<void> {
    const times = this.getTimes();
    if (times?.hasEdits || times?.hasManualEdits) {
      const ids = [...this.done, ...(times.openBlock ? [times.openBlock.id] : [])];
      await times.discardRecorded();
      await this.forget(ids);
    }
    this.close();
  }

  /** On a full phone they are still there. */
  private async forget(ids: string[]): Promise<void> {
    const stored = await TestBed.inject(StoppedRecordingsService).getIds();
    this.recordings = this.recordings.filter(({ id }) => !ids.includes(id) || stored.includes(id));
    this.done = [];
  }

  private async record(scheduleBlockId: string, place: Place): Promise<void> {
    const { times } = this.page!;
    const startTime = `${TODAY} 08:00`;
    const running = { date: TODAY, startTime: '08:00', actualStartDate: TODAY, actualStartTime: '08:00:00' };
    const { projectInfo } = times;
    const actions = TestBed.inject(RunningBlockActionsService);
    if (!(await actions.start({ ...running, projectInfo, scheduleBlockId }))) return;
    times.saveTimeChange({ startTime, endTime: null, projectTimeHasEdits: false }, times.openBlock!);
    // It takes the place of another one.
    this.recordings = this.recordings.filter(({ isRunning }) => !isRunning);
    this.recordings.push({ id: scheduleBlockId, place, startTime, isRunning: true });
  }

  private async stop(span: string[]): Promise<void> {
    const { times, place } = this.page!;
    const block = times.openBlock!;
    const [startTime, endTime] = [span[0], span.at(-1)!];
    times.saveTimeChange({ startTime, endTime, projectTimeHasEdits: true }, block);
    const { id } = block;
    const { projectInfo } = times;
    const actions = TestBed.inject(RunningBlockActionsService);
    if (!(await actions.stop({ id, date: TODAY, startTime, endTime, projectInfo }))) return;
    this.recordings = this.recordings.filter(({ isRunning }) => !isRunning);
    this.recordings.push({ id, place, startTime, isRunning: false });
  }

  private async setTimes(span: string[]): Promise<void> {
    const { times } = this.page!;
    const block = times.openBlock!;
    const [startTime, endTime] = [span[0], span.at(-1)!];
    times.saveTimeChange({ startTime, endTime, projectTimeHasEdits: true }, block);
    if (!(await TestBed.inject(RunningBlockActionsService).correct(block.id, { startTime, endTime }))) return;
    for (const recording of this.recordings) if (recording.id === block.id) recording.startTime = startTime;
  }

  /** "Done", with all that the block still lacks. */
  private async finish(rate: number): Promise<void> {
    const { times, place } = this.page!;
    const block = times.openBlock!;
    const span = SPANS.find(([startTime]) => startTime === block.startTime)!;
    const [first, second] = place.associatedIds;
    const isShared = second && span === SPANS[1];
    if (times.isActivity) times.setRateId(block, rate);
    else {
      times.setCostCentres(block, isShared ? [first, second] : [first]);
      for (const entry of block.costCenters!) {
        times.setRateId(block, rate, entry);
        entry.hours = block.hours! / block.costCenters!.length;
      }
    }
    this.done.push(block.id);
    const isDivided = isShared || span === SPANS[2];
    const points = isDivided ? span : [span[0], span.at(-1)!];
    for (const [index, endTime] of points.slice(1).entries()) {
      const associatedId = isShared && index ? second : first;
      this.edits.push([keyOf({ associatedId, startTime: points[index] }), `${endTime} ${rate}`]);
    }
    await times.ProcessScheduleBlock(block);
  }

  async check({ schedules }: State): Promise<void> {
    const expected = [...this.submitted].map(entry => entry.join(' ')).sort();
    const there = schedules.filter(
      ({ EmployeeID, AssociatedId, Date }) => EmployeeID === SAM && isOurs({ associatedId: AssociatedId, date: Date }),
    );
    const isRecorded = ({ IsJobCard }: ServerRecord) => IsJobCard;
    expect(
      there
        .flatMap(({ AssociatedId, Blocks }) =>
          (Blocks.some(isRecorded) ? Blocks.filter(isRecorded) : Blocks).map(
            ({ StartTime, EndTime, LabourTypeId }: ServerRecord) =>
              `${AssociatedId} ${StartTime} ${EndTime} ${LabourTypeId}`,
          ),
        )
        .sort(),
    ).toEqual(expected);

    const here = (await TestBed.inject(SchedulesDbService).get()).filter(isOurs);
    expect(here.filter(({ draft }) => draft)).toEqual([]);
    expect(
      here
        .flatMap(schedule =>
          schedule
            .getReportedBlocks()
            .map(
              ({ startTime, endTime, labourTypeId }) =>
                `${schedule.associatedId} ${startTime} ${endTime} ${labourTypeId}`,
            ),
        )
        .sort(),
    ).toEqual(expected);
    expect(here.map(({ tarVEXId }) => tarVEXId).sort()).toEqual(
      there.flatMap(({ Id, Blocks }) => (Blocks.length ? Id : [])).sort(),
    );

    const running = await TestBed.inject(ScheduleBlockTSService).getDbData();
    const stopped = await TestBed.inject(StoppedRecordingsService).getIds();
    expect([...(running ? [running.scheduleBlockId] : []), ...stopped].sort()).toEqual(
      this.recordings.map(({ id }) => id).sort(),
    );
  }
}

const keyOf = ({ associatedId, startTime }: { associatedId?: number | null; startTime: string | null }) =>
  `${associatedId} ${startTime}`;

const isOurs = ({ associatedId, date }: { associatedId: number | null; date: string }) =>
  [TODAY, TOMORROW].includes(date) && PLACES.some(({ associatedIds }) => associatedIds.includes(associatedId!));
