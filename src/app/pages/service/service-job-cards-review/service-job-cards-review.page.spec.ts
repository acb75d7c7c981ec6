import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { AuditsService } from '../../../areas/audits/audits.service';
import { ToDoAudit } from '../../../areas/audits/to-do-audit';
import { MobileStatus } from '../../../areas/company/mobile-status';
import { MobileStatusesService } from '../../../areas/company/mobile-statuses.service';
import { TimesheetConfig } from '../../../areas/company/timesheet-config';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { Job } from '../../../areas/projects/job';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { SCHEDULE_JOB_TYPE, Schedule } from '../../../areas/time/schedule';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { ToastService } from '../../../base/basics/toast.service';
import { InvoiceApiMessageService } from '../../../base/queue/invoice-api-message.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { ServiceJobCardsReviewPage } from './service-job-cards-review.page';

const DAY = '2026-03-05';
const audits = [{ tarVEXId: 5, required: true }, { tarVEXId: 6 }] as ToDoAudit[];

const presentToast = vi.fn();

/** Opens the review of a card in a company that has the completion statuses `names`. */
async function open(names: string[], changes: object = {}) {
  TestBed.configureTestingModule({
    providers: [withServer(), UserService, { provide: ToastService, useValue: { presentToast } }],
  });
  await TestBed.inject(MobileStatusesService).store(
    names.map((Name, index) => fromServer(MobileStatus, { ID: index + 1, Name, CompanyID: 2, ScheduleEffect: 3 })),
  );
  const projectInfo = fromServer(Job, { Id: 4, CompanyId: 2, CustomerName: 'Ann Lee', ...changes });
  const schedule = Object.assign(new Schedule(), { date: DAY, projectId: 4, associatedId: 41 });
  schedule.scheduleType = SCHEDULE_JOB_TYPE;
  const opened = { projectInfo, schedule, currentDate: DAY, scheduleBlockId: null, tempData: {}, hasEdits: false };
  const servicejobCard = TestBed.inject(OpenCardsService).open(opened);
  TestBed.inject(ServiceCardsService).toReview({ servicejobCard, materialStock: [] });
  const page = TestBed.createComponent(ServiceJobCardsReviewPage);
  const element = page.nativeElement as HTMLElement;
  const show = async () => {
    page.autoDetectChanges();
    await page.componentInstance.ionViewWillEnter();
    await page.whenStable();
  };
  return { page, element, show };
}

it.each([
  ['without required audits', 0, 0, ['Completed', 'Parts'], ['Completed', 'Parts'], false],
  ['with a required audit that failed', 1, 0, ['Completed', 'Parts'], ['Parts'], false],
  ['with a required audit that nobody has done', 1, 1, ['Completed', 'Parts'], ['Parts'], true],
  ['with a required audit and no other status', 1, 0, ['Completed'], [], undefined],
])('a job %s', async (_, requiredAuditCount, undone, statuses, offered, isLocked) => {
  const { element, show } = await open(statuses);
  const auditsService = TestBed.inject(AuditsService);
  vi.spyOn(auditsService, 'getProjectAudits').mockResolvedValue({
    audits: requiredAuditCount ? audits : [],
    requiredAuditCount,
  });
  vi.spyOn(auditsService, 'filterFailedPostAudits').mockResolvedValue(undone);
  await show();
  expect([...element.querySelectorAll('ion-select-option')].map(({ textContent }) => textContent)).toEqual(offered);
  expect(element.querySelector<HTMLIonSelectElement>('ion-select')?.disabled).toBe(isLocked);
  const texts = textsOf(element);
  expect(texts.includes('You have required post-audits.')).toBe(!!requiredAuditCount);
  expect(texts.includes('No completion status available.')).toBe(!offered.length);
  expect(texts.includes('Stop work and Finish')).toBe(!!offered.length);
});

