import { TestBed } from '@angular/core/testing';
import type { ServerRecord } from '../../../../dev/tenant/sample/sample';
import { Field } from '../../../testing/field';
import { CostCenterAssetsDBService } from '../../areas/assets/costcenter-assets-db.service';
import { ActivitiesService } from '../../areas/projects/activities.service';
import { JobsService } from '../../areas/projects/jobs.service';
import { QuotesService } from '../../areas/projects/quotes.service';
import { MissingProjectsService } from '../../areas/time/missing-projects.service';
import { ScheduleBlockTSService } from '../../areas/time/schedule-block-ts.service';
import { SchedulesDbService } from '../../areas/time/schedules-db.service';
import { LastRefreshDateService } from '../../base/server/last-refresh-date.service';
import { UserService } from '../../base/server/user.service';
import { LoginService } from '../session/login.service';
import { AgendaRefreshService } from './agenda-refresh.service';
import { AgendaTSAPIService } from './agenda-ts-api.service';
import { SetupDownloadService } from './setup-download.service';

const TODAY = '2026-03-05';

describe('AgendaRefreshService', () => {
  let field: Field;
  let agenda: AgendaRefreshService;
  let jobs: JobsService;
  let quotes: QuotesService;
  let schedules: SchedulesDbService;

  const there = (list: 'jobs' | 'quotes', id: number): ServerRecord =>
    field.tenant.state[list].find(({ Id }) => Id === id)!;
  const cancel = (isGone: (schedule: ServerRecord) => boolean) => {
    const { state } = field.tenant;
    state.schedules = state.schedules.filter(schedule => !isGone(schedule));
  };
  const refresh = (date = TODAY) => agenda.updateServiceSchedule(date, false, true);
  const everything = async () => JSON.stringify(await Promise.all([jobs.get(), quotes.get(), schedules.get()]));
  const projectsOf = async (date: string) =>
    (await schedules.getSchedulesByDate(date)).map(({ projectId }) => projectId);

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${TODAY}T14:05`) });
    field = new Field();
    field.start();
    await field.logIn();
    agenda = TestBed.inject(AgendaRefreshService);
    jobs = TestBed.inject(JobsService);
    quotes = TestBed.inject(QuotesService);
    schedules = TestBed.inject(SchedulesDbService);
    await refresh();
  });
  afterEach(() => vi.useRealTimers());

  it('takes over what the office has changed, under the local ids that pages and messages know', async () => {
    const idsOf = async () => {
      const [{ id, scheduleBlocks }] = await schedules.getByProjectId(1004, false);
      return [id, scheduleBlocks[0].id];
    };
    const known = await idsOf();
    expect(await projectsOf(TODAY)).toEqual([null, 1004, 1005, 1006, 2001]);
    cancel(({ ProjectId }) => ProjectId === 1005);
    const [ofJob, ofQuote] = [1004, 2001].map(id =>
      field.tenant.state.schedules.find(({ ProjectId }) => ProjectId === id)!,
    );
    ofQuote['Id'] = ofJob['Id'];
    there('jobs', 1004)['Notes'] = 'Bring the ladder';
    there('jobs', 1007)['DueDate'] = '2026-03-20';
    expect(await refresh()).toBe(true);
    expect(await idsOf()).toEqual(known);
    expect(await projectsOf(TODAY)).toEqual([null, 1004, 1006, 2001]);
    expect(await jobs.getBytarVEXId(1004)).toMatchObject({ notes: 'Bring the ladder', dueDate: TODAY });
    expect(await jobs.getBytarVEXId(1007)).toMatchObject({ dueDate: null });

    cancel(() => true);
    await refresh();
    expect(await projectsOf(TODAY)).toEqual([]);
  });

  it('leaves alone what the technician did, be it a draft or newer than the answer', async () => {
    const draft = (record: { draft: boolean }) => (record.draft = true);
    await jobs.changeStored({ filters: { tarVEXId: 1004 } }, draft);
    await quotes.changeStored({ filters: { tarVEXId: 2001 } }, draft);
    await schedules.changeStored({ filters: { projectId: 1005 } }, draft);
    for (const project of [there('jobs', 1004), there('jobs', 1007), there('quotes', 2001)])
      Object.assign(project, { Notes: 'theirs', DueDate: '2026-03-20' });
    cancel(({ ProjectId }) => ProjectId !== 1004);

    field.slowLists = 1;
    const refreshed = agenda.updateWeekAgendaInfo('2026-03-02', '2026-03-08');
    await field.rest();
    const [deleted] = await schedules.getByProjectId(1004, false);
    await schedules.updateMultiple([Object.assign(deleted, { scheduleBlocks: [] })]);
    await jobs.changeStored({ filters: { tarVEXId: 1007 } }, job => (job.notes = 'mine'));
    field.speedUp();
    await refreshed;

    expect(await projectsOf(TODAY)).toEqual([1005]);
    expect(await jobs.getBytarVEXId(1007)).toMatchObject({ notes: 'mine', dueDate: TODAY });
    for (const project of [await jobs.getBytarVEXId(1004), await quotes.getBytarVEXId(2001)]) {
      expect(project!.notes).not.toBe('theirs');
      expect(project!.dueDate).toBe(TODAY);
    }
  });

  it('leaves today as it is when other days are refreshed', async () => {
    there('jobs', 1007)['DueDate'] = '2026-03-20';
    cancel(({ Date }) => Date === TODAY);
    await agenda.updateWeekAgendaInfo('2026-03-06', '2026-03-08');
    expect(await jobs.getBytarVEXId(1007)).toMatchObject({ dueDate: TODAY });
    expect(await projectsOf(TODAY)).toHaveLength(5);
    expect(await projectsOf('2026-03-06')).toContain(1008);
  });

  it('writes nothing while a card is open, and nothing more once one opens', async () => {
    const before = await everything();
    cancel(() => true);
    there('quotes', 2001)['Notes'] = 'theirs';
    agenda.isAnyJobCardOpened = true;
    await refresh();
    expect(await everything()).toBe(before);

    agenda.isAnyJobCardOpened = false;
    const { updateAPIData } = jobs;
    vi.spyOn(jobs, 'updateAPIData').mockImplementation((...download) => {
      agenda.isAnyJobCardOpened = true;
      return updateAPIData.apply(jobs, download);
    });
    await refresh();
    expect(await everything()).toBe(before);
  });

  it('writes nothing more once the technician has logged out', async () => {
    const dates = TestBed.inject(LastRefreshDateService);
    const downloaded = TestBed.inject(SetupDownloadService);
    cancel(() => true);
    vi.spyOn(quotes, 'updateAPIData').mockImplementation(() => Promise.all([dates.delete(), downloaded.delete()]));
    await refresh();
    expect(await dates.getLastRefreshDate()).toBeNull();
    expect(await projectsOf(TODAY)).toHaveLength(5);
  });

  it('leaves nothing behind if the technician logs out meanwhile', async () => {
    let logout: Promise<unknown> | undefined;
    const { updateAPIData } = quotes;
    vi.spyOn(quotes, 'updateAPIData').mockImplementation((...download) => {
      logout = TestBed.inject(LoginService).performLogout();
      return updateAPIData.apply(quotes, download);
    });
    await refresh();
    await logout;
    expect(await everything()).toBe('[[],[],[]]');
    expect(await TestBed.inject(LastRefreshDateService).getLastRefreshDate()).toBeNull();
  });

  it('changes nothing if the server fails or says nothing, and can be asked again', async () => {
    const before = await everything();
    const refreshedAt = () => TestBed.inject(LastRefreshDateService).getFormattedLastServiceRefreshDate();
    const last = await refreshedAt();
    vi.setSystemTime(new Date(`${TODAY}T15:00`));
    cancel(() => true);
    field.tenant.prepare({ path: 'serviceAgenda', status: 422, body: '' });
    await expect(refresh()).rejects.toBeDefined();
    field.tenant.prepare({ path: 'serviceAgenda', status: 200, body: [] });
    await refresh();
    const download = vi.spyOn(TestBed.inject(AgendaTSAPIService), 'downloadServiceAgenda');
    expect([await everything(), await refreshedAt()]).toEqual([before, last]);
    download.mockResolvedValueOnce([{}, null]);
    await refresh();
    expect(await everything()).toBe(before);
    await refresh();
    expect(await everything()).not.toBe(before);
  });

  it('keeps the date of the last refresh if something could not be stored, and stores the rest', async () => {
    const dates = TestBed.inject(LastRefreshDateService);
    const last = await dates.getFormattedLastServiceRefreshDate();
    vi.setSystemTime(new Date(`${TODAY}T15:00`));
    cancel(() => true);
    vi.spyOn(jobs, 'updateAPIData').mockRejectedValueOnce(new Error('disk is full'));
    await refresh();
    expect(await projectsOf(TODAY)).toEqual([]);
    expect(await dates.getFormattedLastServiceRefreshDate()).toBe(last);
    await refresh();
    expect(await dates.getFormattedLastServiceRefreshDate()).toContain('15:00');
  });

  it('brings the sales work of today up to date as well if that is asked for', async () => {
    const isAsked = () => field.tenant.requests.some(({ path }) => path.endsWith('runsheet/'));
    await field.rest();
    expect(isAsked()).toBe(false);
    await agenda.updateServiceSchedule(TODAY, true, true);
    await field.rest();
    expect(isAsked()).toBe(true);
  });

  it('brings the assets of a job that the phone lacked, and asks for none otherwise', async () => {
    const assets = TestBed.inject(CostCenterAssetsDBService);
    const timesAsked = () => field.tenant.requests.filter(({ path }) => path.includes('costCenters/0/assets')).length;
    const refreshService = async (date: string) => {
      await agenda.updateServiceSchedule(date);
      await field.rest();
    };
    await TestBed.inject(SetupDownloadService).update({ isServiceDownloaded: true });
    // The assets were on the job long before the technician got it.
    await TestBed.inject(LastRefreshDateService).setAssetsRefreshDate();
    await refreshService(TODAY);
    expect([timesAsked(), await assets.getCount()]).toEqual([0, 0]);
    await refreshService('2026-03-06');
    expect(await assets.getCount({ filters: { projectID: 1008 } })).toBeGreaterThan(0);
    await refreshService('2026-03-06');
    expect(timesAsked()).toBe(1);
  });

  it('runs once at a time, with a network, after the first download', async () => {
    expect(await Promise.all([refresh(), refresh()])).toEqual([true, undefined]);
    field.isOnline$.next(false);
    expect(await refresh()).toBe(false);
    field.isOnline$.next(true);
    // There is no date if a list of the first download failed.
    await TestBed.inject(LastRefreshDateService).delete();
    expect(await refresh()).toBe(true);
    await TestBed.inject(SetupDownloadService).delete();
    expect(await refresh()).toBeUndefined();
  });

  it('asks again after running refreshes if somebody needs what the server has now', async () => {
    field.slowLists = 3;
    const earlier = [agenda.updateWeekAgendaInfo('2026-03-02', '2026-03-08'), refresh('2026-03-10')];
    await field.rest();
    cancel(() => true);
    const latest = agenda.updateInTurn(TODAY, false, true);
    await field.rest();
    expect(await projectsOf(TODAY)).toHaveLength(5);
    field.slowLists = 0;
    field.speedUp();
    await field.rest();
    field.speedUp();
    expect(await latest).toBe(true);
    await Promise.all(earlier);
    expect(await projectsOf(TODAY)).toEqual([]);
  });

  it.each([
    ['a job', 1004, false],
    ['a quote', 2001, true],
  ])('updates %s on which time is being recorded, whatever day is refreshed', async (_, id, isQuote) => {
    const running = TestBed.inject(ScheduleBlockTSService);
    const projectInfo = { ...(await (isQuote ? quotes : jobs).getBytarVEXId(id)), notes: 'old' };
    await running.store({ projectInfo });
    there(isQuote ? 'quotes' : 'jobs', id)['Notes'] = 'new';
    await refresh('2026-03-10');
    const { query } = field.tenant.requests.findLast(({ path }) => path.endsWith('serviceAgenda/'))!;
    expect(query).toMatchObject({ updateJob: `${id}`, updateProjectType: `${isQuote}` });
    const project = TestBed.inject(MissingProjectsService).getStored((await running.getDbData())!.projectInfo!);
    expect(await project).toMatchObject({ tarVEXId: id, notes: 'new' });
  });

  it('fetches the activities when one is missing, but not for one that the office has deleted', async () => {
    const downloads = () => field.tenant.requests.filter(({ path }) => path.includes('setup/activities')).length;
    expect(downloads()).toBe(1);
    await refresh();
    expect(downloads()).toBe(1);
    const schedule = field.tenant.state.schedules.find(({ AssociatedId }) => AssociatedId === 51)!;
    Object.assign(schedule, { AssociatedId: 60, DeletedActivity: { Id: 60, Name: 'Stocktake' } });
    await refresh();
    expect(downloads()).toBe(1);
    expect(await TestBed.inject(ActivitiesService).getActivity(51)).toBeDefined();
  });

  it.each([
    [null, TODAY, true, undefined],
    ['Thu, 05 Mar 2026 14:05:09 GMT', TODAY, true, 'Updated: 14:05'],
    ['Thu, 05 Mar 2026 14:05:09 GMT', TODAY, false, 'Updated: 02:05 pm'],
    ['Thu, 05 Mar 2026 14:05:09 GMT', '2026-03-06', true, 'Updated: 05 Mar 14:05'],
    ['Wed, 04 Mar 2026 07:30:00 GMT', TODAY, true, 'Updated: 04 Mar 07:30'],
  ])('says of a refresh at %s, on the page of %s: %#', async (last, date, isTime24, label) => {
    await TestBed.inject(UserService).update({ isTime24 });
    expect(await agenda.getLastUpdatedRefreshDateTime(last, date)).toBe(label);
  });
});
