import { TestBed } from '@angular/core/testing';
import { JOBS } from '../../../../dev/tenant/sample/work';
import { Field } from '../../../testing/field';
import { LoadingService } from '../../base/basics/loading.service';
import { NetworkService } from '../../base/device/network.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from './job';
import { ProjectSearch } from './project-search.service';
import { ProjectTS } from './project-ts';
import { SearchJobsService } from './search-jobs.service';

let field: Field;
let search: ProjectSearch;

const ids = () => search.results.map(({ tarVEXId }) => tarVEXId);

beforeEach(async () => {
  field = new Field();
  field.start();
  await field.logIn();
  const stored = field.tenant.state.jobs.map(job => fromServer(Job, job));
  await TestBed.inject(SearchJobsService).store(stored);
  search = TestBed.runInInjectionContext(() => new ProjectSearch());
});

it('offers more as long as the pages are full', async () => {
  const [first] = field.tenant.state.jobs;
  field.tenant.state.jobs = Array.from({ length: 27 }, (_, at) => ({ ...first, Id: at + 1 }));
  await search.search('');
  expect([search.results.length, search.hasMore]).toEqual([20, true]);
  await search.showMore();
  expect([search.results.length, search.hasMore]).toEqual([27, false]);
});

it.each<[string, () => Promise<void>]>([
  ['older input', () => search.search('shower')],
  ['another company', () => search.selectCompany(0)],
  ['text that is being changed', async () => search.type('showe')],
])('drops the answer to %s', async (_, change) => {
  field.slowLists = 1;
  const drain = search.search('drain');
  await field.rest();
  await change();
  const shown = ids();
  field.speedUp();
  await drain;
  expect(ids()).toEqual(shown);
  search.stop();
});

it.each<[string, () => void, () => void]>([
  ['network', () => field.isOnline$.next(false), () => field.isOnline$.next(true)],
  ['server', () => field.tenant.prepare({ path: 'searchJobs', status: 500, times: 1 }), () => {}],
])('finds what the device holds without a %s, and asks the server again later', async (_, fail, mend) => {
  fail();
  await search.search(' SHOWER ');
  expect([ids(), search.isLocal, search.isLoading]).toEqual([[1010], true, false]);
  const stored = await search.getProject(search.results[0]);
  expect(stored).toBeInstanceOf(ProjectTS);

  mend();
  field.tenant.state.jobs.push({ ...field.tenant.state.jobs[0], Id: 1099, RequestNo: 'Shower screen' });
  await search.search('shower');
  expect([ids(), search.isLocal]).toEqual([[1099, 1010], false]);
});

it('shows the stored projects offline without a toast, even if the technician types at once', async () => {
  const tell = vi.spyOn(TestBed.inject(NetworkService), 'showOfflineToast').mockResolvedValue();
  field.isOnline$.next(false);
  const opening = search.search('');
  await Promise.resolve();
  search.type('shower');
  await vi.waitFor(() => expect(ids()).toEqual([1010]));
  await search.search('shower');
  await opening;
  expect(tell).not.toHaveBeenCalled();
});

it('offers what the device holds instead of a result that can no longer be opened', async () => {
  await search.search('');
  const [found] = search.results;
  field.isOnline$.next(false);
  expect(await search.getProject(found)).toBeUndefined();
  expect([search.isLocal, search.results.length]).toEqual([true, JOBS.length]);
});

it('closes the loader if the server has no such job', async () => {
  const dismiss = vi.spyOn(TestBed.inject(LoadingService), 'dismiss');
  expect(await search.getProject({ tarVEXId: 7 })).toBeUndefined();
  expect(dismiss).toHaveBeenCalledOnce();
});