it('a finish that can’t be queued leaves the card as it was, and says so', async () => {
  const { page, show } = await open(['Completed'], { SitePrimaryContactEmail: '', CustomerEmail: 'ann@mail.example' });
  await show();
  const { componentInstance: review } = page;
  expect(review['emailAddressListSelected']).toEqual(['ann@mail.example']);
  const forget = vi.spyOn(TestBed.inject(OpenCardsService), 'forget');
  const stopWork = vi.spyOn(TestBed.inject(TimeTravelService), 'stopWork');
  stopWork.mockRejectedValue(new Error('The disk is full'));
  await Promise.all([review['stopWorkAndFinish'](), review['stopWorkAndFinish']()]);
  expect(stopWork).toHaveBeenCalledTimes(1);
  expect(forget).not.toHaveBeenCalled();
  expect(presentToast.mock.calls.at(-1)![0]).toContain('could not be saved on this device');
  expect(review['ending'].finished).toBeUndefined();
});

it('finishes at the next tap, even while the toast still says what was missing', async () => {
  const { page, element, show } = await open(['Completed']);
  await show();
  const stopWork = vi.spyOn(TestBed.inject(TimeTravelService), 'stopWork').mockRejectedValue(false);
  presentToast.mockReturnValueOnce(new Promise(() => {}));
  const tap = async (changes: object) => {
    Object.assign(page.componentInstance, changes);
    page.changeDetectorRef.markForCheck();
    await page.whenStable();
    element.querySelector<HTMLElement>('ion-footer ion-button')!.click();
    await page.whenStable();
  };
  await tap({ finishStatus: 1, email: true });
  expect(presentToast).toHaveBeenLastCalledWith('Please add a recipient email address.');
  await tap({ email: false });
  expect(stopWork).toHaveBeenCalledTimes(1);
});

it('a job isn’t billed without a word about its draft in Sales', async () => {
  const { page, show } = await open(['Completed']);
  await show();
  const ask = vi.spyOn(TestBed.inject(NextStepsService), 'ask').mockResolvedValue('Cancel');
  const stopWork = vi.spyOn(TestBed.inject(TimeTravelService), 'stopWork').mockRejectedValue(false);
  const finish = async (isInvoicing: boolean) => {
    Object.assign(page.componentInstance, { finishStatus: 1, isInvoicing });
    await page.componentInstance['stopWorkAndFinish']();
    return [ask.mock.calls.length, stopWork.mock.calls.length];
  };
  const drafts = TestBed.inject(ProjectsService);
  const draft = (changes: object) =>
    Object.assign(fromServer(SalesProject, { Id: 4 }), { draft: true, isQuote: false }, changes);
  // The quote with the same number is another sale, and notes aren't on the bill.
  await drafts.store([draft({ isQuote: true, description: 'New taps' }), draft({ notes: 'Key at the neighbour' })]);
  expect(await finish(true)).toEqual([0, 1]);
  await drafts.store(draft({ description: 'New taps' }));
  expect(await finish(false)).toEqual([0, 2]);
  expect(await finish(true)).toEqual([1, 2]);
  ask.mockResolvedValue('Continue');
  expect(await finish(true)).toEqual([2, 3]);
});

it('offers to try again once a try has failed', async () => {
  const { page, element, show } = await open(['Completed']);
  await show();
  const { componentInstance: review } = page;
  Object.assign(review, { finishStatus: 1, isInvoicing: true });
  vi.spyOn(TestBed.inject(NextStepsService), 'askToRetry').mockResolvedValue(false);
  const steps: string[] = [];
  const look = async () => {
    page.changeDetectorRef.markForCheck();
    await page.whenStable();
    steps.push(textsOf(element.querySelector('ion-footer')!).at(-1)!);
  };
  vi.spyOn(TestBed.inject(InvoiceApiMessageService), 'invoiceForegroundSyncing').mockImplementation(async () => {
    await look();
    return { success: false, message: '', data: null };
  });
  await review['stopWorkAndFinish']();
  await look();
  expect(steps).toEqual(['Stop work and Finish', 'Try again']);
});

