import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { DayTime, DayTimesService } from '../../../areas/agenda/day-times.service';
import { UserService } from '../../../base/server/user.service';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { TimesPage } from './times.page';

const TODAY = '2026-03-05';

let answers: Record<string, () => void>;

function openPage() {
  const fixture = TestBed.createComponent(TimesPage);
  fixture.detectChanges();
  const texts = () => {
    fixture.detectChanges();
    return textsOf(fixture.nativeElement);
  };
  return { page: fixture.componentInstance, texts };
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${TODAY}T08:07`) });
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  await TestBed.inject(UserService).update({ name: 'Ann', isTime24: true, mobileAPIVersion: '15.0' });
  answers = {};
  vi.spyOn(TestBed.inject(DayTimesService), 'getTimes').mockImplementation(
    date =>
      new Promise(resolve => {
        const time = { name: date, scheduleBlockId: date, kind: 'Job', start: 480, end: 540, column: 0, columns: 1 };
        answers[date] = () => resolve([time as DayTime]);
      }),
  );
});
afterEach(() => vi.useRealTimers());

it('shows the day that was picked last, however long an earlier one takes', async () => {
  const { page } = openPage();
  for (const date of ['2026-03-06', '2026-03-07']) {
    void page.onChangeCurrentDate(date);
    await vi.waitFor(() => expect(answers).toHaveProperty(date));
  }
  answers['2026-03-07']();
  await vi.waitFor(() => expect(page.scheduledTimeList).toHaveLength(1));
  answers['2026-03-06']();
  await new Promise(resolve => setTimeout(resolve, 50));
  expect(page.scheduledTimeList).toMatchObject([{ name: '2026-03-07' }]);
});

it('brings each week that shows up to date once, Sunday to Saturday', async () => {
  const download = vi.spyOn(TestBed.inject(AgendaRefreshService), 'updateWeekAgendaInfo').mockResolvedValue();
  const { page } = openPage();
  for (const date of ['2026-03-07', '2026-03-08', '2026-03-14', '2026-03-01', '2026-03-10', '2026-03-05']) {
    void page.onChangeCurrentDate(date);
    await vi.waitFor(() => expect(answers).toHaveProperty(date));
  }
  expect(download.mock.calls).toEqual([
    ['2026-03-01', '2026-03-07'],
    ['2026-03-08', '2026-03-14'],
  ]);
});

it('says "Clocked on" only when it has happened', async () => {
  vi.mocked(TestBed.inject(DayTimesService).getTimes).mockResolvedValue([]);
  const { page, texts } = openPage();
  await page.onChangeCurrentDate(TODAY);
  const clockedOn = page.startClockOn();
  expect(texts()).toContain('Clock on');
  await clockedOn;
  await vi.waitFor(() => expect(texts()).toEqual(expect.arrayContaining(['Clocked on: 08:07', 'Clock off'])));
});
