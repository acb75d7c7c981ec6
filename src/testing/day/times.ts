import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM, inDays } from '../../../dev/tenant/sample/company';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { NORMAL_TIME } from '../../../dev/tenant/sample/setup';
import type { Tenant } from '../../../dev/tenant/tenant';
import { DayTimesService } from '../../app/areas/agenda/day-times.service';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { QuotesService } from '../../app/areas/projects/quotes.service';
import { UnsentWorkService } from '../../app/areas/projects/unsent-work.service';
import { ProjectTimes } from '../../app/areas/time/project-times.service';
import { RunningBlockActionsService } from '../../app/areas/time/running-block-actions.service';
import { SCHEDULE_JOB_TYPE } from '../../app/areas/time/schedule';
import { ScheduleBlock } from '../../app/areas/time/schedule-block';
import { ScheduleBlockTSService } from '../../app/areas/time/schedule-block-ts.service';
import { SchedulesDbService } from '../../app/areas/time/schedules-db.service';
import { StoppedRecordingsService } from '../../app/areas/time/stopped-recordings.service';
import { TimeSelectionUtils } from '../../app/areas/time/time-selection-utils.service';
import { EventService } from '../../app/base/basics/event.service';
import { AgendaRefreshService } from '../../app/shell/download/agenda-refresh.service';
import { Deeds, TODAY, deed, isAsking, unlessLoggedOut } from './deeds';
import { SharedNote, anEdit } from './shared-note';

const TOMORROW = inDays(1);
/** The id of a colleague who sometimes works along. */
const JACK = 23;

/** What the technician records time for: the cost centres of a job or quote, or an activity. */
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

/**
 * The times that the technician enters. They neither overlap nor touch each other. The second can be divided among cost
 * centres, and midnight divides the third.
 */
const SPANS = [
  [`${TODAY} 08:00`, `${TODAY} 09:00`],
  [`${TODAY} 10:00`, `${TODAY} 11:00`, `${TODAY} 12:00`],
  [`${TODAY} 22:00`, `${TOMORROW} 00:00`, `${TOMORROW} 01:00`],
];

/** The planned visits. Some are over, and some are still to come. */
const PLAN: [id: number, startTime: string, endTime: string][] = [
  [20011, `${TODAY} 00:15`, `${TODAY} 00:30`],
  [20011, `${TODAY} 15:30`, `${TODAY} 16:30`],
  [20011, `${TODAY} 23:30`, `${TODAY} 23:45`],
  [51, `${TODAY} 00:15`, `${TODAY} 00:30`],
  [51, `${TODAY} 07:00`, `${TODAY} 07:30`],
];

const aPlace = fc.constantFrom(...PLACES);
const aSpan = fc.constantFrom(...SPANS);
const aRate = fc.constantFrom(NORMAL_TIME, 32);
const aBlock = fc.nat(3);

/** The open page, and what was done there since the last submit. */
interface Page {
  times: ProjectTimes;
  place: Place;
  app: EnvironmentInjector;
  /** The end and rate of each changed block, or null if it was discarded. */
  edits: Map<string, string | null>;
  notes: Map<number, string>;
  doneIds: string[];
}

/** Time that a technician enters or records, corrects, submits and discards. */
export class Times implements Deeds {
  /** The end and the rate of all submitted time, by what it is for and its start. */
  private readonly submitted = new Map<string, string>();
  /**
   * The versions that Jack's time on the server may have, by block. It stays as it is when the technician corrects or
   * discards his own time.
   */
  private readonly ofJack = new Map<string, string[]>();
  /**
   * The planned visits that were neither reported nor discarded. The phone must go on showing them, whatever the server
   * does with the plan.
   */
  private readonly planned = new Map(PLAN.map(([id, startTime, endTime]) => [`${id} ${startTime}`, endTime]));
  /** The time that the office has reported for the technician, as the server has it. */
  private readonly ofOffice = new Map<string, string>();
  /** The visits that the office has moved or cancelled. */
  private readonly cancelled = new Set<string>();
  /** The notes of today's schedules, by what each schedule is for. */
  private readonly notes = new Map(
    PLACES.flatMap(({ associatedIds }) => associatedIds).map(id => [id, new SharedNote()]),
  );
  /** The recordings that were neither submitted nor discarded. */
  private recordings: { id: string; place: Place; startTime: string; isRunning: boolean }[] = [];
  private page?: Page;
  private office!: Tenant;
  private visits = 0;