it.each([
  ['forgotten overnight', '2026-03-06 08:00', true],
  ['of a long day', `${DAY} 23:15`, false],
])('a recording %s', async (_, endTime, isNamed) => {
  const { page, element, show } = await open(['Completed']);
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(endTime.replace(' ', 'T')) });
  const { projectInfo, schedule } = page.componentInstance['card'];
  const begun = { date: DAY, startTime: `${DAY} 15:15`, actualStartDate: DAY, actualStartTime: '15:15' };
  await TestBed.inject(ScheduleBlockTSService).store({ ...begun, isWork: true, projectInfo, schedule });
  await show();
  await page.whenStable();
  const texts = textsOf(element);
  expect(texts.some(text => text.startsWith('This recording is'))).toBe(isNamed);
  expect(texts).toContain('03:15 pm - -- : --');
  vi.useRealTimers();
});

it.each([
  ['nothing before a visit begins', '07:30', undefined, ['Not recorded'], []],
  [
    'what was planned until now',
    '14:00',
    undefined,
    ['08:00 am - 10:00 am', '01:00 pm - 02:00 pm'],
    ['08:00', '13:00'],
  ],
  ['the recording alone', '15:30', true, ['01:15 pm - -- : --'], ['13:15']],
  [
    'the plan without the recording',
    '15:30',
    false,
    ['08:00 am - 10:00 am', '01:00 pm - 03:00 pm'],
    ['08:00', '13:00'],
  ],
  ['once what was saved during the recording', '15:30', true, ['01:15 pm - -- : --'], ['13:15'], '14:15'],
])('the finish reports %s, as the review says', async (_, time, isIncluded, labour, starts, savedAt = '') => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T${savedAt || time}`) });
  const { page, element, show } = await open(['Completed']);
  const { schedule, projectInfo } = page.componentInstance['card'];
  schedule.scheduleBlocks = [
    { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00` },
    { StartTime: `${DAY} 13:00`, EndTime: `${DAY} 15:00` },
  ].map(block => fromServer(ScheduleBlock, block));
  const begun = { date: DAY, startTime: `${DAY} 13:15`, actualStartDate: DAY, actualStartTime: '13:15' };
  const recording = Object.assign(begun, {
    isWork: true,
    labourTypeId: 31,
    projectInfo,
    schedule,
  }) as unknown as RunningBlock;
  if (isIncluded !== undefined) await TestBed.inject(ScheduleBlockTSService).store(recording);
  if (savedAt) {
    await TestBed.inject(TimeTravelService).addWork(projectInfo, schedule);
    vi.setSystemTime(new Date(`${DAY}T${time}`));
  }
  await show();
  if (isIncluded === false) await page.componentInstance['includeRunningBlock'](false);
  page.changeDetectorRef.markForCheck();
  await page.whenStable();
  expect(textsOf(element).filter(text => / - |Not recorded/.test(text))).toEqual(labour);
  const finish = { statusId: 1, submitRunningBlock: isIncluded !== false };
  const finished = await TestBed.inject(TimeTravelService).stopWork(projectInfo, schedule, finish);
  expect(finished.schedule.jobcardBlocks.map(({ startTimeHHmm }) => startTimeHHmm)).toEqual(starts);
  vi.useRealTimers();
});

it('an hour of work after travel is an hour in the review and in what is sent', async () => {
  const at = (time: string) => vi.setSystemTime(new Date(`${DAY}T${time}`));
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T07:53`) });
  const { page, element, show } = await open(['Completed']);
  await TestBed.inject(TimesheetConfigService).store([
    fromServer(TimesheetConfig, { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7, GeoStamping: 0 }),
  ]);
  const timeTravel = TestBed.inject(TimeTravelService);
  const { schedule, projectInfo } = page.componentInstance['card'];
  await timeTravel.startTravel(projectInfo, schedule, { date: DAY });
  at('08:16');
  await timeTravel.startWork(projectInfo, schedule);
  at('09:16');
  await show();
  expect(element.querySelector('.running')!.textContent).toMatch(/08:15 am.*1 hr/s);
  const finish = { statusId: 1, submitRunningBlock: true };
  const { schedule: finished } = await timeTravel.stopWork(projectInfo, schedule, finish);
  expect(finished.jobcardBlocks.map(({ hours }) => hours)).toEqual([0.25, 1]);
  vi.useRealTimers();
});
