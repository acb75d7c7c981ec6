import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM } from '../../../dev/tenant/sample/company';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { SCHEDULE_JOB_TYPE, Schedule } from '../../app/areas/time/schedule';
import { ScheduleBlock } from '../../app/areas/time/schedule-block';
import { SchedulesDbService } from '../../app/areas/time/schedules-db.service';
import { SchedulesService } from '../../app/areas/time/schedules.service';
import { InvoiceApiMessageService } from '../../app/base/queue/invoice-api-message.service';
import { Deeds, JOBS, TODAY, aJob, costCentreOf, deed, isAsking, queue } from './deeds';

const VAN = 3;
const OF_COLLEAGUE = `${TODAY} 06:00`;

const aTime = fc.constantFrom('09:00', '10:00', '11:00');
const anItem = fc.constantFrom(3016, 3020);

/** Time cards of several jobs, with recorded time and used materials. */
export class JobCards implements Deeds {
  private readonly times: Record<number, string[]> = {};
  private readonly used: Record<number, Record<number, number>> = {};

  /** The jobs on which a colleague has reported time for the technician. */
  private readonly reported = new Set<number>();
  private office!: State;

  readonly all = {
    'colleague reports': deed([aJob], async job => {
      const card = this.office.schedules.find(
        ({ ProjectId, Date, EmployeeID }) => ProjectId === job && Date === TODAY && EmployeeID === SAM,
      );
      if (!card?.['Blocks'].length || this.reported.has(job) || isAsking()) return;
      this.reported.add(job);
      const block = { StartTime: OF_COLLEAGUE, EndTime: `${TODAY} 06:45`, LabourTypeId: 1 };
      card['Blocks'].push({ ...block, IsJobCard: false }, { ...block, IsJobCard: true });
    }),
    'record time': deed([aJob, aTime], (job, time) => this.recordTime(job, time)),
    'delete times': deed([aJob], job => this.deleteTimes(job)),
    'use material': deed([aJob, anItem, fc.constantFrom(1, 2)], (...used) => this.use(...used)),
    'finish with invoice': deed([aJob, aTime, anItem, fc.nat(2)], (...finish) => this.finish(...finish)),
  };

  plan(office: State): void {
    this.office = office;
  }

  private async recordTime(job: number, time: string): Promise<void> {
    const schedule = await scheduleOf(job);
    await this.saveTimes(schedule, withTime(schedule, time));
  }

  private async deleteTimes(job: number): Promise<void> {
    const schedule = await scheduleOf(job);
    if (schedule.scheduleBlocks.length && !schedule.materialUsed.length) await this.saveTimes(schedule, []);
  }

  private async saveTimes(schedule: Schedule, blocks: ScheduleBlock[]): Promise<void> {
    const isDeleted = !blocks.length && schedule.jobcardBlocks.some(({ startTime }) => startTime === OF_COLLEAGUE);
    Object.assign(schedule, { scheduleBlocks: blocks, jobcardBlocks: blocks, draft: true });
    await TestBed.inject(SchedulesService).submitSchedules([schedule], { companyId: 0, customerName: '' }, 'TS');
    this.times[schedule.projectId!] = blocks.map(({ startTime }) => startTime!);
    if (isDeleted) this.reported.delete(schedule.projectId!);
  }

  private async use(job: number, item: number, quantity: number): Promise<void> {
    const schedule = await scheduleOf(job);
    take(schedule, item, quantity);
    await queue({ entityObj: schedule, entityType: 'stock-material', otherData: { companyId: 0 } });
    await this.countUsed(schedule, item, quantity);
  }

  /**
   * Finishes a card to invoice it. The technician waits for the server's answer, tries again a few times and then
   * leaves the card to the queue.
   */
  private async finish(job: number, time: string, item: number, retries: number): Promise<void> {
    const schedule = await scheduleOf(job);
    const blocks = withTime(schedule, time);
    Object.assign(schedule, { scheduleBlocks: blocks, jobcardBlocks: blocks });
    take(schedule, item, 1);
    const invoices = TestBed.inject(InvoiceApiMessageService);
    const otherData = { companyId: 0, isInvoicing: true, isStopWorkAndFinish: true };
    await invoices.createMessages([
      { entityObj: schedule },
      { entityObj: schedule, entityType: 'stock-material', otherData },
    ]);
    schedule.countAsTold();
    this.times[job] = blocks.map(({ startTime }) => startTime!);
    await this.countUsed(schedule, item, 1);
    const send = async () => {
      for (let attempt = 0; attempt <= retries; attempt++)
        if ((await invoices.invoiceForegroundSyncing()).success) return;
    };
    void send().catch(() => undefined);
  }