  readonly all = {
    'enter time': deed([aPlace, aSpan, aRate], async (place, span, rate) => {
      const page = await this.open(place);
      const block = await openBlockOf(page);
      if (block.startTime && !block.endTime) await this.stop(page, span);
      else await this.setTimes(page, span);
      await this.finish(page, rate);
    }),
    'start recording': deed([aPlace], async place => {
      const page = await this.open(place);
      const block = await openBlockOf(page);
      if (!block.startTime) await this.record(page);
    }),
    'stop recording': deed([aSpan], async span => {
      const running = this.recordings.find(({ isRunning }) => isRunning);
      if (!running) return;
      const page = await this.open(running.place);
      // The block may be done already: on a full phone, an earlier try may have finished the block without ending its
      // recording.
      if (page.times.openBlock?.id === running.id) await this.stop(page, span);
    }),
    'change rate': deed([aBlock, aRate], async (which, rate) => {
      const page = this.getPage();
      const block = page && blocksOf(page).at(which);
      if (!block || this.isOutdated(block)) return;
      page.times.setRateId(block, rate);
      // Changing a planned block that is over also confirms it. Any other planned block stays planned.
      if (block.isJobCard) for (const [key, endTime] of daysOf(block)) page.edits.set(key, `${endTime} ${rate}`);
    }),
    'confirm plan': deed([aBlock], async which => {
      const page = this.getPage();
      const plan = page && blocksOf(page).at(which);
      if (!plan || plan.isJobCard || !page.times.isOver(plan)) return;
      page.times.confirm(plan.id);
      page.edits.set(keyOf(plan), `${plan.endTime} ${plan.labourTypeId}`);
    }),
    'discard block': deed([aBlock], async which => {
      const page = this.getPage();
      const block = page && blocksOf(page).at(which);
      if (!block || this.isOutdated(block)) return;
      await page.times.deleteTimeBlockEvent(block);
      for (const [key] of daysOf(block)) page.edits.set(key, null);
    }),
    'add Jack': deed([aBlock], async which => {
      const page = this.getPage();
      const block = page && blocksOf(page).at(which);
      if (!page || !block?.isJobCard || block.submittedFor?.includes(JACK)) return;
      block.employeeIds = [JACK];
      page.times.markEdited(block);
    }),
    'note on times': deed([fc.nat(1), anEdit], async (which, edit) => {
      const page = this.getPage();
      const schedule = page?.times.schedules.at(which);
      if (!page || !schedule) return;
      const { times } = page;
      const id = schedule.associatedId!;
      const note = this.notes.get(id)!;
      const text = note.edit(
        'technician',
        (times.isActivity ? times.activityNotes : schedule.workOrderNotes) ?? '',
        edit,
      );
      const { hasEdits } = times;
      times.hasEdits = false;
      if (times.isActivity) await times.setActivityNotes(text);
      else {
        schedule.workOrderNotes = text;
        await times.saveNotes(schedule);
      }
      page.notes.delete(id);
      // If the note couldn't be saved at once, it is submitted together with the edits.
      if (times.hasEdits) page.notes.set(id, text);
      else note.keepOwn(text);
      times.hasEdits ||= hasEdits;
    }),
    'office writes on times': deed([fc.constantFrom(10091, 20011, 51), anEdit], async (id, edit) => {
      const messages = await TestBed.inject(UnsentWorkService).getScheduleMessages();
      const [stored] = await TestBed.inject(SchedulesDbService).get({ filters: { associatedId: id, date: TODAY } });
      const card = this.findCard(id);
      if (isAsking() || !card['Blocks'].length) return;
      const note = this.notes.get(id)!;
      const name = id === 51 ? 'ActivityNotes' : 'WorkOrderNotes';
      const text = note.edit('office', card[name] ?? '', edit);
      this.office.save(this.office.state.schedules, { ...card, [name]: text });
      note.keepOffices(text, messages.length > 0 || !!stored?.isWaiting);
    }),
    'submit times': deed([], async () => {
      const page = this.getPage();
      if (page?.times.hasManualEdits) await this.finish(page, NORMAL_TIME);
      if (!page?.times.hasEdits) return;
      const withJack = blocksOf(page).filter(({ employeeIds }) => employeeIds.length);
      const isWaiting = await isJackWaiting();
      await page.times.submit('TS');
      if (isWaiting) for (const [block, time] of page.edits) if (time) this.ofJack.get(block)?.push(time);
      for (const block of withJack)
        for (const [key, endTime] of daysOf(block))
          this.ofJack.set(key, [...(this.ofJack.get(key) ?? []), `${endTime} ${block.labourTypeId}`]);
      for (const [id, text] of page.notes) this.notes.get(id)!.keepOwn(text);
      for (const [block, time] of page.edits)
        if (time) this.submit(block, time);
        else this.discard(block);
      page.edits.clear();
      page.notes.clear();
      const ids = page.doneIds.splice(0);
      this.recordings = this.recordings.filter(({ id }) => !ids.includes(id));
    }),
    'leave times': deed([], () => this.leave()),
    'discard time': deed([aBlock], async which => {
      await this.leave();
      const service = TestBed.inject(DayTimesService);
      const times = await unlessLoggedOut(service.getTimes(TODAY));
      const time = times?.filter(({ schedule }) => isOurs(schedule)).at(which);
      if (!time?.block || this.isOutdated(time.block)) return;
      await service.discard(time);
      this.discard(keyOf({ associatedId: time.schedule.associatedId, startTime: time.startDateTime! }));
    }),
    'office corrects Jack': deed([aBlock], async which => {
      const isWaiting = await isJackWaiting();
      const cards = this.office.state.schedules.filter(
        card => card['EmployeeID'] === JACK && isOurs({ associatedId: card['AssociatedId'], date: card['Date'] }),
      );
      const card = cards.at(which);
      if (!card?.['Blocks'].length || isAsking()) return;
      const [{ StartTime, EndTime }] = card['Blocks'];
      const LabourTypeId = 1000 + ++this.visits;
      const Blocks = card['Blocks'].map((block: ServerRecord) =>
        block['StartTime'] === StartTime ? { ...block, LabourTypeId } : block,
      );
      this.office.save(this.office.state.schedules, { ...card, Blocks });
      const block = `${card['AssociatedId']} ${StartTime}`;
      this.ofJack.set(block, [...(isWaiting ? this.ofJack.get(block)! : []), `${EndTime} ${LabourTypeId}`]);
    }),
    'office plans visit': deed([aPlace], async ({ associatedIds: [id] }) => {
      if (isAsking()) return;
      const card = this.findCard(id);
      this.office.save(this.office.state.schedules, { ...card, Blocks: [...card['Blocks'], this.planVisit(id)] });
    }),
    'office records time': deed([aPlace], async ({ associatedIds: [id] }) => {
      if (isAsking()) return;
      const card = this.findCard(id);
      const [StartTime, EndTime] = this.getFreeTime();
      const recorded = [false, true].map(IsJobCard => ({ StartTime, EndTime, LabourTypeId: NORMAL_TIME, IsJobCard }));
      this.office.save(this.office.state.schedules, { ...card, Blocks: [...card['Blocks'], ...recorded] });
      this.setOffices(`${id} ${StartTime}`, `${EndTime} ${NORMAL_TIME}`);
    }),
    'office corrects time': deed([aBlock], async which => {
      const untouched = [...this.ofOffice].filter(
        ([block, time]) => this.submitted.get(block) === time && !this.getPage()?.edits.has(block),
      );
      const [block] = untouched.at(which) ?? [];
      if (!block || isAsking()) return;
      const [id] = block.split(' ');
      const card = this.findCard(Number(id));
      const LabourTypeId = 1000 + ++this.visits;
      const isSame = ({ StartTime }: ServerRecord) => block === `${id} ${StartTime}`;
      const Blocks = card['Blocks'].map((one: ServerRecord) => (isSame(one) ? { ...one, LabourTypeId } : one));
      this.office.save(this.office.state.schedules, { ...card, Blocks });
      this.setOffices(block, `${Blocks.find(isSame).EndTime} ${LabourTypeId}`);
    }),
    'office moves visit': deed([aPlace, fc.nat(3), fc.boolean()], async ({ associatedIds: [id] }, which, isRemoved) => {
      if (isAsking()) return;
      const card = this.findCard(id);
      const visits = card['Blocks'].filter(({ StartTime }: ServerRecord) => this.planned.has(`${id} ${StartTime}`));
      const visit = visits.at(which);
      if (!visit) return;
      const others = card['Blocks'].filter((block: ServerRecord) => block !== visit);
      this.planned.delete(`${id} ${visit.StartTime}`);
      this.cancelled.add(`${id} ${visit.StartTime}`);
      const Blocks = isRemoved ? others : [...others, this.planVisit(id)];
      this.office.save(this.office.state.schedules, { ...card, Blocks });
    }),
  };

