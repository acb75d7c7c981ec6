import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { DayTimesService } from '../../../areas/agenda/day-times.service';
import { Job } from '../../../areas/projects/job';
import { ClockOnOffService } from '../../../areas/time/clock-on-off.service';
import { CLOCK_OFF } from '../../../areas/time/clock-record';
import { Schedule } from '../../../areas/time/schedule';
import { SchedulesDbService } from '../../../areas/time/schedules-db.service';
import { StoppedRecordingsService } from '../../../areas/time/stopped-recordings.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { ClockOffWarningPage } from './clock-off-warning.page';

const DAY = '2026-03-05';
const PAGE = '/timesheet-tabs/agenda-ts';

describe('ClockOffWarningPage', () => {
  const navigateForward = vi.fn();
  const navigateRoot = vi.fn();

  /** The technician clocks on at 8, works from 9 to 12, and clocks off at 5 pm. */
  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(new Date(`${DAY}T17:00:00`));
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [withServer(), UserService, { provide: NavController, useValue: { navigateForward, navigateRoot } }],
    });
    await TestBed.inject(UserService).update({ name: 'Ann', isTime24: false, currentModule: 'TS' });
    await record('09:00', '12:00');
    const startTimeClockOn = `${DAY} 08:00:00`;
    const clock = TestBed.inject(ClockOnOffService);
    await clock.getTimeSetting();
    await clock.store([{ userName: 'Ann', clockStatus: CLOCK_OFF, startTimeClockOn, endTimeClockOff: null }]);
    await clock.presentClockOffWarning(PAGE);
  });

  const record = (from: string, to: string) => {
    const block = { StartTime: `${DAY} ${from}`, EndTime: `${DAY} ${to}`, Hours: 3 };
    const Blocks = [block, { ...block, IsJobCard: true }];
    const schedule = { Date: DAY, ProjectId: 4, AssociatedId: Number(from.slice(0, 2)), ScheduleType: 3, Blocks };
    return TestBed.inject(SchedulesDbService).updateMultiple([fromServer(Schedule, schedule)]);
  };

  /** After each gap the navigation makes the page anew, and other pages have left their parameters. */
  async function open(): Promise<HTMLElement> {
    TestBed.inject(NavParamsService).navParams = {};
    const fixture = TestBed.createComponent(ClockOffWarningPage);
    await fixture.componentInstance.ionViewWillEnter();
    fixture.detectChanges();
    return fixture.nativeElement;
  }

  const rows = (page: HTMLElement) => [...page.querySelectorAll('ion-item')];
  const handedOver = () => TestBed.inject(NavParamsService).navParams;

  it('hands over one gap, or all gaps of a day', async () => {
    const [all, morning] = rows(await open());
    expect(textsOf(morning)).toEqual(['08:00 am - 09:00 am', 'Record as']);
    const gap = { date: DAY, startTime: '08:00', endTime: '09:00' };
    morning.click();
    expect(handedOver()).toMatchObject({ scheduleTimeBlock: gap, recordAs: true, currentDate: DAY });
    all.click();
    const isRecordAllArray = [gap, { date: DAY, startTime: '12:00', endTime: '17:00' }];
    expect(handedOver()).toMatchObject({
      scheduleTimeBlock: gap,
      recordAs: false,
      recordAllAs: true,
      isRecordAllArray,
    });
    expect(navigateForward).toHaveBeenLastCalledWith('/schedule-block');
  });

  it('leads to a planned visit in a gap and to what isn’t submitted before it names the gaps', async () => {
    const Blocks = [{ StartTime: `${DAY} 14:00`, EndTime: `${DAY} 15:00` }];
    const plan = fromServer(Schedule, { Date: DAY, ProjectId: 5, AssociatedId: 51, ScheduleType: 3, Blocks });
    await TestBed.inject(SchedulesDbService).updateMultiple([plan]);
    const recorded = { date: DAY, startTime: `${DAY} 08:00`, endTime: `${DAY} 09:00` };
    await TestBed.inject(StoppedRecordingsService).keep({
      id: 'a',
      ...recorded,
      projectInfo: { customerName: 'Acme' },
    });
    const [visit, unsubmitted, ...gaps] = rows(await open());
    expect([visit, unsubmitted, ...gaps].map(row => textsOf(row)[0])).toEqual([
      '02:00 pm - 03:00 pm',
      '08:00 am - 09:00 am',
      'Record all as',
      '12:00 pm - 05:00 pm',
    ]);
    unsubmitted.click();
    await vi.waitFor(() =>
      expect(handedOver()).toMatchObject({ projectInfo: { customerName: 'Acme' }, currentDate: DAY }),
    );
    visit.click();
    const { id } = plan.scheduleBlocks[0];
    await vi.waitFor(() => expect(handedOver()).toMatchObject({ scheduleBlockId: id, page: 'clock-off-warning' }));
    expect(navigateForward).toHaveBeenLastCalledWith('/project-times');
  });

  it('names a visit once while what was recorded there isn’t submitted, and still the next one of that job', async () => {
    const Blocks = ['13:00', '15:00'].map(time => ({
      StartTime: `${DAY} ${time}`,
      EndTime: `${DAY} ${time.slice(0, 2)}:45`,
    }));
    const plan = fromServer(Schedule, { Date: DAY, ProjectId: 5, AssociatedId: 51, ScheduleType: 3, Blocks });
    await TestBed.inject(SchedulesDbService).updateMultiple([plan]);
    const recorded = { id: 'a', date: DAY, startTime: `${DAY} 13:15`, endTime: `${DAY} 13:30` };
    await TestBed.inject(StoppedRecordingsService).keep({ ...recorded, projectInfo: fromServer(Job, { Id: 5 }) });
    const [visit, unsubmitted, all] = rows(await open());
    expect([visit, unsubmitted, all].map(row => textsOf(row)[0])).toEqual([
      '03:00 pm - 03:45 pm',
      '01:15 pm - 01:30 pm',
      'Record all as',
    ]);
  });

  it('can be left if the visits can’t be read', async () => {
    vi.spyOn(TestBed.inject(DayTimesService), 'getTimes').mockRejectedValue(new Error('disk error'));
    const page = await open();
    expect([...page.querySelectorAll('ion-footer ion-button')]).toMatchObject([
      { disabled: false },
      { disabled: false },
    ]);
  });

  it('offers what is left after each gap, and clocks off by itself after the last', async () => {
    await record('08:00', '09:00');
    const page = await open();
    expect(rows(page).map(row => [row.disabled, ...textsOf(row)])).toEqual([
      [true, 'Record all as'],
      [false, '12:00 pm - 05:00 pm', 'Record as'],
    ]);
    expect(navigateRoot).not.toHaveBeenCalled();
    await record('12:00', '17:00');
    await open();
    expect(handedOver()).toMatchObject({ isClockContinue: true, workDay: '9:00:00' });
    expect(navigateRoot).toHaveBeenCalledWith(PAGE);
  });
});