  /** Counts materials as used, once their message is queued. */
  private async countUsed(schedule: Schedule, item: number, quantity: number): Promise<void> {
    for (const entry of schedule.materialUsed) entry.enterpriseQty = entry.usedQty;
    await store(schedule);
    const used = (this.used[schedule.projectId!] ??= {});
    used[item] = (used[item] ?? 0) + quantity;
  }

  async check({ schedules }: State): Promise<void> {
    const stored = await TestBed.inject(SchedulesDbService).get();
    for (const job of JOBS) {
      const isToday = ({ ProjectId, Date, EmployeeID }: ServerRecord) =>
        ProjectId === job && Date === TODAY && EmployeeID === SAM;
      const isListed = ({ Blocks, MaterialsUsed }: ServerRecord) => Blocks.length || MaterialsUsed.length;
      const there = schedules
        .filter(isToday)
        .filter(isListed)
        .map(({ Id, Blocks, MaterialsUsed }) => ({
          Id,
          times: Blocks.filter(({ IsJobCard }: ServerRecord) => IsJobCard)
            .map(({ StartTime }: ServerRecord) => StartTime)
            .sort(),
          used: MaterialsUsed.map(({ StockItemID, Quantity }: ServerRecord) => [StockItemID, Quantity, Quantity]),
        }));
      const expected = new Set([...(this.times[job] ?? []), ...(this.reported.has(job) ? [OF_COLLEAGUE] : [])]);
      expect(there.flatMap(({ times }) => times).sort()).toEqual([...expected].sort());
      const used = there.flatMap(({ used }) => used.map(([id, quantity]: number[]) => [id, quantity]));
      expect(Object.fromEntries(used)).toEqual(this.used[job] ?? {});

      const here = stored.filter(({ projectId, date }) => projectId === job && date === TODAY);
      expect(here.filter(schedule => schedule.draft && !schedule.isAhead())).toEqual([]);
      expect(
        here.map(({ tarVEXId, jobcardBlocks, materialUsed }) => ({
          Id: tarVEXId,
          times: jobcardBlocks.map(({ startTime }) => startTime).sort(),
          used: materialUsed.map(({ tarVEXId, usedQty, enterpriseQty }) => [tarVEXId, usedQty, enterpriseQty]),
        })),
      ).toEqual(there);
    }
  }
}

async function scheduleOf(job: number): Promise<Schedule> {
  const card = { date: TODAY, projectId: job, associatedId: costCentreOf(job) };
  const stored = await TestBed.inject(SchedulesDbService).get({ filters: card, returnFirst: true });
  return stored ?? Object.assign(new Schedule(), { ...card, scheduleType: SCHEDULE_JOB_TYPE });
}

async function store(schedule: Schedule): Promise<void> {
  const table = TestBed.inject(SchedulesDbService);
  schedule.draft = true;
  if (await table.getCount({ filters: { id: schedule.id } })) await table.updateRecordByUUID(schedule);
  else await table.store(schedule, true);
}

const withTime = ({ jobcardBlocks }: Schedule, time: string) => [
  ...jobcardBlocks.filter(({ startTime }) => startTime !== `${TODAY} ${time}`),
  blockAt(time),
];

function take({ materialUsed }: Schedule, item: number, quantity: number): void {
  const entry = materialUsed.find(({ tarVEXId }) => tarVEXId === item);
  if (entry) entry.usedQty += quantity;
  else materialUsed.push({ tarVEXId: item, usedQty: quantity, enterpriseQty: 0, storageDeviceId: VAN });
}

function blockAt(time: string): ScheduleBlock {
  const block = Object.assign(new ScheduleBlock(), { labourTypeId: 1, isJobCard: true });
  block.setStartTime(`${TODAY} ${time}`);
  block.setEndTime(`${TODAY} ${time.replace(':00', ':45')}`);
  return block;
}
