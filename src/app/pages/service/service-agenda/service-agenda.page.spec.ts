import { TestBed } from '@angular/core/testing';
import { NavigationStart, Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { Subject } from 'rxjs';
import { withServer } from '../../../../testing/server';
import { TimesheetConfig } from '../../../areas/company/timesheet-config';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { addDays, formatDate } from '../../../base/basics/dates';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { ServiceAgendaPage } from './service-agenda.page';

const TODAY = formatDate();
const TOMORROW = addDays(TODAY, 1);

describe('ServiceAgendaPage', () => {
  let page: ServiceAgendaPage;

  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [withServer(), UserService, { provide: NavController, useValue: { navigateForward: vi.fn() } }],
    });
    await TestBed.inject(UserService).update({ mobileAPIVersion: '12.0' });
    page = TestBed.createComponent(ServiceAgendaPage).componentInstance;
    page.day.module = 'Service';
  });

  it.each<[string, { asked: string; opened?: string; isOpenToday?: boolean }, string]>([
    ['the day that a page leads back to', { asked: TODAY, opened: TOMORROW }, TODAY],
    ['its own day after a card of another one', { asked: TODAY, opened: TODAY }, TOMORROW],
    ['today after a job was opened for today', { isOpenToday: true, asked: TOMORROW }, TODAY],
  ])('shows %s', (_, { asked, opened, isOpenToday = false }, shown) => {
    const { navParams } = TestBed.inject(NavParamsService);
    page.day.currentDate = TOMORROW;
    navParams['currentDate'] = opened;
    (TestBed.inject(Router).events as Subject<unknown>).next(new NavigationStart(1, '/service-job-cards/501'));
    navParams['currentDate'] = asked;
    TestBed.inject(TimeTravelService).isOpenToday = isOpenToday;
    page.takeDay();
    expect(page.day.currentDate).toBe(shown);
  });

  it.each([
    ['today', TODAY, 0, ['+ ACTIVITY', '+ NEW JOB', 'FIND A JOB', 'FIND A QUOTE']],
    ['another day', TOMORROW, 0, ['+ ACTIVITY', 'FIND A JOB', 'FIND A QUOTE']],
    ['one job at a time', TODAY, 1, ['+ ACTIVITY', '+ NEW JOB']],
  ])('offers what may be added on %s', async (_, date, view, texts) => {
    await TestBed.inject(TimesheetConfigService).store([
      fromServer(TimesheetConfig, { CompanyId: 0, IsAllowServiceJobCreation: 1, IsAllowServiceQuoteCreation: 0 }),
    ]);
    await TestBed.inject(UserService).update({ defaultCompany: { id: 0 } });
    Object.assign(page.day, { currentDate: date, singleProjectView: view });
    await page.setSecuritySettings();
    expect(page.entries.map(({ text }) => text)).toEqual(texts);
  });

  it('downloads everything anew in the first long pause of a day, and once', async () => {
    const refresh = vi.spyOn(page.day, 'doRefresh').mockResolvedValue(true);
    const { pause, resume } = TestBed.inject(Platform);
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    const rest = async (seconds: number) => {
      pause.next();
      vi.advanceTimersByTime(seconds * 1000);
      resume.next();
    };
    await rest(10);
    expect(refresh).not.toHaveBeenCalled();
    await rest(20);
    vi.useRealTimers();
    await vi.waitFor(async () => expect(await TestBed.inject(UserService).getUserLastRefreshedDate()).toBeTruthy());
    await page.autoMaticPullDown();
    expect(refresh).toHaveBeenCalledTimes(1);
  });
});