  private setOffices(block: string, time: string): void {
    this.ofOffice.set(block, time);
    this.submitted.set(block, time);
  }

  /**
   * Whether the office has corrected this time since the phone last saw it. The technician then leaves it alone,
   * because nobody could tell whose version counts.
   */
  private isOutdated(block: Pick<ScheduleBlock, 'associatedId' | 'startTime' | 'endTime' | 'labourTypeId'>): boolean {
    const time = this.ofOffice.get(keyOf(block));
    return !!time && time === this.submitted.get(keyOf(block)) && time !== `${block.endTime} ${block.labourTypeId}`;
  }

  /** A time today that neither overlaps nor touches any other. */
  private getFreeTime(): string[] {
    const minutes = 70 + 8 * this.visits++;
    return [minutes, minutes + 5].map(time => `${TODAY} ${new Date(time * 60_000).toISOString().slice(11, 16)}`);
  }

  private planVisit(id: number): ServerRecord {
    const [StartTime, EndTime] = this.getFreeTime();
    this.planned.set(`${id} ${StartTime}`, EndTime);
    return { StartTime, EndTime, LabourTypeId: NORMAL_TIME, IsJobCard: false };
  }

  private findCard(id: number): ServerRecord {
    return this.office.state.schedules.find(
      ({ AssociatedId, Date, EmployeeID }) => AssociatedId === id && Date === TODAY && EmployeeID === SAM,
    )!;
  }

