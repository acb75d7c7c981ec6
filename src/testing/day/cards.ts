import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM } from '../../../dev/tenant/sample/company';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { MobileStatusesService } from '../../app/areas/company/mobile-statuses.service';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { OpenCard } from '../../app/areas/service/open-card';
import { OpenCardsService } from '../../app/areas/service/open-cards.service';
import { TimeTravelService } from '../../app/areas/service/time-travel.service';
import { JobMaterialsService } from '../../app/areas/stock/job-materials.service';
import { toGroups } from '../../app/areas/stock/material-lines';
import { StockItem } from '../../app/areas/stock/stock-item';
import { ScheduleBlockTSService } from '../../app/areas/time/schedule-block-ts.service';
import { SchedulesDbService } from '../../app/areas/time/schedules-db.service';
import { AgendaRefreshService } from '../../app/shell/download/agenda-refresh.service';
import { Deeds, TODAY, deed, unlessLoggedOut } from './deeds';

const JOB = 1006;
const COST_CENTRE = 10061;
const VAN = 3;

/** Saves the card, or discards what was done on it. */
const isSaved = fc.boolean();

/** Travel and work on a card of Service, and what is written and counted there. */
export class Cards implements Deeds {
  /** The card as it was last submitted. */
  private times: string[] = [];
  private note: string | null = null;
  private readonly used = new Map<number, number>();
  private readonly statuses: string[] = [];

  readonly all = {
    'travel to card': deed([], () =>
      this.visit(true, async ({ projectInfo, schedule, currentDate: date }) => {
        if (!(await this.makeWay())) return;
        await TestBed.inject(TimeTravelService).startTravel(projectInfo, schedule, { date });
        this.statuses.push('Travelling');
      }),
    ),
    'work on card': deed([isSaved], isSaved =>
      this.visit(isSaved, async card => {
        const travel = await TestBed.inject(OpenCardsService).getRunning(card);
        if (travel?.isWork || (!travel && !(await this.makeWay()))) return;
        await TestBed.inject(TimeTravelService).startWork(card.projectInfo, card.schedule, { date: TODAY });
        this.statuses.push('Onsite');
        card.hasEdits = !!travel;
      }),
    ),
    'pause work': deed([], () =>
      this.visit(true, async card => {
        const cards = TestBed.inject(OpenCardsService);
        if (!(await cards.getRunning(card))?.isWork) return;
        const [status] = await TestBed.inject(MobileStatusesService).getPauseStatuses(0, false);
        await TestBed.inject(TimeTravelService).pauseWork(card.projectInfo, card.schedule, status.statusId!);
        this.statuses.push(status.name);
        this.remember(card);
        await cards.forget(card);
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
    'note on card': deed([fc.constantFrom('a', 'b'), isSaved], (note, isSaved) =>
      this.visit(isSaved, async card => {
        card.schedule.workOrderNotes = note;
        card.hasEdits = true;
      }),
    ),
  };

  private async visit(isSaved: boolean, work: (card: OpenCard) => Promise<void>): Promise<void> {
    const job = await TestBed.inject(JobsService).getBytarVEXId(JOB);
    const refresh = TestBed.inject(AgendaRefreshService);
    const cards = TestBed.inject(OpenCardsService);
    refresh.isAnyJobCardOpened = true;
    const costCenter = job!.getCostCenterById(COST_CENTRE);
    const card = await cards.openWith({ projectInfo: job!, costCenter, currentDate: TODAY });
    try {
      await work(card);
      if (!card.hasEdits) await cards.forget(card);
      else if (!isSaved) await cards.discard(card);
      else if (await unlessLoggedOut(card.save())) this.remember(card);
      else throw new Error('The card could not be saved');
    } finally {
      cards.close(card);
      refresh.isAnyJobCardOpened = false;
    }
  }

  /** A recording of Timesheet goes on. */
  private async makeWay(): Promise<boolean> {
    const recordings = TestBed.inject(ScheduleBlockTSService);
    const running = await recordings.getDbData();
    if (running && !running.schedule) return false;
    await recordings.delete();
    return true;
  }

  private remember({ schedule }: OpenCard): void {
    this.times = schedule.jobcardBlocks.map(({ startTime, endTime }) => `${startTime} ${endTime}`).sort();
    this.note = schedule.workOrderNotes;
    for (const { tarVEXId, usedQty } of schedule.materialUsed) this.used.set(tarVEXId, usedQty);
  }

  async check({ schedules, mobileStatusLogs, mobileStatuses }: State): Promise<void> {
    const there = schedules.find(
      ({ ProjectId, Date, EmployeeID }) => ProjectId === JOB && Date === TODAY && EmployeeID === SAM,
    )!;
    const recorded = there['Blocks'].filter(({ IsJobCard }: ServerRecord) => IsJobCard);
    expect(recorded.map(({ StartTime, EndTime }: ServerRecord) => `${StartTime} ${EndTime}`).sort()).toEqual(
      this.times,
    );
    expect(there['WorkOrderNotes']).toBe(this.note ?? there['WorkOrderNotes']);
    expect(
      new Map(there['MaterialsUsed'].map(({ StockItemID, Quantity }: ServerRecord) => [StockItemID, Quantity])),
    ).toEqual(this.used);
    const nameOf = ({ MobileStatusID }: ServerRecord) =>
      mobileStatuses.find(({ StatusID }) => StatusID === MobileStatusID)!['Name'];
    expect(mobileStatusLogs.filter(({ ProjectID }) => ProjectID === JOB).map(nameOf)).toEqual(this.statuses);

    const [here] = await TestBed.inject(SchedulesDbService).get({ filters: { projectId: JOB, date: TODAY } });
    expect(here.draft && !here.isAhead()).toBe(false);
    expect(here.materialUsed.every(({ usedQty, enterpriseQty }) => usedQty === enterpriseQty)).toBe(true);
    expect(here.jobcardBlocks.map(({ startTime, endTime }) => `${startTime} ${endTime}`).sort()).toEqual(this.times);
  }
}
