import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { ModelClass } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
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

/** A row of any table of audits. It belongs to a node of the tree, which may have several rows. */
interface OfNode {
  tarVEXId: number | null;
}

type AuditTable = [list: string, table: TableService<OfNode>, model: ModelClass<OfNode>];

/**
 * Stores the downloaded audits, which the server sends in one answer, in their tables. If one table can't be written,
 * the others still are.
 */
@Injectable({ providedIn: 'root' })
export class AuditSaveApiDataService {
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly auditsTreeService = inject(AuditsTreeService);
  private readonly log = inject(LogService);

  private readonly tables: Record<string, AuditTable> = {
    auditsTreeService: ['AuditsTree', this.auditsTreeService, AuditTreeNode],
    auditCategoryNodeService: ['AuditCategoryNodes', inject(AuditCategoryNodeService), AuditCategoryNode],
    auditCategoryDepartmentService: [
      'AuditCategoryDepartments',
      inject(AuditCategoryDepartmentService),
      AuditCategoryDepartment,
    ],
    auditSubCategoryNodeService: ['AuditSubCategoryNodes', inject(AuditSubCategoryNodeService), AuditSubCategoryNode],
    auditQuestionNodeService: ['AuditQuestionNodes', inject(AuditQuestionNodeService), AuditQuestionNode],
    auditQuestionOptionService: ['AuditQuestionOptions', inject(AuditQuestionOptionService), AuditQuestionOption],
  };

  readonly tableNames = Object.values(this.tables).map(([, { DB_KEY }]) => DB_KEY);

  /**
   * Each answer holds all audits of a company. With `checkLocalData` the audits of companies without an answer stay.
   */
  async updateAPIData(answers: ServerRecord[], checkLocalData: boolean): Promise<void> {
    // The stored tree must be read before it is overwritten below.
    const nodes = checkLocalData ? this.getNodesOfCompanies(answers) : undefined;
    for (const [name, [list, table, model]] of Object.entries(this.tables)) {
      try {
        const replaced = await nodes;
        const records = answers.flatMap(answer => answer[list] ?? []);
        if (!records.length) continue;
        const staying = replaced ? (await table.get()).filter(({ tarVEXId }) => !replaced.has(tarVEXId)) : [];
        await table.store([...staying, ...records.map(record => fromServer(model, record))]);
      } catch (error) {
        this.log.err(`updateAPIData() ${name}.updateAPIData`, error);
        // Counts as a failed request, so that the next refresh asks for the audits again.
        this.assignedDataAPIService.failures++;
      }
    }
  }

  /**
   * The ids of the nodes whose rows are replaced: the stored nodes of the companies in the answers, and the new ones.
   */
  private async getNodesOfCompanies(answers: ServerRecord[]): Promise<Set<number | null>> {
    const nodes: ServerRecord[] = answers.flatMap(({ AuditsTree }) => AuditsTree ?? []);
    const companyId = [...new Set(nodes.map(({ CompanyId }) => CompanyId))];
    const stored = await this.auditsTreeService.getTarvexIds({ findIn: { companyId } });
    return new Set([...stored, ...nodes.map(({ Id }) => Id)]);
  }
}