  private submit(block: string, time: string): void {
    this.submitted.set(block, time);
    for (const plan of this.findPlanned(block, time)) this.planned.delete(plan);
  }

  /** The planned visits that a block overlaps. */
  private findPlanned(block: string, time: string): string[] {
    const [id] = block.split(' ');
    const isCovered = ([plan, endTime]: string[]) =>
      plan.startsWith(`${id} `) && block < `${id} ${endTime}` && plan < `${id} ${time}`;
    return [...this.planned].filter(isCovered).map(([plan]) => plan);
  }

  /** Forgets a discarded block. The notes of a schedule are deleted with its last time. */
  private discard(block: string): void {
    this.submitted.delete(block);
    this.planned.delete(block);
    const [id] = block.split(' ');
    if (![...this.submitted.keys()].some(other => other.startsWith(`${id} ${TODAY}`)))
      this.notes.get(Number(id))!.forget();
  }

  /** The open page. There is none after a restart of the app. */
  private getPage(): Page | undefined {
    if (this.page?.app !== TestBed.inject(EnvironmentInjector)) this.page = undefined;
    return this.page;
  }

  private async open(place: Place): Promise<Page> {
    const open = this.getPage();
    if (open?.place === place) return open;
    await this.leave();
    const app = TestBed.inject(EnvironmentInjector);
    const times = createEnvironmentInjector([ProjectTimes, TimeSelectionUtils], app).get(ProjectTimes);
    TestBed.inject(AgendaRefreshService).isAnyJobCardOpened = true;
    TestBed.inject(EventService).events.EVENT_LOGOUT.subscribe(() => (this.page = undefined));
    const { projectType, id } = place;
    const table = projectType === 'quote' ? TestBed.inject(QuotesService) : TestBed.inject(JobsService);
    const projectInfo = projectType === 'activity' ? { tarVEXId: id } : await table.getBytarVEXId(id);
    // `this.page` is set before the page is ready. If the session expires while it opens, the logout can then remove
    // it.
    const page = (this.page = { times, place, app, edits: new Map(), notes: new Map(), doneIds: [] });
    await times.open({ projectInfo, projectType, currentDate: TODAY });
    // A logout in the middle of "Done" keeps the recorded time, but the technician must choose again what it was for.
    const released = (await TestBed.inject(StoppedRecordingsService).get()).filter(({ projectInfo }) => !projectInfo);
    const recorded = this.recordings.filter(
      recording => recording.place === place && !released.some(({ id }) => id === recording.id),
    );
    expect(recorded.length ? recorded.map(({ startTime }) => startTime) : [null]).toContain(times.openBlock!.startTime);
    return page;
  }

