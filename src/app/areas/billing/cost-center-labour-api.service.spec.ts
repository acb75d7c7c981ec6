import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { SalesProject } from '../sales/sales-project';
import { CostCenterLabourAPIService } from './cost-center-labour-api.service';

const record = { Id: 7, CompanyId: 3 };
const costCentre = { tarVEXId: 71, name: 'Drainage' };

beforeEach(() => void TestBed.configureTestingModule({ providers: withServer() }));
afterEach(() => TestBed.inject(HttpTestingController).verify());

const resolve = async (project: Job | SalesProject, status: number) => {
  const service = TestBed.inject(CostCenterLabourAPIService);
  const result = service.resolveTime(project, 70, costCentre);
  const request = await nextRequest('companies/3/jobs/7/sections/70/costCenters/71?module=IV');
  expect(request.request).toMatchObject({ method: 'PATCH', body: { Name: 'Drainage', IsResolve: 1 } });
  request.flush(null, { status, statusText: '' });
  return { service, result };
};

it.each([
  [204, true],
  [200, false],
  [500, false],
])('after an answer of %i, the time of a job in Service is resolved: %s', async (status, isResolved) => {
  const { service, result } = await resolve(fromServer(Job, record), status);
  expect(await result).toBe(isResolved);
  expect(service.isProjectUpdated).toBe(isResolved);
});

it('a job of Sales is read again once its time is resolved, and stays as it is if that fails', async () => {
  const again = 'companies/3/jobs/7?module=IV';
  const project = fromServer(SalesProject, record);
  const { service, result } = await resolve(project, 204);
  service.project = project;
  refuse(await nextRequest(again), 500);
  expect(await result).toBe(true);
  expect(service).toMatchObject({ isProjectUpdated: false, project });

  const next = await resolve(project, 204);
  (await nextRequest(again)).flush({ ...record, Description: 'With its labour' });
  expect(await next.result).toBe(true);
  expect(service).toMatchObject({ isProjectUpdated: true, project: { description: 'With its labour' } });
});
