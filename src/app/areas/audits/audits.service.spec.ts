/*
 * Checks how audits are chosen, counted and turned into questions, by sending made-up server
 * answers through the saving service and reading them back with `AuditsService`. A test calls
 * `store` to fill the tables, then builds a job or quote with `project` and asks for its audits.
 * The day, the user and the company are fixed, so a test varies just what it is about.
 */
import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Job } from '../projects/job';
import { ProjectAudit, ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { AuditSaveApiDataService } from './audit-save-api-data.service';
import { AuditSubCategoryNodeService } from './audit-sub-category-node.service';
import { AuditsService } from './audits.service';

const DAY = '2026-03-05';
const ME = 7;
const COST_CENTRE = 41;
/**
 * The values of `jobRequirement`: never, once per job, once per cost centre, once per day. The
 * next line has those of `employeeRequirement`.
 */
const [NEVER, A_JOB, A_COST_CENTRE, A_DAY] = [0, 1, 2, 3];
const [ALL, ONE] = [0, 1];
const AUDIT = 110;

const node = (Id: number, Parent: number, Level: number, Position: number, Type: string, more: ServerRecord = {}) => ({
  Id,
  Parent,
  Level,
  Position,
  Type,
  Title: `T${Id}`,
  CompanyId: 2,
  ...more,
});

let service: AuditsService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { getEmployeeId: async () => ME });
  // Without shared defaults the tree is read for the project's company alone, which the audit 120
  // in `store` relies on.
  vi.spyOn(TestBed.inject(ConfigService), 'isSharedDefaults').mockResolvedValue(false);
  service = TestBed.inject(AuditsService);
});

/**
 * Saves two audits, 110 and 120, both linked to department 4. Audit 120 is never offered, because
 * its group 101 is of company 3 and so isn't in the tree read for company 2. A list in `more`
 * replaces the whole default list of that name.
 */
const store = (JobRequirement: number, EmployeeRequirement: number, more: ServerRecord = {}) =>
  TestBed.inject(AuditSaveApiDataService).updateAPIData(
    [
      {
        AuditsTree: [
          node(100, 1, 1, 0, 'category', { AuditType: 2 }),
          node(AUDIT, 100, 2, 0, 'category', { Left: 5 }),
          // The group of this audit belongs to another company.
          node(120, 101, 2, 0, 'category'),
          node(101, 1, 1, 1, 'category', { CompanyId: 3 }),
        ],
        AuditCategoryNodes: [AUDIT, 120].map(Id => ({
          Id,
          Before: 1,
          After: 1,
          JobRequirement,
          EmployeeRequirement,
          Description: 'Ropes & <ladders>',
          AuditParentingQuestions: [13],
        })),
        AuditCategoryDepartments: [AUDIT, 120].map(Id => ({ Id, DepartmentId: 4 })),
        ...more,
      },
    ],
    false,
  );

/**
 * Cost centre 41 is in department 4 and 42 in department 5, so just 41 has audits. An entry of
 * `done` names only what differs from a pass by the user, on the fixed day, on cost centre 41,
 * before the work.
 */
const project = (done: Partial<ProjectAudit>[] = [], model: typeof Job | typeof Quote = Job): ProjectTS =>
  fromServer<ProjectTS>(model, {
    Id: 4,
    CompanyId: 2,
    IsQuote: model === Quote,
    Sections: { 40: { Departments: { [COST_CENTRE]: { DepartmentID: 4 }, 42: { DepartmentID: 5 } } } },
    Audits: done.map(audit => ({
      auditId: AUDIT,
      beforeAfter: 1,
      date: DAY,
      departmentSectionID: COST_CENTRE,
      employeeId: ME,
      status: 20,
      ...audit,
    })),
  });

// Each row gives the job and employee requirement, the completions, and whether the audit is then
// required. For example, a pass by employee 8 leaves it required for employee 7 if all must do it,
// but not if one is enough.
it.each<[string, number, number, Partial<ProjectAudit>[], boolean]>([
  ['that nobody needs', NEVER, ALL, [], false],
  ['that nobody needs but that failed', NEVER, ALL, [{ status: 21, employeeId: 8, departmentSectionID: 9 }], true],
  ['that failed and passed later', NEVER, ALL, [{ status: 21 }, {}], false],
  ['that failed here and passed after the work', A_JOB, ALL, [{ status: 21 }, { beforeAfter: 0 }], true],
  ['done once on the job', A_JOB, ALL, [{ date: '2026-01-01', departmentSectionID: 42 }], false],
  ['done by somebody else if all must', A_JOB, ALL, [{ employeeId: 8 }], true],
  ['done by somebody else if one must', A_JOB, ONE, [{ employeeId: 8 }], false],
  ['done on another cost centre', A_COST_CENTRE, ONE, [{ departmentSectionID: 42 }], true],
  ['done on this cost centre long ago', A_COST_CENTRE, ONE, [{ date: '2026-01-01' }], false],
  ['done yesterday', A_DAY, ONE, [{ date: '2026-03-04' }], true],
  ['done today', A_DAY, ALL, [{ departmentSectionID: 42 }], false],
  ['done after the work', A_JOB, ONE, [{ beforeAfter: 0 }], true],
])('before the work, an audit %s', async (_, job, employee, done, required) => {
  await store(job, employee);
  // The array must match in length too, so this also shows that audit 120 is left out.
  expect(await service.getProjectAudits(project(done), COST_CENTRE, true, DAY)).toMatchObject({
    audits: [{ tarVEXId: AUDIT, required, auditType: 2, description: 'Ropes &#38; &#60;ladders&#62;' }],
    requiredAuditCount: Number(required),
  });
});

