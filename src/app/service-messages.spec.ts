import { AuditCompletion } from './areas/audits/audit-completion';
import { InvoicePayment } from './areas/billing/invoice-payment';
import { Job } from './areas/projects/job';
import { MobileStatusLog } from './areas/projects/mobile-status-log';
import { ProjectLogMessage } from './areas/projects/project-log-message';
import { Quote } from './areas/projects/quote';
import { Task } from './areas/tasks/task';
import { ClockOnOffRecord } from './areas/time/clock-on-off-record';
import { ApiMessage } from './base/queue/api-message';
import { UserService } from './base/server/user.service';
import { entityTypeOf, messageClassOf } from './message-classes';

const make = (entityObj: object): ApiMessage =>
  new (messageClassOf(entityTypeOf(entityObj)!, 'patch')!)(null, { entityObj });

beforeEach(() => (UserService.appVersion = '11.0.0'));

it.each<[string, object, string, object]>([
  [
    'a clock-off alone, though the record knows both times',
    Object.assign(new ClockOnOffRecord(), { clockOnTime: '07:00', clockOffTime: '15:30', defaultCompanyId: 3 }),
    'post companies/3/clockOnOff/?module=TS',
    { ClockOffTime: '15:30' },
  ],
  [
    'where a technician was as his status changed',
    Object.assign(new MobileStatusLog(), {
      projectId: 7,
      costCenterId: 71,
      companyId: 3,
      statusId: 11,
      latitude: -27.4,
    }),
    'post companies/3/mobileStatusLogs/?module=SE',
    expect.objectContaining({ ProjectID: 7, DepartmentID: 71, IsQuote: 0, MobileStatusID: 11, Latitude: -27.4 }),
  ],
  [
    'a line for the log of a job',
    Object.assign(new ProjectLogMessage(), { projectID: 7, companyID: 3, message: 'Called', moduleName: 'SE' }),
    'post companies/3/projectLogs/?module=SE',
    expect.objectContaining({ projectID: 7, message: 'Called' }),
  ],
  [
    'the audits of a cost centre',
    Object.assign(new AuditCompletion(), { tarVEXId: 7, companyId: 3, costCenterId: 71, auditComplitionData: [{}] }),
    'post companies/3/audits/?module=SE',
    { JobID: 7, DepartmentSectionId: 71, JSACompletions: [{}] },
  ],
  [
    'a payment',
    Object.assign(new InvoicePayment(), { jobId: 7, companyId: 3, invoiceNumber: 70, amount: 88.5 }),
    'post companies/3/payment/?module=IV',
    { JobID: 7, InvoiceID: 70, Amount: 88.5 },
  ],
  [
    'only the notes of a job that changed',
    Object.assign(new Job(), { tarVEXId: 7, companyId: 3, notes: 'Leak', jobNotes: 'Done', hasNotesChanged: true }),
    'patch companies/3/jobs/7?module=SE&appVersion=11.0.0',
    { Notes: 'Done' },
  ],
  [
    'the description and order number of a quote',
    Object.assign(new Quote(), {
      tarVEXId: 7,
      companyId: 3,
      isQuote: true,
      notes: '',
      hasDescriptionChanged: true,
      orderNo: 'PO-7',
      hasOrderNoChanged: true,
    }),
    'patch companies/3/quotes/7?module=SE&appVersion=11.0.0',
    { Description: '', OrderNo: 'PO-7' },
  ],
  [
    'how far a task is',
    Object.assign(new Task(), { tarVEXId: 7, companyID: 3, progress: 50 }),
    'patch companies/3/tasks/7?module=SE',
    expect.objectContaining({ TaskID: 7, Progress: 50 }),
  ],
])('a message tells of %s', (_, record, request, body) => {
  const message = make(record);
  expect(`${message.type.type} ${message.buildFullURL()}`).toBe(request);
  expect(message.body).toEqual(body);
  expect(message.isTimeSheet).toBe(true);
});
