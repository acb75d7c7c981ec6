import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { UserService } from '../../base/server/user.service';
import { Job } from './job';
import { JobsService } from './jobs.service';
import { Quote } from './quote';
import { TimesheetProjectsAPIService } from './timesheet-projects-api.service';

let api: TimesheetProjectsAPIService;
let network: NetworkService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  api = TestBed.inject(TimesheetProjectsAPIService);
  network = TestBed.inject(NetworkService);
  Object.assign(TestBed.inject(UserService), { getAppVersion: async () => '1.0', getMobileAPIVersion: async () => '' });
});

const workWith = (version: string) =>
  Object.assign(TestBed.inject(UserService), {
    getMobileAPIVersion: async () => version,
    compareVersion: UserService.prototype.compareVersion,
  });

it.each([
  ['a job', '21.0', false, '&quotes=false', Job],
  ['a quote', '11.0', true, '&quotes=true', Quote],
  ['a quote from an older server', '10.9', true, '', Quote],
  ['a job whose kind an older server leaves empty', '10.9', null!, '', Job],
])('downloads %s', async (_, version, isQuote, query, model) => {
  workWith(version);
  const project = api.downloadProject(2, 4, isQuote, 'QS');
  const request = await nextRequest(`companies/2/projects/4?module=QS&appVersion=1.0${query}`);
  request.flush({ Id: 4, IsQuote: isQuote });
  expect(await project).toBeInstanceOf(model);
});

it.each([
  ['finds the quote that has the number of a job', true],
  ['takes no job for the quote that has its number', false],
])('%s, for a server before mobile API 11.0', async (_, isFound) => {
  workWith('10.9');
  const project = api.downloadProject(2, 4, true, 'QS');
  (await nextRequest('companies/2/projects/4?module=QS&appVersion=1.0')).flush({ Id: 4, IsQuote: false });
  (await nextRequest('companies/2/projects/4?module=QS&appVersion=1.0&quotes=true')).flush({ Id: 4, IsQuote: isFound });
  expect((await project) instanceof Quote).toBe(isFound);
  expect(network.showOfflineToast).toHaveBeenCalledTimes(isFound ? 0 : 1);
});

it.each([
  ['no network', false, false],
  ['no answer', true, undefined],
])('tells the technician once where there is %s', async (_, isOnline, result) => {
  Object.assign(network, { isOnline$: of(isOnline) });
  Object.assign(TestBed.inject(UserService), { compareVersion: () => 1 });
  const project = api.downloadProject(2, 4, false, 'SE');
  (await nextRequest('&quotes=false')).error(new ProgressEvent('error'));
  expect(await project).toBe(result);
  expect(network.showOfflineToast).toHaveBeenCalledOnce();
});

it('stores a job that was just made on the server', async () => {
  const jobs = TestBed.inject(JobsService);
  const made = Object.assign(new Job(), { companyId: 2, tarVEXId: 4 });
  await jobs.store(made);
  const project = jobs.updateServiceJob(made);
  (await nextRequest('companies/2/projects/4?module=SE&appVersion=1.0')).flush({ Id: 4, RequestNo: 'Tap' });
  expect(await project).toMatchObject({ jobName: 'Tap' });
  expect(await jobs.get()).toMatchObject([{ tarVEXId: 4, jobName: 'Tap' }]);
});

it('tells why it does not know who else is scheduled', async () => {
  const presentToast = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
  const technicians = api.downloadScheduledProjectTechnicians(4, 2, '2026-03-05');
  refuse(await nextRequest('projectTechnicians/?module=SE&jobId=4&date=2026-03-05'), 500);
  await expect(technicians).rejects.toMatch('Server error');
  expect(presentToast).toHaveBeenCalledWith(await technicians.catch(String), expect.anything());
});