  private async leave(): Promise<void> {
    const page = this.getPage();
    this.page = undefined;
    TestBed.inject(AgendaRefreshService).isAnyJobCardOpened = false;
    if (!page?.times.hasEdits && !page?.times.hasTyped) return;
    // The edits are discarded, but a recording stays, with the times that it had when it was stopped.
    const before = await TestBed.inject(StoppedRecordingsService).get();
    await page.times.discardTyped();
    const stored = await TestBed.inject(StoppedRecordingsService).get();
    for (const recording of this.recordings) {
      const isSame = ({ id }: { id: string }) => id === recording.id;
      if (stored.some(one => isSame(one) && !one.original))
        recording.startTime = before.find(isSame)?.original?.startTime ?? recording.startTime;
    }
  }

  private async record({ times, place }: Page): Promise<void> {
    const { openBlock, projectInfo } = times;
    const { id } = openBlock!;
    const running = { date: TODAY, startTime: '08:00', actualStartDate: TODAY, actualStartTime: '08:00:00' };
    const actions = TestBed.inject(RunningBlockActionsService);
    if (!(await actions.start({ ...running, projectInfo, scheduleBlockId: id }))) return;
    const startTime = `${TODAY} 08:00`;
    times.saveTimeChange({ startTime, endTime: null, projectTimeHasEdits: false }, openBlock!);
    // A new recording replaces the one that was running.
    this.recordings = this.recordings.filter(({ isRunning }) => !isRunning);
    this.recordings.push({ id, place, startTime, isRunning: true });
  }

  private async stop({ times, place }: Page, span: string[]): Promise<void> {
    const { openBlock, projectInfo } = times;
    const { id } = openBlock!;
    const [startTime, endTime] = [span[0], span.at(-1)!];
    times.saveTimeChange({ startTime, endTime, projectTimeHasEdits: true }, openBlock!);
    const actions = TestBed.inject(RunningBlockActionsService);
    if (!(await actions.stop({ id, date: TODAY, startTime, endTime, projectInfo }))) return;
    this.recordings = this.recordings.filter(({ isRunning }) => !isRunning);
    this.recordings.push({ id, place, startTime, isRunning: false });
  }

  private async setTimes({ times }: Page, span: string[]): Promise<void> {
    const { openBlock } = times;
    const { id } = openBlock!;
    const [startTime, endTime] = [span[0], span.at(-1)!];
    times.saveTimeChange({ startTime, endTime, projectTimeHasEdits: true }, openBlock!);
    if (!(await TestBed.inject(RunningBlockActionsService).correct(id, { startTime, endTime }))) return;
    for (const recording of this.recordings) if (recording.id === id) recording.startTime = startTime;
  }

