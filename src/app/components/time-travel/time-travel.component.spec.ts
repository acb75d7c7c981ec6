import { ComponentFixture, TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { MobileStatus } from '../../areas/company/mobile-status';
import { MobileStatusesService } from '../../areas/company/mobile-statuses.service';
import { TimesheetConfig } from '../../areas/company/timesheet-config';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { Job } from '../../areas/projects/job';
import { JobsService } from '../../areas/projects/jobs.service';
import { OpenCard } from '../../areas/service/open-card';
import { OpenCardsService } from '../../areas/service/open-cards.service';
import { DiscardQuestionService } from '../../areas/time/discard-question.service';
import { Schedule } from '../../areas/time/schedule';
import { ScheduleBlockTSService } from '../../areas/time/schedule-block-ts.service';
import { ScheduleRate } from '../../areas/time/schedule-rate';
import { ScheduleRatesService } from '../../areas/time/schedule-rates.service';
import { TravelRate } from '../../areas/time/travel-rate';
import { TravelRatesService } from '../../areas/time/travel-rates.service';
import { AlertService } from '../../base/basics/alert.service';
import { NetworkService } from '../../base/device/network.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { TimeTravelComponent } from './time-travel.component';

const DAY = '2026-03-05';
const TRAVEL_RATE = 31;
const WORK_RATE = 41;
const OVERTIME = 42;

let permission: 'granted' | 'denied';
let sheetRole: string;
let fixture: ComponentFixture<TimeTravelComponent>;
const navigateForward = vi.fn();
const createSheet = vi.fn();

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T08:07`) });
  navigateForward.mockClear();
  createSheet.mockResolvedValue({ present: async () => {}, onDidDismiss: async () => ({ role: sheetRole }) });
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      { provide: NetworkService, useValue: { isOnline$: of(false) } },
      { provide: NavController, useValue: { navigateForward } },
      { provide: ActionSheetController, useValue: { create: createSheet } },
      { provide: DiscardQuestionService, useValue: { ask: async () => true } },
    ],
  });
  permission = 'granted';
  onPhone({
    Geolocation: {
      checkPermissions: async () => ({ location: permission }),
      requestPermissions: async () => ({ location: permission }),
      getCurrentPosition: async () => ({ coords: { latitude: -27.5, longitude: 153 } }),
    },
  });
  await TestBed.inject(UserService).update({ defaultCompany: { id: 2 }, currentModule: 'SE' });
  await TestBed.inject(TimesheetConfigService).store([
    fromServer(TimesheetConfig, { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7, GeoStamping: 2 }),
  ]);
  await TestBed.inject(ScheduleRatesService).store(
    [WORK_RATE, OVERTIME].map(Id =>
      fromServer(ScheduleRate, { Id, CompanyId: 2, ShowInMobile: true, ActivityOnly: false }),
    ),
  );
  await TestBed.inject(MobileStatusesService).store(
    ['Travelling', 'Onsite'].map((Name, at) => fromServer(MobileStatus, { ID: at + 1, Name, IsQuote: 0 })),
  );
});
afterEach(() => void vi.useRealTimers());

const storeTravelRate = (IsDefault: boolean) =>
  TestBed.inject(TravelRatesService).store([fromServer(TravelRate, { ID: TRAVEL_RATE, CompanyID: 2, IsDefault })]);

async function show(planned?: ServerRecord, currentDate = DAY): Promise<OpenCard> {
  const Sections = { 500: { Departments: { 501: { DepartmentName: 'Plumbing' }, 502: {} } } };
  const projectInfo = fromServer(Job, { Id: 1001, CompanyId: 2, IsService: true, Sections });
  await TestBed.inject(JobsService).store([projectInfo]);
  const Blocks = planned ? [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, ...planned }] : [];
  const record = { Date: currentDate, ProjectId: 1001, AssociatedId: 501, ScheduleType: 3, Blocks };
  const schedule = fromServer(Schedule, record);
  const scheduleBlockId = schedule.scheduleBlocks[0]?.id;
  const card = await TestBed.inject(OpenCardsService).openWith({ projectInfo, schedule, currentDate, scheduleBlockId });
  fixture = TestBed.createComponent(TimeTravelComponent);
  fixture.componentRef.setInput('card', card);
  fixture.componentRef.setInput('preAudits', { audits: [], requiredAuditCount: 1 });
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(fixture.componentInstance['isReady']).toBe(true));
  fixture.detectChanges();
  return card;
}

const texts = () => textsOf(fixture.nativeElement);
const running = () => TestBed.inject(ScheduleBlockTSService).getDbData();
async function tap(text: string): Promise<void> {
  const buttons: HTMLElement[] = [...fixture.nativeElement.querySelectorAll('ion-button')];
  buttons.find(({ textContent }) => textContent!.includes(text))!.click();
}

it.each([
  ['at its own rate', { LabourTypeId: OVERTIME }, OVERTIME],
  ['at the usual rate if the opened block is travel', { LabourTypeId: TRAVEL_RATE }, WORK_RATE],
  ['at the usual rate if nothing was planned', undefined, WORK_RATE],
])('planned work starts %s', async (_, planned, labourTypeId) => {
  await storeTravelRate(true);
  await show(planned);
  await tap('START WORK');
  await vi.waitFor(() => expect(texts()).toContain('Work Start'));
  expect(texts()).toContain('08:00 am');
  expect(await running()).toMatchObject({ isWork: true, labourTypeId });
});

it('travel starts without a default rate, and once discarded it is no part of the work on the same job', async () => {
  await storeTravelRate(false);
  const card = await show();
  await tap('START TRAVEL');
  await vi.waitFor(() => expect(texts()).toContain('Travel start'));
  fixture.destroy();

  vi.setSystemTime(new Date(`${DAY}T09:00`));
  const other = await show();
  // Another cost centre of the job, where the running travel must be discarded before work can start.
  other.schedule.associatedId = 502;
  fixture.componentRef.setInput('reloadComponent', 1);
  await vi.waitFor(() => expect(texts()).toContain('START WORK'));
  sheetRole = 'discard';
  await tap('START WORK');
  await vi.waitFor(() => expect(texts()).toContain('Work Start'));
  expect(await running()).toMatchObject({ isWork: true, startTime: `${DAY} 09:00` });
  expect(other.schedule.jobcardBlocks).toEqual([]);
  expect(card.hasEdits).toBe(false);
});

it('without the position that the company wants nothing starts, and the required audits open all the same', async () => {
  await storeTravelRate(true);
  await show();
  permission = 'denied';
  await tap('START WORK');
  await vi.waitFor(() => expect(navigateForward).toHaveBeenCalledWith('/audits'));
  expect(await running()).toBeNull();
  expect(texts()).toContain('START WORK');
});

it('nothing starts on a card of another day, nor on one that lay open overnight', async () => {
  const notice = 'You can only start travel and start work on the current day.';
  await show(undefined, '2026-03-06');
  expect(texts()).toContain(notice);
  expect(texts()).not.toContain('START WORK');

  await show();
  vi.setSystemTime(new Date('2026-03-06T07:00'));
  await tap('START WORK');
  await vi.waitFor(() => expect(texts()).toContain(notice));
  expect(await running()).toBeNull();
});

it('a pause names the length of a recording that was forgotten overnight', async () => {
  await show();
  await tap('START WORK');
  await vi.waitFor(() => expect(texts()).toContain('Work Start'));
  vi.setSystemTime(new Date('2026-03-06T07:00'));
  await fixture.componentInstance['showPauseStatusList']();
  expect(createSheet.mock.calls.at(-1)![0].header).toContain('Did you forget to stop it?');
});

it('work names the length of a drive that was forgotten overnight', async () => {
  await storeTravelRate(true);
  const present = vi.spyOn(TestBed.inject(AlertService), 'present').mockResolvedValue();
  await show();
  await tap('START TRAVEL');
  await vi.waitFor(() => expect(texts()).toContain('Travel start'));
  vi.setSystemTime(new Date('2026-03-06T07:00'));
  await tap('Start work');
  await vi.waitFor(() => expect(texts()).toContain('Work Start'));
  expect(present).toHaveBeenCalledExactlyOnceWith({ title: expect.stringContaining('Did you forget to stop it?') });
});
