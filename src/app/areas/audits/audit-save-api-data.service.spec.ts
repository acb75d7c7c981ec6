import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { AuditCategoryDepartmentService } from './audit-category-department.service';
import { AuditCategoryNodeService } from './audit-category-node.service';
import { AuditQuestionOptionService } from './audit-question-option.service';
import { AuditSaveApiDataService } from './audit-save-api-data.service';
import { AuditsTreeService } from './audits-tree.service';

describe.each([
  ['SQLite', withSqlite],
  ['the key-value storage', withKeyValueStorage],
])('the audits in %s', (_, store) => {
  let audits: AuditSaveApiDataService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: store() });
    audits = TestBed.inject(AuditSaveApiDataService);
  });

  /** An audit with a question below it, two departments and two options. */
  const answer = (CompanyId: number, audit: number, more = {}) => ({
    AuditsTree: [audit, audit + 1].map(Id => ({ Id, CompanyId })),
    AuditCategoryNodes: [{ Id: audit, Before: 1, After: 0 }],
    AuditCategoryDepartments: [101, 102].map(DepartmentId => ({ Id: audit, DepartmentId })),
    AuditQuestionOptions: ['Yes', 'No'].map(Value => ({ Id: audit + 1, Value })),
    ...more,
  });
  const held = async () => ({
    nodes: await TestBed.inject(AuditsTreeService).getTarvexIds(),
    departments: await TestBed.inject(AuditCategoryDepartmentService).getTarvexIds(),
    options: (await TestBed.inject(AuditQuestionOptionService).get()).map(({ tarVEXId, value }) => tarVEXId + value),
  });
  const both = {
    nodes: [10, 11, 20, 21],
    departments: [10, 10, 20, 20],
    options: ['11Yes', '11No', '21Yes', '21No'],
  };

  it('of all companies stand side by side, until newer ones come', async () => {
    await audits.updateAPIData([answer(1, 10), answer(2, 20)], false);
    expect(await held()).toEqual(both);
    await audits.updateAPIData([[]], false);
    expect(await held()).toEqual(both);
    await audits.updateAPIData([answer(1, 30, { AuditQuestionOptions: undefined })], false);
    expect(await held()).toEqual({ nodes: [30, 31], departments: [30, 30], options: both.options });
  });

  it('of a company that did not answer stay, and those of the others are replaced', async () => {
    await audits.updateAPIData([answer(1, 10), answer(2, 20)], false);
    await audits.updateAPIData([answer(2, 20)], true);
    expect(await held()).toEqual(both);
    await audits.updateAPIData([answer(1, 30)], true);
    expect(await held()).toEqual({
      nodes: [20, 21, 30, 31],
      departments: [20, 20, 30, 30],
      options: ['21Yes', '21No', '31Yes', '31No'],
    });
  });

  it('are asked for again if one of the tables could not be written', async () => {
    vi.spyOn(TestBed.inject(AuditsTreeService).dbService, 'write').mockRejectedValue(new Error('disk full'));
    await audits.updateAPIData([answer(1, 10)], false);
    expect(await held()).toMatchObject({ nodes: [], departments: [10, 10] });
    expect(TestBed.inject(AssignedDataAPIService).failures).toBe(1);
  });

  it('are told apart by when they are done and by department', async () => {
    const phases = [
      { Id: 1, Before: 1, After: 0 },
      { Id: 2, Before: 0, After: 1 },
      { Id: 3, Before: 1, After: 1 },
      { Id: 4, Before: 0, After: 0 },
    ];
    await audits.updateAPIData([answer(1, 1, { AuditCategoryNodes: phases })], false);
    const nodes = TestBed.inject(AuditCategoryNodeService);
    const found = [await nodes.getPrePostAudits(true), await nodes.getPrePostAudits(false)];
    expect(found.map(list => list.map(({ tarVEXId }) => tarVEXId))).toEqual([
      [1, 3],
      [2, 3],
    ]);
    const departments = TestBed.inject(AuditCategoryDepartmentService);
    expect(await departments.getDepartmentAuditIds(102)).toMatchObject([{ tarVEXId: 1, departmentId: 102 }]);
    vi.spyOn(departments.dbService, 'select').mockRejectedValue(new Error('locked'));
    expect(await departments.getDepartmentAuditIds(102)).toEqual([]);
  });
});