  /** Fills in what the open block still lacks, and taps "Done". */
  private async finish({ times, place, edits, doneIds }: Page, rate: number): Promise<void> {
    const block = times.openBlock!;
    const span = SPANS.find(([startTime]) => startTime === block.startTime)!;
    const [first, second] = place.associatedIds;
    const isShared = !!second && span === SPANS[1];
    if (times.isActivity) times.setRateId(block, rate);
    else {
      times.setCostCentres(block, isShared ? [first, second] : [first]);
      for (const entry of block.costCenters!) {
        times.setRateId(block, rate, entry);
        entry.hours = block.hours! / block.costCenters!.length;
      }
    }
    const points = isShared || span === SPANS[2] ? span : [span[0], span.at(-1)!];
    for (const [index, endTime] of points.slice(1).entries()) {
      const associatedId = isShared && index ? second : first;
      edits.set(keyOf({ associatedId, startTime: points[index] }), `${endTime} ${rate}`);
    }
    doneIds.push(block.id);
    await times.ProcessScheduleBlock(block);
    const running = await TestBed.inject(ScheduleBlockTSService).getDbData();
    for (const recording of this.recordings)
      if (recording.id === block.id) recording.isRunning = running?.scheduleBlockId === block.id;
  }

  plan({ schedules }: State, office: Tenant): void {
    this.office = office;
    const card = { Id: 5900, CompanyId: 0, EmployeeID: SAM, Date: TODAY, Blocks: [], MaterialsUsed: [] };
    schedules.push({ ...card, ProjectId: 1009, AssociatedId: 10091, ScheduleType: SCHEDULE_JOB_TYPE });
    for (const schedule of schedules.filter(({ EmployeeID }) => EmployeeID === SAM)) {
      const plan = PLAN.filter(([id]) => id === schedule['AssociatedId']);
      if (plan.length)
        schedule['Blocks'] = plan.map(([, StartTime, EndTime]) => ({
          StartTime,
          EndTime,
          LabourTypeId: NORMAL_TIME,
          IsJobCard: false,
        }));
    }
  }

  /** Shows the day on the agenda, so that the phone learns what the office has removed from it. */
  async end(): Promise<void> {
    const agenda = TestBed.inject(AgendaRefreshService);
    agenda.isAnyJobCardOpened = false;
    await agenda.updateServiceSchedule(TODAY, false, true);
  }

