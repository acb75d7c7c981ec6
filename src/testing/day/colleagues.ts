import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { NORMAL_TIME } from '../../../dev/tenant/sample/setup';
import type { Tenant } from '../../../dev/tenant/tenant';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { SCHEDULE_JOB_TYPE, Schedule } from '../../app/areas/time/schedule';
import { SchedulesDbService } from '../../app/areas/time/schedules-db.service';
import { SchedulesService } from '../../app/areas/time/schedules.service';
import { TimeSelectionUtils } from '../../app/areas/time/time-selection-utils.service';
import { TimesForOthers } from '../../app/areas/time/times-for-others.service';
import { Deeds, TODAY, costCentreOf, deed, unlessLoggedOut } from './deeds';

const JOB = 1010;

const aColleague = fc.constantFrom(22, 23);
const anEnd = fc.option(fc.constantFrom('30', '45'));

/** The time of colleagues on a job. The technician corrects it, while they or the office report it, too. */
export class Colleagues implements Deeds {
  /**
   * The time that the server must have in the end: the minute of its end, by the colleague's id and the hour of its
   * start. The technician enters time in the morning, the colleagues in the afternoon.
   */
  private readonly times = new Map<string, string>();
  /**
   * What the technician has typed and not submitted yet, by the keys of `times`. Null stands for time that he has
   * discarded.
   */
  private readonly typed = new Map<string, string | null>();
  private page?: { app: object; times: TimesForOthers };
  /** The app in which the technician waits for his last step. After a restart, he needn't wait. */
  private busy?: object;
  private office!: Tenant;

  readonly all = {
    'edit times of others': deed([aColleague, fc.constantFrom('08', '10'), anEnd], (id, hour, minutes) =>
      this.act(async () => {
        const times = await this.open();
        const [startTime, endTime] = [`${hour}:00`, `${hour}:${minutes}`];
        const technician = times.technicians!.find(one => one.id === id);
        const block = technician?.scheduleBlocks.find(one => one.startTime === startTime);
        if (!minutes) {
          if (!block) return;
          times.deleteTimeBlock(technician!, block);
        } else if (block) times.setTimes(technician!, block, { startTime, endTime });
        else {
          times.addOthers({ id, name: '' });
          Object.assign(times.newBlock!.block, { startTime, endTime });
          times.updateNewBlock();
        }
        this.typed.set(`${id} ${hour}`, minutes);
        await times.keepTyped();
      }),
    ),
    'submit times of others': deed([], () => this.act(() => this.submit())),
    'submit time with colleague': deed([aColleague, fc.constantFrom('08', '10')], async (id, hour) => {
      // While "Edit times" is open, it covers the page on which the technician submits his own time.
      if (this.busy === this.app || this.typed.size || this.times.has(`${id} ${hour}`)) return;
      this.page = undefined;
      const job = (await TestBed.inject(JobsService).getBytarVEXId(JOB))!;
      const service = TestBed.inject(SchedulesService);
      const associatedId = costCentreOf(JOB);
      const [stored] = await TestBed.inject(SchedulesDbService).get({ filters: { date: TODAY, associatedId } });
      const schedule = stored ?? (await service.makeNewScheduleObject(TODAY, associatedId, job, false));
      const findBlock = () => schedule.jobcardBlocks.find(({ startTime }) => startTime === `${TODAY} ${hour}:00`);
      if (!findBlock()) {
        // This time ends later than any that is typed on "Edit times". If two times were joined by mistake, the end
        // would show it.
        const [startTime, endTime] = [`${hour}:00`, `${hour}:50`];
        await service.addBlockToSchedule({ date: TODAY, startTime, endTime, labourTypeId: NORMAL_TIME }, schedule);
      }
      findBlock()!.employeeIds = [id];
      await service.submitSchedules([schedule], job, 'TS');
      this.times.set(`${id} ${hour}`, '50');
    }),
    'colleague reports his time': deed([aColleague, fc.constantFrom('13', '15'), anEnd], async (id, hour, minutes) => {
      // The colleague waits while the app asks the server for these times. Otherwise nobody could tell whether the
      // answer contains his change.
      if (this.busy === this.app) return;
      const card = this.findCard(id);
      const startTime = `${TODAY} ${hour}:00`;
      const others = card['Blocks'].filter(({ StartTime }: ServerRecord) => StartTime !== startTime);
      const block = { StartTime: startTime, EndTime: `${TODAY} ${hour}:${minutes}`, LabourTypeId: NORMAL_TIME };
      const listed = [false, true].map(IsJobCard => ({ ...block, IsJobCard }));
      this.office.save(this.office.state.schedules, { ...card, Blocks: [...others, ...(minutes ? listed : [])] });
      this.keep(`${id} ${hour}`, minutes);
    }),
  };