it('on a quote no audit is required, and another department has no audits', async () => {
  await store(A_JOB, ONE);
  const quote = project([{ status: 21 }], Quote);
  const onQuote = await service.getProjectAudits(quote, COST_CENTRE, true, DAY);
  expect(onQuote).toMatchObject({ audits: [{ required: false }], requiredAuditCount: 0 });
  expect(await service.getProjectAudits(project(), 42, true, DAY)).toEqual({ audits: [], requiredAuditCount: 0 });
});

it('an audit after the work that failed is required, but no longer holds up the end', async () => {
  await store(A_DAY, ONE);
  const count = async (done: Partial<ProjectAudit>[]) => {
    const job = project(done.map(audit => ({ ...audit, beforeAfter: 0 })));
    const { audits, requiredAuditCount } = await service.getProjectAudits(job, COST_CENTRE, false, DAY);
    return [requiredAuditCount, await service.filterFailedPostAudits(job, audits, COST_CENTRE, DAY)];
  };
  expect(await count([])).toEqual([1, 1]);
  // The audit is due once per day, so a failure of the day before leaves it open, while one of the
  // same day counts as done and leaves 0. It stays required in both cases, as it never passed.
  expect(await count([{ status: 21, date: '2026-03-04' }])).toEqual([1, 1]);
  expect(await count([{ status: 21 }])).toEqual([1, 0]);
});

it('the questions come in their order, each with what it needs to be asked', async () => {
  await store(A_JOB, ONE);
  await store(A_JOB, ONE, {
    AuditsTree: [
      node(100, 1, 1, 0, 'category'),
      node(AUDIT, 100, 2, 0, 'category'),
      node(13, AUDIT, 3, 2, 'question'),
      node(11, AUDIT, 3, 0, 'question'),
      node(12, AUDIT, 3, 1, 'subcategory'),
      node(22, 12, 4, 1, 'question'),
      node(21, 12, 4, 0, 'subcategory'),
      node(31, 21, 5, 0, 'question'),
      node(23, 13, 4, 0, 'question'),
      // This isn't asked, because question 11 is not among the audit's parenting questions.
      node(24, 11, 4, 0, 'question'),
    ],
    AuditSubCategoryNodes: [
      { Id: 12, Mandatory: 1, Description: 'Below ground' },
      { Id: 21, Mandatory: 0, Description: 'Shoring', Subfolders: [12] },
    ],
    AuditQuestionNodes: [
      { Id: 31, ResponseType: 1, Mandatory: 1, Other: 0, Description: 'a\nb', Subfolders: [21, 12] },
      ...[11, 13, 22, 23].map(Id => ({ Id, ResponseType: 0, Mandatory: 0 })),
    ],
    AuditQuestionOptions: [
      { Id: 31, Order: 1, Value: 'No' },
      { Id: 31, Order: 0, Value: 'Yes' },
    ],
  });
  const { audits } = await service.getProjectAudits(project(), COST_CENTRE, true, DAY);
  const [{ questions }] = await service.getAuditsQuestions(audits);
  // Folder 12 is mandatory, so it isn't listed itself, but its contents are: first folder 21 with
  // question 31, then question 22. Question 13 brings its child 23 because it is a parenting
  // question.
  expect(questions.map(({ id }) => id)).toEqual([11, 21, 31, 22, 13, 23]);
  const [, folder, inFolder, next] = questions;
  expect(folder).toMatchObject({ responseType: 3, mandatory: 0, optionalSubFolder: [12], parentTitle: 'T12' });
  // The record names the folders of question 31 from the innermost, 21 and 12. They come out from
  // the outermost.
  expect(inFolder).toMatchObject({
    parentTitle: 'T21',
    parentDescription: 'Shoring',
    description: 'a<br>b',
    responseType: 1,
    mandatory: 1,
    options: [{ value: 'Yes' }, { value: 'No' }],
    subFolders: [12, 21],
    subFolderInfo: [
      { ID: 12, Title: 'T12' },
      { ID: 21, Title: 'T21' },
    ],
  });
  expect(next).toMatchObject({ parentDescription: 'Below ground', responseType: 0, mandatory: 0, options: [] });
});

it('an audit asks nothing if only part of it could be read', async () => {
  // Stores an audit with the single question 11 and returns how many questions it ends up with.
  const questionOf = async (details: ServerRecord[], options: ServerRecord[] = []) => {
    await store(A_JOB, ONE, {
      AuditsTree: [
        node(100, 1, 1, 0, 'category'),
        node(AUDIT, 100, 2, 0, 'category'),
        node(11, AUDIT, 3, 0, 'question'),
      ],
      AuditQuestionNodes: details,
      AuditQuestionOptions: options,
    });
    const { audits } = await service.getProjectAudits(project(), COST_CENTRE, true, DAY);
    return (await service.getAuditsQuestions(audits))[0].questions.length;
  };
  expect(await questionOf([{ Id: 99, ResponseType: 0 }])).toBe(0);
  const choice = { Id: 11, ResponseType: 1, Mandatory: 1 };
  // The question demands a choice but has no options and no "Other", so it can't be answered.
  expect(await questionOf([choice])).toBe(0);
  expect(await questionOf([choice], [{ Id: 11, Value: 'Yes' }])).toBe(1);
  // The option 'Yes' is still stored, because an empty list leaves its table as it was. The audit
  // has no folders either, so the 0 below comes from the failed read alone.
  vi.spyOn(TestBed.inject(AuditSubCategoryNodeService).dbService, 'select').mockRejectedValue(new Error('locked'));
  expect(await questionOf([choice])).toBe(0);
});
