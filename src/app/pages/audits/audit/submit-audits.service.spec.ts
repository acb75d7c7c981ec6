/*
 * Tests the submission of audits against the real queue, job and status services, with a test
 * server and no loader. The first test breaks one step and checks what is kept for the retry; the
 * second checks which status logs a passed or failed audit leaves on the cost centre. Both fill
 * AuditFillingService before they submit, as the audit page does.
 */
import { TestBed } from '@angular/core/testing';
import { withServer, withoutLoader } from '../../../../testing/server';
import { AuditFillingService } from '../../../areas/audits/audit-filling.service';
import { AuditRunParams, ChosenAudit, ToDoAudit } from '../../../areas/audits/to-do-audit';
import { MobileStatus } from '../../../areas/company/mobile-status';
import { MobileStatusesService } from '../../../areas/company/mobile-statuses.service';
import { ProjectStatusService } from '../../../areas/company/project-status.service';
import { Job } from '../../../areas/projects/job';
import { JobsService } from '../../../areas/projects/jobs.service';
import { Schedule } from '../../../areas/time/schedule';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { fromServer } from '../../../base/store/from-server';
import { SubmitAuditsService } from './submit-audits.service';

/**
 * Gives both ids the same value, because the service looks up the id of a chosen audit among the
 * tarVEXId values of the group.
 */
const audit = (tarVEXId: number) => ({ tarVEXId, id: tarVEXId }) as Partial<ToDoAudit> as ToDoAudit;

// The two audit services are listed here because they are not provided in root; on a device the
// audit page provides them.
beforeEach(() =>
  TestBed.configureTestingModule({
    providers: [withServer(), AuditFillingService, SubmitAuditsService, withoutLoader],
  }),
);

// The first try queues the answers and then fails to store the job. The second must not queue the
// answers again, but has to store the job, set the status and move the audits between the lists.
it('a second try goes on with the step that failed, and only then the audits count as done', async () => {
  const jobs = TestBed.inject(JobsService);
  const job = fromServer(Job, { Id: 4, CompanyId: 2, Sections: { 40: { Departments: { 41: {} } } } });
  await jobs.store([job]);
  // Mocked, so that the test can check whether and with what the last step was called.
  const setStatus = vi.spyOn(TestBed.inject(ProjectStatusService), 'updateProjectStatus').mockResolvedValue();
  // Audit 7 starts as required and audit 8 as optional. Since 7 passes and 8 fails, they have to
  // change places.
  const allGroupAudits = { type: 1, name: 'Safety', required: [audit(7)], optional: [audit(8)] };
  const params = {
    projectInfo: job,
    schedule: Object.assign(new Schedule(), { associatedId: 41, projectId: 4 }),
    auditType: 1,
    allGroupAudits,
    auditQuestions: [
      { ...audit(7), result: null },
      { ...audit(8), result: 'fail' },
    ] as Partial<ChosenAudit>[],
  } as Partial<AuditRunParams> as AuditRunParams;
  TestBed.inject(AuditFillingService).initAuditComplition(params);
  const submit = () => TestBed.inject(SubmitAuditsService).submit(params, 20);
  // Reads the entity types of the queued messages in order, which shows what was sent and whether
  // anything was sent twice.
  const queued = async () => (await TestBed.inject(ApiMessageDbService).get()).map(({ entityType }) => entityType);

  // Spied on only after the job was stored above, so the one rejection hits the second step of the
  // submission. Later writes work again.
  vi.spyOn(jobs.dbService, 'write').mockRejectedValueOnce(new Error('disk full'));
  await expect(submit()).rejects.toThrow('disk full');
  // Only the first step got through.
  expect(await queued()).toEqual(['audits']);
  // Nothing after the failing step may have happened: no completions on the job, no project
  // status, and audit 7 still required.
  expect([job.auditCompletions, setStatus.mock.calls, allGroupAudits.required.length]).toEqual([[], [], 1]);

  await submit();
  // "audits" is there once, so the retry didn't repeat the first step. The new entry comes from
  // the third step, which writes the mobile status.
  expect(await queued()).toEqual(['audits', 'mobile-status-log']);
  // The submission was given 20, yet audit 8 gets 21, because each completion follows the result
  // of its own audit.
  expect(job.auditCompletions).toMatchObject([
    { auditId: 7, status: 20 },
    { auditId: 8, status: 21 },
  ]);
  expect(setStatus).toHaveBeenCalledWith('Pre Audit Completed', job);
  expect(allGroupAudits).toMatchObject({ required: [{ tarVEXId: 8 }], optional: [{ tarVEXId: 7 }] });
});

// Each row has the end of the test name, the status of the submission and the names of the status
// logs expected.
it.each([
  ['that failed changes no status', 21, []],
  ['that passed changes the status, also while the technician is at work', 20, ['Pre Audit Completed']],
])('an audit %s', async (_, status, expected) => {
  const job = fromServer(Job, { Id: 4, CompanyId: 2, Sections: { 40: { Departments: { 41: {} } } } });
  const schedule = Object.assign(new Schedule(), { associatedId: 41, projectId: 4 });
  const allGroupAudits = { type: 1, name: 'Safety', required: [audit(7)], optional: [] };
  const auditQuestions = [{ ...audit(7), result: null }];
  const params = { projectInfo: job, schedule, auditType: 1, allGroupAudits, auditQuestions } as object;
  // Maps names to ids in both directions: it fills the status store below and turns the logged ids
  // back into names at the end.
  const ids = { 'Pre Audit Completed': 43, Onsite: 40 };
  await TestBed.inject(MobileStatusesService).store(
    Object.entries(ids).map(([Name, ID]) => fromServer(MobileStatus, { ID, Name, CompanyID: 2 })),
  );
  // Puts the technician at work on this schedule, the situation in which the passed audit must
  // still change the status.
  await TestBed.inject(ScheduleBlockTSService).store({ isWork: true, schedule });
  TestBed.inject(AuditFillingService).initAuditComplition(params as AuditRunParams);
  await TestBed.inject(SubmitAuditsService).submit(params as AuditRunParams, status);
  const logs = job.getCostCenterById(41)!.mobileStatusLogs;
  // An id outside the map would make this line throw, so an unexpected status can't go unnoticed.
  expect(logs.map(log => Object.entries(ids).find(([, id]) => id === log.statusId)![0])).toEqual(expected);
});
