import { Injectable, inject } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { ModelClass } from '../store/table-types';
import { AuditCategoryDepartment } from './audit-category-department';
import { AuditCategoryDepartmentService } from './audit-category-department.service';
import { AuditCategoryNode } from './audit-category-node';
import { AuditCategoryNodeService } from './audit-category-node.service';
import { AuditQuestionNode } from './audit-question-node';
import { AuditQuestionNodeService } from './audit-question-node.service';
import { AuditQuestionOption } from './audit-question-option';
import { AuditQuestionOptionService } from './audit-question-option.service';
import { AuditSubCategoryNode } from './audit-sub-category-node';
import { AuditSubCategoryNodeService } from './audit-sub-category-node.service';
import { AuditTreeNode } from './audit-tree-node';
import { AuditsTreeService } from './audits-tree.service';

/** Spreads what the server tells of the audits over their tables. */
@Injectable({ providedIn: 'root' })
export class AuditSaveApiDataService {
  private readonly tables: [string, TableService<object>, ModelClass<object>][] = [
    ['AuditsTree', inject(AuditsTreeService), AuditTreeNode],
    ['AuditCategoryNodes', inject(AuditCategoryNodeService), AuditCategoryNode],
    ['AuditCategoryDepartments', inject(AuditCategoryDepartmentService), AuditCategoryDepartment],
    ['AuditSubCategoryNodes', inject(AuditSubCategoryNodeService), AuditSubCategoryNode],
    ['AuditQuestionNodes', inject(AuditQuestionNodeService), AuditQuestionNode],
    ['AuditQuestionOptions', inject(AuditQuestionOptionService), AuditQuestionOption],
  ];

  async updateAPIData(answers: ServerRecord[], checkLocalData: boolean): Promise<void> {
    for (const [list, table, model] of this.tables) {
      const records = answers.flatMap(answer => answer[list] ?? []);
      await table.updateAPIData(records, checkLocalData, model);
    }
  }
}
