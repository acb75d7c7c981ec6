import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM } from '../../../dev/tenant/sample/company';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import type { Tenant } from '../../../dev/tenant/tenant';
import { MobileStatusesService } from '../../app/areas/company/mobile-statuses.service';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { UnsentWorkService } from '../../app/areas/projects/unsent-work.service';
import { OpenCard } from '../../app/areas/service/open-card';
import { OpenCardsService } from '../../app/areas/service/open-cards.service';
import { TimeTravelService } from '../../app/areas/service/time-travel.service';
import { JobMaterialsService } from '../../app/areas/stock/job-materials.service';
import { toGroups } from '../../app/areas/stock/material-lines';
import { StockItem } from '../../app/areas/stock/stock-item';
import { Schedule } from '../../app/areas/time/schedule';
import { ScheduleBlock } from '../../app/areas/time/schedule-block';
import { ScheduleBlockTSService } from '../../app/areas/time/schedule-block-ts.service';
import { SchedulesDbService } from '../../app/areas/time/schedules-db.service';
import { DATE_TIME, formatDate } from '../../app/base/basics/dates';
import { ApiMessageDbService } from '../../app/base/queue/api-message-db.service';
import { InvoiceApiMessageService } from '../../app/base/queue/invoice-api-message.service';
import { AgendaRefreshService } from '../../app/shell/download/agenda-refresh.service';
import { Deeds, TODAY, deed, isAsking } from './deeds';
import { SharedNote, anEdit } from './shared-note';

const JOB = 1006;
const COST_CENTRE = 10061;
const VAN = 3;

/** The planned visits of the card. Two are over, and one is still to come. */
const PLAN = [
  [`${TODAY} 00:15`, `${TODAY} 00:30`],
  [`${TODAY} 00:45`, `${TODAY} 01:00`],
  [`${TODAY} 23:30`, `${TODAY} 23:45`],
];

/** Whether the technician saves the card when he leaves it, or discards what he did on it. */
const isSaved = fc.boolean();

/** Travel, work, notes and materials on a job card of Service. */
export class Cards implements Deeds {
  /** The recorded times of the card as they were last submitted. */
  private times: string[] = [];
  /** The planned visits that the technician has confirmed by finishing the card without a recording. */
  private readonly confirmed: string[] = [];
  private readonly note = new SharedNote();
  /** The note that the card had when it was opened. */
  private seenNote = '';
  private office!: Tenant;
  private readonly used = new Map<number, number>();
  private readonly statuses: unknown[] = [];

  readonly all = {
    'travel to card': deed([], () =>
      this.visit(true, async ({ projectInfo, schedule, currentDate: date }) => {
        if (!(await this.makeWay())) return;
        await TestBed.inject(TimeTravelService).startTravel(projectInfo, schedule, { date });
      }),
    ),
    'work on card': deed([isSaved], isSaved =>
      this.visit(isSaved, async card => {
        const travel = await TestBed.inject(OpenCardsService).getRunning(card);
        if (travel?.isWork || (!travel && !(await this.makeWay()))) return;
        await TestBed.inject(TimeTravelService).startWork(card.projectInfo, card.schedule, { date: TODAY });
        card.hasEdits = !!travel;
      }),
    ),
    'pause work': deed([], () =>
      this.visit(true, async card => {
        const cards = TestBed.inject(OpenCardsService);
        if (!(await cards.getRunning(card))?.isWork) return;
        const [status] = await TestBed.inject(MobileStatusesService).getPauseStatuses(0, false);
        await TestBed.inject(TimeTravelService).pauseWork(card.projectInfo, card.schedule, status.statusId!);
        await this.remember(card);
        await cards.forget(card);
      }),
    ),
    'finish card': deed([fc.boolean(), fc.boolean()], (isInvoicing, isRecording) =>
      this.visit(true, async card => {
        const cards = TestBed.inject(OpenCardsService);
        if (!!(await cards.getRunning(card))?.isWork !== isRecording) return;
        const [{ statusId }] = await TestBed.inject(MobileStatusesService).getJobComplitionStatus(0);
        const { projectInfo, schedule } = card;
        const travel = TestBed.inject(TimeTravelService);
        const finish = { statusId: statusId!, submitRunningBlock: isRecording, isInvoicing, isAwaited: isInvoicing };
        const finished = await travel.stopWork(projectInfo, schedule, finish);
        card.schedule = finished.schedule;
        const begun = schedule.getPlannedBlocks().filter(({ startTime }) => startTime! < formatDate(null, DATE_TIME));
        if (!isRecording) this.confirmed.push(...begun.map(timeOf));
        await this.remember(card);
        await cards.forget(card);
        const invoices = TestBed.inject(InvoiceApiMessageService);
        if (isInvoicing) void invoices.invoiceForegroundSyncing().catch(() => undefined);
      }),
    ),
    'count material': deed([fc.constantFrom(3016, 3020), fc.constantFrom(1, 2), isSaved], (id, quantity, isSaved) =>
      this.visit(isSaved, async card => {
        const { projectInfo, schedule } = card;
        const materials = TestBed.inject(JobMaterialsService);
        const groups = toGroups(await materials.getStockMaterial(projectInfo, schedule));
        const item = Object.assign(new StockItem(), { tarVEXId: id, storageDeviceId: VAN });
        await materials.addItemToMaterials(item, quantity, schedule, groups, 0);
        card.hasEdits = true;
      }),
    ),
    'note on card': deed([anEdit, isSaved], (edit, isSaved) =>
      this.visit(isSaved, async card => {
        card.schedule.workOrderNotes = this.note.edit('technician', card.schedule.workOrderNotes ?? '', edit);
        card.hasEdits = true;
      }),
    ),
    'office writes on card': deed([anEdit], async edit => {
      const isQueued = (await TestBed.inject(UnsentWorkService).getScheduleMessages()).length > 0;
      if (isAsking()) return;
      const { schedules } = this.office.state;
      const card = findCard(schedules);
      const text = this.note.edit('office', card['WorkOrderNotes'] ?? '', edit);
      this.office.save(schedules, { ...card, WorkOrderNotes: text });
      this.note.keepOffices(text, isQueued);
    }),
  };