  plan({ schedules }: State, office: Tenant): void {
    this.office = office;
    for (const EmployeeID of [22, 23])
      schedules.push({
        Id: 90 + EmployeeID,
        CompanyId: 0,
        EmployeeID,
        Date: TODAY,
        Blocks: [],
        MaterialsUsed: [],
        ProjectId: JOB,
        AssociatedId: costCentreOf(JOB),
        ScheduleType: SCHEDULE_JOB_TYPE,
      });
  }

  private findCard(id: number): ServerRecord {
    return this.office.state.schedules.find(({ Id }) => Id === 90 + id)!;
  }

  private get app(): EnvironmentInjector {
    return TestBed.inject(EnvironmentInjector);
  }

  private keep(time: string, minutes: string | null): void {
    if (minutes) this.times.set(time, minutes);
    else this.times.delete(time);
  }

  private async act(work: () => Promise<unknown>): Promise<void> {
    const { app } = this;
    if (this.busy === app) return;
    this.busy = app;
    void unlessLoggedOut(work().then(() => true))
      // A logout closes the page, so the next step has to open it again.
      .then(isDone => isDone || (this.page = undefined))
      .catch(() => undefined)
      .finally(() => this.busy === app && (this.busy = undefined));
  }

  private async open(): Promise<TimesForOthers> {
    const { app } = this;
    if (this.page?.app === app) return this.page.times;
    const times = createEnvironmentInjector([TimesForOthers, TimeSelectionUtils], app).get(TimesForOthers);
    const job = (await TestBed.inject(JobsService).getBytarVEXId(JOB))!;
    const card = { date: TODAY, projectId: JOB, associatedId: costCentreOf(JOB), scheduleType: SCHEDULE_JOB_TYPE };
    await times.open(job, Object.assign(new Schedule(), card));
    await times.load();
    // The page opens with what it has kept of the technician's typing. The rest no longer counts.
    for (const time of this.typed.keys()) {
      const [id, hour] = time.split(' ');
      const blocks = times.technicians!.find(one => one.id === Number(id))?.scheduleBlocks;
      this.typed.set(time, blocks?.find(({ startTime }) => startTime === `${hour}:00`)?.endTime.slice(3) ?? null);
    }
    this.page = { app, times };
    return times;
  }

  private async submit(): Promise<void> {
    const times = await this.open();
    if (times.hasEdits() && !(await times.submit())) return;
    for (const time of this.typed) this.keep(...time);
    this.typed.clear();
    this.page = undefined;
    await times.forgetTyped();
  }

  /** Submits what the technician has typed and not submitted yet. */
  async end(): Promise<void> {
    await this.submit();
  }

  async check(): Promise<void> {
    const there = [22, 23].flatMap(id =>
      this.findCard(id)
        ['Blocks'].filter(({ IsJobCard }: ServerRecord) => IsJobCard)
        .map(({ StartTime, EndTime }: ServerRecord) => `${id} ${StartTime.slice(11, 13)} ${EndTime.slice(14)}`),
    );
    expect(there.sort()).toEqual([...this.times].map(time => time.join(' ')).sort());
  }
}
