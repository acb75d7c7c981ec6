import { TestBed } from '@angular/core/testing';
import type { ActionSheetOptions } from '@ionic/angular';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { withSqlite } from '../../../testing/local-store';
import { TimesheetConfig } from '../../areas/company/timesheet-config';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { Job } from '../../areas/projects/job';
import { ScheduleBlock } from '../../areas/time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../../areas/time/schedule-block-ts.service';
import { StoppedRecordingsService } from '../../areas/time/stopped-recordings.service';
import { TimeSelectionUtils } from '../../areas/time/time-selection-utils.service';
import { AlertService } from '../../base/basics/alert.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastService } from '../../base/basics/toast.service';
import { fromServer } from '../../base/store/from-server';
import { EnteredTimes, TimeSelectionComponent } from './time-selection.component';

const DAY = '2030-03-05';
const NEXT_DAY = '2030-03-06';
const job = fromServer(Job, { Id: 57 });
const otherJob = fromServer(Job, { Id: 58 });
const blockOf = (startTime: string | null, endTime: string | null) =>
  Object.assign(new ScheduleBlock(), { startTime, endTime });

describe('TimeSelectionComponent', () => {
  let table: ScheduleBlockTSService;
  let pickedTime: string;
  let choices: string[];
  const toast = vi.fn(async (_text: string) => {});
  const confirm = vi.fn(async () => true);
  const navigate = vi.fn(async (_address: string) => true);

  const at = (time: string) => vi.setSystemTime(new Date(`${time.length > 8 ? time : `${DAY}T${time}`}`));
  const record = (running: Partial<RunningBlock> = {}) =>
    table.store({ date: DAY, startTime: '10:00', actualStartTime: '10:03:20', projectInfo: job, ...running });

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
    at('10:03:20');
    toast.mockClear();
    const picked = async () => ({ data: pickedTime, role: 'done' });
    const picker = { present: async () => {}, onWillDismiss: picked, onDidDismiss: picked };
    const sheet = async ({ buttons }: ActionSheetOptions) => {
      const choice = choices.shift()!;
      return {
        present: async () => {},
        onDidDismiss: async () => buttons.find(button => (button as { text: string }).text.startsWith(choice)),
      };
    };
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        TimeSelectionUtils,
        { provide: ActionSheetController, useValue: { create: sheet } },
        { provide: AlertService, useValue: { confirm } },
        { provide: ModalController, useValue: { create: async () => picker } },
        { provide: NavController, useValue: { navigateForward: navigate } },
        { provide: ToastService, useValue: { presentToast: toast } },
      ],
    });
    table = TestBed.inject(ScheduleBlockTSService);
    const config = fromServer(TimesheetConfig, { CompanyId: 0, ScheduleFormat: 15, TimeBlockThreshold: 7 });
    await TestBed.inject(TimesheetConfigService).store([config]);
  });

  async function open(inputs: Partial<TimeSelectionComponent> = {}) {
    const fixture = TestBed.createComponent(TimeSelectionComponent);
    Object.assign(fixture.componentInstance, { projectInfo: job, currentDate: DAY, ...inputs });
    const told: (string | EnteredTimes)[] = [];
    const { saveTimes, createNewSchedule, deleteTimeBlock } = fixture.componentInstance;
    for (const times of [saveTimes, createNewSchedule]) times.subscribe((entered: EnteredTimes) => told.push(entered));
    deleteTimeBlock.subscribe(() => told.push('deleted'));
    fixture.componentRef.setInput('companyId', 0);
    fixture.autoDetectChanges();
    const page: HTMLElement = fixture.nativeElement;
    const text = () => page.textContent!.replace(/\s+/g, ' ').trim();
    await vi.waitFor(() => expect(text() || told.length).toBeTruthy());
    return {
      told,
      text,
      tap: (name: string) =>
        [...page.querySelectorAll('ion-button')].find(({ textContent }) => textContent!.trim() === name)!.click(),
      discard: () => page.querySelector<HTMLElement>('ion-item ion-button')!.click(),
      pick: (title: 'Start' | 'End', time: string) => {
        pickedTime = time;
        [...page.querySelectorAll('button')].find(({ textContent }) => textContent!.startsWith(title))!.click();
      },
      last: () => {
        const { startTime, endTime } = told.at(-1) as EnteredTimes;
        return [startTime, endTime];
      },
      chooseCompany: (id: number) => fixture.componentRef.setInput('companyId', id),
      refresh: () => fixture.detectChanges(),
      close: () => fixture.destroy(),
    };
  }

  it('counts a recording on after a restart, and gives its rounded times', async () => {
    const first = await open();
    first.tap('START RECORDING');
    await vi.waitFor(() => expect(first.last()).toEqual([`${DAY} 10:00`, null]));
    expect(await table.getDbData()).toMatchObject({ startTime: '10:00', actualStartTime: '10:03:20', date: DAY });
    first.close();

    at('11:20:00');
    const second = await open();
    await vi.waitFor(() => expect(second.text()).toContain('Recorded time: 1:16:40'));
    at('11:23:20');
    vi.advanceTimersByTime(1000);
    second.refresh();
    expect(second.text()).toContain('Recorded time: 1:20:0');
    second.tap('Stop');
    expect(second.last()).toEqual([`${DAY} 10:00`, `${DAY} 11:30`]);
    await vi.waitFor(async () => expect(await table.getDbData()).toBeNull());
    expect(second.text()).toContain('Total time: 1:20:0');
  });

  it('rounds by the steps of the company that is chosen', async () => {
    const config = fromServer(TimesheetConfig, { CompanyId: 3, ScheduleFormat: 30, TimeBlockThreshold: 7 });
    await TestBed.inject(TimesheetConfigService).store([config]);
    const entry = await open({ projectInfo: null });
    entry.chooseCompany(3);
    await vi.waitFor(() => expect(TestBed.inject(TimeSelectionUtils).scheduleFormat).toBe(30));
    at('10:20:00');
    entry.tap('START RECORDING');
    await vi.waitFor(() => expect(entry.last()).toEqual([`${DAY} 10:30`, null]));
  });

  it('keeps a stopped recording as it is corrected, until it is discarded', async () => {
    const stopped = () => TestBed.inject(StoppedRecordingsService).get();
    const first = await open({ projectInfo: null });
    first.tap('START RECORDING');
    await vi.waitFor(() => expect(first.text()).toContain('Recorded time'));
    at('11:23:20');
    first.tap('Stop');
    await vi.waitFor(async () => expect(await table.getDbData()).toBeNull());
    expect(await stopped()).toMatchObject([{ startTime: `${DAY} 10:00`, endTime: `${DAY} 11:30`, projectInfo: null }]);
    first.close();

    const second = await open({ projectInfo: null });
    expect(second.last()).toEqual([`${DAY} 10:00`, `${DAY} 11:30`]);
    second.pick('End', '12:00');
    await vi.waitFor(async () => expect(await stopped()).toMatchObject([{ endTime: `${DAY} 12:00` }]));
    second.discard();
    await vi.waitFor(async () => expect(await stopped()).toEqual([]));
  });

  it('keeps what is typed before there is a job, until it is discarded', async () => {
    const kept = () => TestBed.inject(StoppedRecordingsService).get();
    const first = await open({ projectInfo: null });
    first.tap('ENTER TIMES');
    await vi.waitFor(() => expect(first.text()).toContain('Start'));
    first.pick('Start', '08:00');
    await vi.waitFor(async () => expect(await kept()).toMatchObject([{ endTime: `${DAY} 08:15`, projectInfo: null }]));
    first.close();

    const second = await open({ projectInfo: null });
    expect(second.last()).toEqual([`${DAY} 08:00`, `${DAY} 08:15`]);
    second.discard();
    await vi.waitFor(async () => expect(await kept()).toEqual([]));
  });

  it.each([
    [`${DAY} 10:00`, '10:05:00', `${DAY} 10:15`],
    [`${DAY} 23:45`, '23:58:00', `${NEXT_DAY} 00:00`],
    [`${DAY} 22:00`, `${NEXT_DAY}T00:03`, `${NEXT_DAY} 00:00`],
    [`${DAY} 22:00`, `${NEXT_DAY}T00:40`, `${NEXT_DAY} 00:45`],
    // Service rounds a start at 23:55 to midnight.
    [`${NEXT_DAY} 00:00`, '23:58:00', `${NEXT_DAY} 00:15`],
    [`${NEXT_DAY} 00:00`, `${NEXT_DAY}T02:00`, `${NEXT_DAY} 02:00`],
  ])('ends a recording of %s that is stopped at %s', async (startTime, stoppedAt, endTime) => {
    await record({ startTime });
    at(stoppedAt);
    const { told } = await open({ endAuotmaticRecording: true });
    const currentDate = startTime.slice(0, DAY.length);
    await vi.waitFor(() => expect(told.at(-1)).toEqual({ currentDate, startTime, endTime, projectTimeHasEdits: true }));
  });

  it('keeps the date of a start that is picked again unchanged', async () => {
    await record({ startTime: `${NEXT_DAY} 00:00` });
    const entry = await open();
    entry.pick('Start', '00:00');
    await new Promise(resolve => setTimeout(resolve));
    expect(await table.getDbData()).toMatchObject({ startTime: `${NEXT_DAY} 00:00` });
  });

  it.each([
    ['08:00', DAY, '07:01', DAY],
    ['06:00', DAY, '18:31', DAY],
    ['19:00', DAY, '06:32', DAY],
    ['00:15', DAY, '23:30', NEXT_DAY],
    ['00:00', DAY, '23:45', NEXT_DAY],
    ['23:45', DAY, '23:55', DAY],
    ['23:45', NEXT_DAY, '00:10', DAY],
  ])('picks %s as the start of a recording that began on %s at %s: that is on %s', async (time, date, start, day) => {
    const begun = { date, actualStartDate: date, actualStartTime: `${start}:20` };
    for (const ofService of [{}, { schedule: {} }]) {
      await record({ ...begun, ...ofService });
      const entry = await open({ currentDate: date });
      entry.pick('Start', time);
      const moved = { startTime: `${day} ${time}`, date: 'schedule' in ofService ? date : day };
      await vi.waitFor(async () => expect(await table.getDbData()).toMatchObject(moved));
      expect(entry.last()).toEqual([moved.startTime, null]);
      entry.close();
    }
  });

  it('leaves the end of a night on the next day while its times are corrected', async () => {
    const entry = await open({ scheduleBlock: blockOf(`${DAY} 22:00`, `${NEXT_DAY} 00:45`) });
    entry.pick('Start', '21:00');
    await vi.waitFor(() => expect(entry.last()).toEqual([`${DAY} 21:00`, `${NEXT_DAY} 00:45`]));
    entry.pick('End', '01:30');
    await vi.waitFor(() => expect(entry.last()).toEqual([`${DAY} 21:00`, `${NEXT_DAY} 01:30`]));
    // Another tap right away would count as the same.
    at('10:03:21');
    entry.pick('End', '23:00');
    await vi.waitFor(() => expect(entry.last()).toEqual([`${DAY} 21:00`, `${DAY} 23:00`]));
    expect(toast).not.toHaveBeenCalled();
  });

  const recordedBlock = Object.assign(blockOf(`${DAY} 10:00`, null), { id: 'recorded' });
  const planned = { scheduleBlock: blockOf(`${DAY} 08:00`, `${DAY} 09:20`) };
  it.each([
    ['Service: the present time', { isTimesheet: false, ...planned }, job, 'Total time: 0:00:00 Start10:00'],
    ['the recording of this block', { scheduleBlock: recordedBlock }, job, 'Recorded time: 0:00:00'],
    [
      'the times of a gap that begins when the recording does',
      { scheduleBlock: blockOf(`${DAY} 10:00`, null) },
      job,
      'Total time: 0:00:00 Start10',
    ],
    ['the times of a gap while the same job is recorded', planned, job, 'Total time: 1:20:00'],
    ['the block while another is recorded', planned, otherJob, 'Total time: 1:20:00'],
    ['a new block while another is recorded', { scheduleBlock: blockOf(null, null) }, otherJob, 'Record or enter'],
    ['whatever is recorded, before there is a block', { projectInfo: null }, otherJob, 'Recorded time: 0:00:00'],
    ['the block', planned, null, 'Total time: 1:20:00'],
    ['a block until midnight', { scheduleBlock: blockOf(`${DAY} 22:00`, `${DAY} 00:00`) }, null, 'Total time: 2:00:00'],
    [
      'the choice between recording and entering',
      {},
      null,
      'Record or enter time for this project. START RECORDING ENTER TIMES',
    ],
    ['no recording on another day', { currentDate: NEXT_DAY }, null, 'project. ENTER TIMES'],
  ])('shows %s', async (_, inputs, recorded, shown) => {
    if (recorded) await record({ projectInfo: recorded, scheduleBlockId: 'recorded' });
    const { text } = await open(inputs);
    await vi.waitFor(() => expect(text()).toContain(shown));
  });

  it('starts one recording by itself, for the block', async () => {
    const scheduleBlock = new ScheduleBlock();
    const first = await open({ startAuotmaticRecording: true, scheduleBlock });
    await vi.waitFor(async () => expect((await table.getDbData())!.scheduleBlockId).toBe(scheduleBlock.id));
    expect(first.last()).toEqual([`${DAY} 10:00`, null]);
    at('10:10:00');
    first.tap('Stop');
    await vi.waitFor(async () => expect(await table.getDbData()).toBeNull());
    expect((await open({ startAuotmaticRecording: true })).text()).toContain('Record or enter');
  });

  it('discards the running block for a new one, only if that was asked for', async () => {
    const running = await open({ projectInfo: otherJob });
    const [idle, unsure, wanted] = [await open(), await open(), await open()];
    running.tap('START RECORDING');
    await vi.waitFor(() => expect(running.text()).toContain('Recorded time'));
    at('10:30:00');

    choices = ['Cancel', 'Discard', 'Go to', 'Discard'];
    confirm.mockResolvedValueOnce(false);
    wanted.tap('START RECORDING');
    unsure.tap('START RECORDING');
    idle.tap('START RECORDING');
    await vi.waitFor(() =>
      expect(navigate).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^\/project-times\/58-/)),
    );
    expect(TestBed.inject(NavParamsService).navParams).toMatchObject({
      currentDate: DAY,
      projectInfo: { tarVEXId: 58 },
    });

    at('10:31:00');
    wanted.tap('START RECORDING');
    await vi.waitFor(() => expect(wanted.text()).toContain('Recorded time'));
    await vi.waitFor(() => expect(running.text()).toContain('Record or enter'));
    expect(idle.text() + unsure.text()).not.toContain('Recorded time');
    expect(await table.getDbData()).toMatchObject({ actualStartTime: '10:31:00', projectInfo: { tarVEXId: 57 } });
  });

  it('discards its own recording, and no other', async () => {
    await record({ projectInfo: otherJob });
    const idle = await open(planned);
    idle.discard();
    await vi.waitFor(() => expect(idle.told).toEqual(['deleted']));
    expect(await table.getDbData()).not.toBeNull();
  });

  it('tells the technician that a recording can’t be stored', async () => {
    const entry = await open();
    vi.spyOn(table, 'store').mockRejectedValue(new Error('The disk is full'));
    entry.tap('START RECORDING');
    await vi.waitFor(() => expect(toast.mock.calls[0][0]).toContain('could not be stored'));
    expect(entry.text()).toContain('Record or enter');
    expect(entry.told).toEqual([]);
  });
});