  private async visit(isSaved: boolean, work: (card: OpenCard) => Promise<void>): Promise<void> {
    const job = await TestBed.inject(JobsService).getBytarVEXId(JOB);
    const refresh = TestBed.inject(AgendaRefreshService);
    const cards = TestBed.inject(OpenCardsService);
    refresh.isAnyJobCardOpened = true;
    const costCenter = job!.getCostCenterById(COST_CENTRE);
    const card = await cards.openWith({ projectInfo: job!, costCenter, currentDate: TODAY });
    const known = costCenter!.mobileStatusLogs.length;
    this.seenNote = card.schedule.workOrderNotes ?? '';
    try {
      await work(card);
      this.statuses.push(...costCenter!.mobileStatusLogs.slice(known).map(({ statusId }) => statusId));
      if (!card.hasEdits) await cards.forget(card);
      else if (!isSaved) await cards.discard(card);
      else if (await card.save()) await this.remember(card);
      else throw new Error('The card could not be saved');
    } finally {
      cards.close(card);
      refresh.isAnyJobCardOpened = false;
    }
  }

  /**
   * Ends another recording of Service, so that a new one can begin. Gives false if Timesheet records, because that
   * recording goes on.
   */
  private async makeWay(): Promise<boolean> {
    const recordings = TestBed.inject(ScheduleBlockTSService);
    const running = await recordings.getDbData();
    if (running && !running.schedule) return false;
    await recordings.delete();
    return true;
  }

  private async remember({ schedule }: OpenCard): Promise<void> {
    // Time that the server has refused is no longer on the card, but is sent once more.
    const refused = (await TestBed.inject(ApiMessageDbService).get({ filters: { entityType: 'schedule' } }))
      .filter(({ isRefused }) => isRefused)
      .map(({ entity }) => entity!.entityObj as Schedule)
      .filter(sent => sent.getKey() === schedule.getKey());
    const blocks = [schedule, ...refused].flatMap(({ jobcardBlocks }) => jobcardBlocks);
    this.times = [...new Set(blocks.map(timeOf))].sort();
    const planned = this.times.filter(time => PLAN.some(visit => visit.join(' ') === time));
    expect(this.confirmed).toEqual(expect.arrayContaining(planned));
    this.note.keepOwn(schedule.workOrderNotes ?? '', this.seenNote);
    for (const { tarVEXId, usedQty } of schedule.materialUsed) this.used.set(tarVEXId, usedQty);
  }

  plan({ schedules }: State, office: Tenant): void {
    this.office = office;
    const card = findCard(schedules);
    const Blocks = PLAN.map(([StartTime, EndTime]) => ({ ...card['Blocks'][0], StartTime, EndTime }));
    Object.assign(card, { Blocks, WorkOrderNotes: '' });
  }

  async check({ schedules, mobileStatusLogs }: State): Promise<void> {
    const there = findCard(schedules);
    const recorded = there['Blocks'].filter(({ IsJobCard }: ServerRecord) => IsJobCard);
    expect(recorded.map(({ StartTime, EndTime }: ServerRecord) => `${StartTime} ${EndTime}`).sort()).toEqual(
      this.times,
    );
    this.note.check(there['WorkOrderNotes'] ?? '');
    expect(
      new Map(there['MaterialsUsed'].map(({ StockItemID, Quantity }: ServerRecord) => [StockItemID, Quantity])),
    ).toEqual(this.used);
    const ofJob = mobileStatusLogs.filter(({ ProjectID }) => ProjectID === JOB);
    // The order of the statuses doesn't matter: one that was lost on the way arrives late, but contains its own time.
    expect(ofJob.map(({ MobileStatusID }) => MobileStatusID).sort()).toEqual(this.statuses.toSorted());

    const [here] = await TestBed.inject(SchedulesDbService).get({ filters: { projectId: JOB, date: TODAY } });
    expect(here.draft && !here.isAhead()).toBe(false);
    expect(here.materialUsed.every(({ usedQty, enterpriseQty }) => usedQty === enterpriseQty)).toBe(true);
    expect(here.jobcardBlocks.map(timeOf).sort()).toEqual(this.times);
  }
}

const findCard = (schedules: ServerRecord[]) =>
  schedules.find(({ ProjectId, Date, EmployeeID }) => ProjectId === JOB && Date === TODAY && EmployeeID === SAM)!;

const timeOf = ({ startTime, endTime }: ScheduleBlock) => `${startTime} ${endTime}`;
