import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectAudit, ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { QuotesService } from '../projects/quotes.service';
import { Schedule } from '../time/schedule';
import { AuditFillingService } from './audit-filling.service';
import { AuditMessagesService } from './audit-messages.service';
import { AuditQuestion, AuditRunParams, ChosenAudit } from './to-do-audit';

const DAY = '2026-03-05';
const OPTIONS = ['Rope', 'Ladder', 'Lift'].map(value => ({
  value,
  message: `${value}?`,
  message2: '',
  proceedAction: 0,
  goTo: null,
}));

const question = (id: number, responseType: number, more: Partial<AuditQuestion>) =>
  ({ id, title: `Q${id}`, responseType, options: OPTIONS, subFolderInfo: [], answer: null, ...more }) as AuditQuestion;

let run: AuditFillingService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [withServer(), AuditFillingService] });
  run = TestBed.inject(AuditFillingService);
});

const begin = (projectInfo: ProjectTS, ...audits: Partial<ChosenAudit>[]) =>
  run.initAuditComplition({
    projectInfo,
    schedule: Object.assign(new Schedule(), { associatedId: 41, projectId: 4 }),
    currentDate: DAY,
    auditType: 1,
    allGroupAudits: { type: 2, name: 'Job safety analysis' },
    auditQuestions: audits,
    additionalEmployees: [8, 9],
  } as Partial<AuditRunParams> as AuditRunParams);

const project = (model: typeof Job | typeof Quote, Audits: Partial<ProjectAudit>[] = []) =>
  fromServer<ProjectTS>(model, { Id: 4, CompanyId: 2, IsQuote: model === Quote, Audits });

it.each<[string, AuditQuestion, object]>([
  ['a text', question(1, 0, { answer: '' }), { response: '' }],
  ['no text', question(1, 0, {}), { response: null }],
  ['one option', question(1, 1, { answer: 1 }), { response: ['Ladder'], message: 'Ladder?', message2: '' }],
  ['no option', question(1, 1, {}), { response: [''], message: '', message2: '' }],
  [
    'an answer of his own',
    question(1, 1, { answer: -1, otherSelected: true, otherOptionLabel: 'Roof' }),
    { response: ['Roof'], message: '', message2: '' },
  ],
  [
    'several options and an answer of his own',
    question(1, 2, { answer: ['0', '2'], otherSelected: true, otherOptionLabel: 'Roof' }),
    {
      response: [{ '-1': 'Roof' }, { '0': 'Rope' }, { '2': 'Lift' }],
      message: 'Rope? <br /> Lift? <br /> ',
      message2: ' <br />  <br /> ',
    },
  ],
  ['none of several', question(1, 2, {}), { response: [], message: '', message2: '' }],
])('records %s', (_, asked, expected) => {
  begin(project(Job));
  run.storeResult(asked, 7, 'Heights');
  const [group, node, ...actions] = run.results;
  expect(group).toMatchObject({ NodeType: 'audit', ID: 2, Title: 'Job safety analysis' });
  expect(node).toMatchObject({ NodeType: 'question', ID: 1, CatPath: [{ ID: 7, Title: 'Heights' }] });
  expect(actions.map(entry => 'ActionType' in entry && [entry.ActionType, entry.Content])).toEqual(
    Object.entries(expected),
  );
});

it('an answer that was changed is rewritten in its place, and the first signature gives the name', async () => {
  begin(project(Job));
  const first = question(1, 0, { answer: 'Rope' });
  run.storeResult(first, 7, 'Heights');
  run.storeResult(question(2, 0, {}), 7, 'Heights');
  await run.sign('data:image/png;base64,AAAA');
  await run.sign('data:image/png;base64,BBBB');
  first.answer = 'Ladder';
  run.storeResult(first, 7, 'Heights');
  const contents = run.results.map(entry => ('ActionType' in entry ? [entry.ActionType, entry.Content] : entry.ID));
  expect(contents).toEqual([2, 1, ['response', 'Ladder'], 2, ['response', null], ['signed', '']]);
});

it('all answers go out in one message, which counts as work on the quote', async () => {
  begin(project(Quote), { id: 7, auditCategory: 3 }, { id: 8, auditCategory: 3 });
  await run.sign('data:image/png;base64,AAAA');
  await run.submitAudit(21);
  const [message] = await TestBed.inject(ApiMessageDbService).get();
  expect(message).toMatchObject({ projectId: 4, messageType: 'Quote' });
  expect(message.body).toMatchObject({
    JobID: 4,
    DepartmentSectionId: 41,
    IsQuote: true,
    JSACompletions: [
      {
        Audit: 3,
        AuditType: 2,
        BeforeAfter: 1,
        Date: DAY,
        Categories: [7, 8],
        Employees: [8, 9],
        SignatureName: expect.stringMatching(/^Signatire-7-\d{14}\.jpg$/),
        SignatureData: 'AAAA',
        Status: 21,
      },
    ],
  });
});

it('an audit that fails before the work loses its passes before the work, one that passes loses nothing', async () => {
  const done = (auditId: number, status: number, beforeAfter = 1) => ({ auditId, status, beforeAfter });
  const before = [done(7, 20), done(7, 20, 0), done(8, 21), done(9, 20)];
  const job = project(Job, before);
  await TestBed.inject(JobsService).store([job as Job]);
  await TestBed.inject(QuotesService).store([project(Quote) as Quote]);
  begin(job, { id: 7, result: 'fail' }, { id: 8, result: 'end' });
  await run.updateProjectAuditComplition();
  const after = [done(7, 20, 0), done(8, 21), done(9, 20), done(7, 21), done(8, 20)];
  expect(job.auditCompletions).toMatchObject(after);
  expect(job.auditCompletions.at(-1)).toMatchObject({
    date: DAY,
    departmentSectionID: 41,
    employeeId: 7,
    parentGroupId: 2,
  });
  expect((await TestBed.inject(JobsService).getBytarVEXId(4))!.auditCompletions).toMatchObject(after);
  expect((await TestBed.inject(QuotesService).getBytarVEXId(4))!.auditCompletions).toEqual([]);
});

it('an audit must be done again if its upload is discarded', async () => {
  TestBed.inject(AuditMessagesService);
  const jobs = TestBed.inject(JobsService);
  const other = { auditId: 9, status: 20, beforeAfter: 1, departmentSectionID: 41, date: DAY };
  const job = project(Job, [other]) as Job;
  await jobs.store([job]);
  jobs.projectInfo = job;
  begin(job, { id: 7, auditCategory: 3 }, { id: 8, auditCategory: 3 });
  await run.submitAudit(20);
  await run.updateProjectAuditComplition();
  expect(job.auditCompletions).toHaveLength(3);
  const [message] = await TestBed.inject(ApiMessageDbService).get();
  await TestBed.inject(TimeSheetAPIMessageService).discard(message);
  for (const { auditCompletions } of [job, (await jobs.getBytarVEXId(4))!]) expect(auditCompletions).toEqual([other]);
});
