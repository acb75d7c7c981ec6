import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { withServer } from '../../../../testing/server';
import { AgendaItemTS } from '../../../areas/agenda/agenda-item-ts';
import { Job } from '../../../areas/projects/job';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { Quote } from '../../../areas/projects/quote';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from '../../../areas/time/schedule';
import { addDays, formatDate } from '../../../base/basics/dates';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { fromServer } from '../../../base/store/from-server';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { WorkOpenerService } from './work-opener.service';

const TODAY = formatDate();
const TOMORROW = addDays(TODAY, 1);
const SCHEDULED = 11;

const itemOf = (isQuote: boolean, isScheduled: boolean, costCenters = [SCHEDULED]) => {
  const project = fromServer<ProjectTS>(isQuote ? Quote : Job, {
    Id: 4,
    IsQuote: isQuote,
    Sections: { 1: { Departments: Object.fromEntries(costCenters.map(id => [id, { DepartmentID: 7 }])) } },
  });
  const schedule = Object.assign(new Schedule(), {
    date: TOMORROW,
    associatedId: SCHEDULED,
    scheduleType: isQuote ? SCHEDULE_QUOTE_TYPE : SCHEDULE_JOB_TYPE,
  });
  return { project, schedule: isScheduled ? schedule : null, scheduleBlockId: 'b' } as unknown as AgendaItemTS;
};

describe('WorkOpenerService', () => {
  const create = vi.fn();
  const choosing = (data?: string) =>
    create.mockResolvedValue({ present: async () => {}, onDidDismiss: async () => ({ data }) });

  beforeEach(() => {
    create.mockReset();
    TestBed.configureTestingModule({
      providers: [withServer(), { provide: ActionSheetController, useValue: { create } }],
    });
  });

  it.each<[string, AgendaItemTS, string, string, object]>([
    [
      'a job for its own day',
      itemOf(false, true),
      TOMORROW,
      '/service-job-cards/11',
      { currentDate: TOMORROW, scheduleBlockId: 'b', schedule: { date: TOMORROW } },
    ],
    [
      'a job for today, if nothing is scheduled',
      itemOf(false, true),
      TODAY,
      '/service-job-cards/11',
      { currentDate: TODAY, costCenter: { tarVEXId: SCHEDULED } },
    ],
    ['a quote for today', itemOf(true, true), TODAY, '/service-quote-cards/11', { currentDate: TODAY }],
    ['a due job with a choice', itemOf(false, false, [11, 12]), TODAY, '/service-job-overview', { currentDate: TODAY }],
  ])('opens %s', async (_, item, chosen, address, params) => {
    choosing(chosen);
    expect(await TestBed.inject(WorkOpenerService).prepare(item, TOMORROW, true)).toBe(address);
    expect(TestBed.inject(NavParamsService).navParams).toMatchObject(params);
    expect(TestBed.inject(TimeTravelService).isOpenToday).toBe(chosen === TODAY);
    expect(TestBed.inject(AgendaRefreshService).isAnyJobCardOpened).toBe(true);
  });

  it('lets the agenda be refreshed again if no day is chosen', async () => {
    choosing();
    expect(await TestBed.inject(WorkOpenerService).prepare(itemOf(false, true), TOMORROW, true)).toBeUndefined();
    expect(TestBed.inject(AgendaRefreshService).isAnyJobCardOpened).toBe(false);
  });

  it.each([
    ['today', TODAY, true],
    ['where the page shows one day at a time', TOMORROW, false],
  ])('asks for no day %s', async (_, date, isDayAsked) => {
    await TestBed.inject(WorkOpenerService).prepare(itemOf(false, true), date, isDayAsked);
    expect(create).not.toHaveBeenCalled();
  });

  it.each([
    ['waits while a refresh is written', 50, '/service-job-cards/11'],
    ['has the technician tap again if that takes long', 2000, undefined],
  ])('%s', async (_, duration, address) => {
    const refresh = TestBed.inject(AgendaRefreshService);
    refresh.updatingInfo = true;
    setTimeout(() => (refresh.updatingInfo = false), duration);
    expect(await TestBed.inject(WorkOpenerService).prepare(itemOf(false, true), TODAY, true)).toBe(address);
    expect(refresh.isAnyJobCardOpened).toBe(!!address);
  });
});
