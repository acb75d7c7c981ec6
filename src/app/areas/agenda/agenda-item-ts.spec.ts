import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { Schedule } from '../time/schedule';
import { projectDetailsOf } from './agenda-item-ts';

const PUMP = { DepartmentName: 'Pump', SiteName: 'Pump house' };
const DRAIN = { DepartmentName: 'Drain' };
const jobWith = (Departments: object, RequestNo = '') =>
  fromServer(Job, {
    Id: 4,
    RequestNo,
    SiteName: 'Farm',
    SiteAddress: '1 Mill Rd',
    Sections: { 1: { SectionName: 'A', Departments } },
  });
const onPump = fromServer(Schedule, { AssociatedId: 41 });

it.each([
  ['its scheduled cost centre', jobWith({ 41: PUMP, 42: DRAIN }), onPump, 'Pump'],
  ['its request number first', jobWith({ 41: PUMP }, 'R-7'), onPump, 'R-7'],
  ['its only cost centre', jobWith({ 42: DRAIN }), null, 'Drain'],
  ['none of several cost centres', jobWith({ 41: PUMP, 42: DRAIN }), null, ''],
  ['no cost centre that it has lost', jobWith({ 42: DRAIN }), onPump, ''],
])('a job is named after %s', (_, job, schedule, expected) =>
  expect(projectDetailsOf(job, schedule).scheduledCostCenterName).toBe(expected),
);

it.each([
  ['of its cost centre', PUMP, true, 'Pump house', ''],
  ['of the job if the cost centre has none', DRAIN, true, 'Farm', '1 Mill Rd'],
  ['of the job on an older server', PUMP, false, 'Farm', '1 Mill Rd'],
])('a visit goes to the site %s', (_, costCenter, hasCostCenterSites, siteName, address) =>
  expect(projectDetailsOf(jobWith({ 41: costCenter }), onPump, hasCostCenterSites)).toMatchObject({
    siteName,
    address,
  }),
);