  async check({ schedules }: State): Promise<void> {
    const there = schedules.filter(
      ({ EmployeeID, AssociatedId, Date }) => EmployeeID === SAM && isOurs({ associatedId: AssociatedId, date: Date }),
    );
    const reported = there
      .flatMap(({ AssociatedId, Blocks }) =>
        Blocks.filter(({ IsJobCard }: ServerRecord) => IsJobCard).map(
          ({ StartTime, EndTime, LabourTypeId }: ServerRecord) =>
            `${AssociatedId} ${StartTime} ${EndTime} ${LabourTypeId}`,
        ),
      )
      .sort();
    expect(reported).toEqual([...this.submitted].map(entry => entry.join(' ')).sort());

    const jacks = new Map<string, string>();
    for (const { AssociatedId, Blocks, Date, EmployeeID } of schedules)
      if (EmployeeID === JACK && isOurs({ associatedId: AssociatedId, date: Date }))
        for (const { StartTime, EndTime, LabourTypeId } of Blocks.filter(({ IsJobCard }: ServerRecord) => IsJobCard))
          jacks.set(`${AssociatedId} ${StartTime}`, `${EndTime} ${LabourTypeId}`);
    for (const block of new Set([...jacks.keys(), ...this.ofJack.keys()]))
      expect(this.ofJack.get(block) ?? []).toContain(jacks.get(block));

    const here = (await TestBed.inject(SchedulesDbService).get()).filter(isOurs);
    expect(here.filter(schedule => schedule.draft && !schedule.isAhead())).toEqual([]);
    expect(
      here
        .flatMap(schedule =>
          schedule.jobcardBlocks.map(
            ({ startTime, endTime, labourTypeId }) =>
              `${schedule.associatedId} ${startTime} ${endTime} ${labourTypeId}`,
          ),
        )
        .sort(),
    ).toEqual(reported);
    const planned = here.flatMap(schedule => schedule.getPlannedBlocks().map(keyOf));
    // A visit that was planned after the last refresh and then dropped by the server has never reached the phone.
    const isKnown = (plan: string) =>
      PLAN.some(([id, startTime]) => plan === `${id} ${startTime}`) ||
      there.some(({ AssociatedId, Blocks }) =>
        Blocks.some(({ StartTime }: ServerRecord) => plan === `${AssociatedId} ${StartTime}`),
      );
    expect(planned).toEqual(expect.arrayContaining([...this.planned.keys()].filter(isKnown)));
    // Leaves out cards whose plan the server has dropped. The phone keeps that plan, and learns of no later change.
    const listedCards = here.filter(schedule => !schedule.getDroppedBlocks().length);
    expect(
      listedCards.flatMap(schedule => schedule.getPlannedBlocks().map(keyOf)).filter(plan => this.cancelled.has(plan)),
    ).toEqual([]);
    const listed = there.flatMap(({ Id, Blocks }) => (Blocks.length ? Id : [])).sort();
    // Leaves out deleted cards that the phone keeps until the agenda shows the day. They hold something that can't be
    // sent yet.
    const known = here.filter(schedule => listed.includes(schedule.tarVEXId) || !schedule.isAhead());
    expect(known.map(({ tarVEXId }) => tarVEXId).sort()).toEqual(listed);

    for (const [id, note] of this.notes) {
      const server = there.find(({ AssociatedId, Date }) => AssociatedId === id && Date === TODAY);
      const stored = here.find(({ associatedId, date }) => associatedId === id && date === TODAY);
      const isActivity = id === 51;
      if (!stored) continue;
      note.check(stored[isActivity ? 'scheduleNotes' : 'workOrderNotes'] ?? '');
      if (!stored.isWaiting) note.check(server?.[isActivity ? 'ActivityNotes' : 'WorkOrderNotes'] ?? '');
    }

    const running = await TestBed.inject(ScheduleBlockTSService).getDbData();
    const stopped = await TestBed.inject(StoppedRecordingsService).getIds();
    expect([...(running && !running.schedule ? [running.scheduleBlockId] : []), ...stopped].sort()).toEqual(
      this.recordings.map(({ id }) => id).sort(),
    );
  }
}

async function openBlockOf({ times }: Page): Promise<ScheduleBlock> {
  if (!times.openBlock) await times.newTimeBlock();
  return times.openBlock!;
}

const blocksOf = ({ times }: Page) => times.schedules.flatMap(({ scheduleBlocks }) => scheduleBlocks);

const isJackWaiting = async (): Promise<boolean> =>
  (await TestBed.inject(UnsentWorkService).getScheduleMessages()).some(
    ({ entity }) => entity!.entityObj['duplicateEmployeeID'],
  );

const keyOf = ({ associatedId, startTime }: { associatedId?: number | null; startTime: string | null }) =>
  `${associatedId} ${startTime}`;

/** The parts of a block by day. Time past midnight is one block on the page until it is submitted. */
function daysOf(block: ScheduleBlock): [key: string, endTime: string][] {
  const midnight = `${TOMORROW} 00:00`;
  const { associatedId, endTime } = block as { associatedId: number; endTime: string };
  if (endTime <= midnight) return [[keyOf(block), endTime]];
  return [
    [keyOf(block), midnight],
    [keyOf({ associatedId, startTime: midnight }), endTime],
  ];
}

const isOurs = ({ associatedId, date }: { associatedId: number | null; date: string }) =>
  [TODAY, TOMORROW].includes(date) && PLACES.some(({ associatedIds }) => associatedIds.includes(associatedId!));
