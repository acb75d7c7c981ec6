/*
 * Works out the audits of a cost centre and what they ask, from the tables that the download
 * fills. `getProjectAudits` comes first: it loads the tree, joins it with the audits linked to the
 * department, and marks those that are due or failed as required. `getAuditsQuestions` walks the
 * same tree, so it must be called while the tree of those audits is still loaded.
 * `filterFailedPostAudits` checks the end of the work with the same matching of completions.
 * `auditsTree` and `currentDate` are shared state, which later calls overwrite.
 */
import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { CommonService } from '../../base/server/common.service';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { sortedBy } from '../../base/store/sorted-by';
import { QueryOptions } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { ProjectAudit, ProjectTS } from '../projects/project-ts';
import { AuditCategoryDepartmentService } from './audit-category-department.service';
import { AuditEmployeeRequirement, AuditCategoryNode, AuditJobRequirement } from './audit-category-node';
import { AuditCategoryNodeService } from './audit-category-node.service';
import { AUDIT_AFTER, AUDIT_BEFORE, AUDIT_STATUS_FAILED, AUDIT_STATUS_PASSED } from './audit-completion';
import { AuditQuestionNode, RESPONSE_TYPE_TEXT } from './audit-question-node';
import { AuditQuestionNodeService } from './audit-question-node.service';
import { AuditQuestionOption } from './audit-question-option';
import { AuditQuestionOptionService } from './audit-question-option.service';
import { AuditSubCategoryNode } from './audit-sub-category-node';
import { AuditSubCategoryNodeService } from './audit-sub-category-node.service';
import { AuditTreeNode } from './audit-tree-node';
import { AuditsTreeService } from './audits-tree.service';
import { AuditQuestion, ChosenAudit, RESPONSE_TYPE_FOLDER, ToDoAudit } from './to-do-audit';

/** The `level` of the questions and folders directly below an audit. */
const QUESTIONS_LEVEL = 3;

type Node = AuditTreeNode & { tarVEXId: number };

/** Which audits a cost centre has before and after its work, which of them must be done now, and what they ask. */
@Injectable({ providedIn: 'root' })
export class AuditsService {
  private readonly auditCategoryDepartmentService = inject(AuditCategoryDepartmentService);
  private readonly auditCategoryNodeService = inject(AuditCategoryNodeService);
  private readonly auditQuestionNodeService = inject(AuditQuestionNodeService);
  private readonly auditQuestionOptionService = inject(AuditQuestionOptionService);
  private readonly auditSubCategoryNodeService = inject(AuditSubCategoryNodeService);
  private readonly auditsTreeService = inject(AuditsTreeService);
  private readonly commonService = inject(CommonService);
  private readonly configService = inject(ConfigService);
  private readonly logService = inject(LogService);
  private readonly userService = inject(UserService);

  /** The tree of the company whose audits were last asked for. */
  auditsTree: AuditTreeNode[] = [];
  /**
   * The day for audits that are due once per day. It is set right before the filter that reads it
   * is called, with no `await` in between.
   */
  currentDate = '';

  /** The audits of a cost centre before or after its work, and how many of them are required. On a quote none is. */
  async getProjectAudits(
    project: ProjectTS,
    costCenterId: number | null,
    isBefore: boolean,
    date: string,
  ): Promise<{ audits: ToDoAudit[]; requiredAuditCount: number }> {
    const departmentId = project.getCostCenterDepartmentID(costCenterId);
    const isShared = await this.configService.isSharedDefaults();
    const tree = await this.read(
      this.auditsTreeService,
      isShared ? {} : { filters: { companyId: project.companyId } },
      `getProjectAudits() auditsTreeService.get in audit service${isShared ? ' without company id' : ''}`,
    );
    // A tree that can't be read counts as empty. The audits then have no place in it and are left
    // out, so the result is an empty list and a count of 0, not an error.
    this.auditsTree = tree ?? [];
    const links = departmentId ? await this.auditCategoryDepartmentService.getDepartmentAuditIds(departmentId) : [];
    const nodes = await this.auditCategoryNodeService.getPrePostAudits(isBefore);
    const audits = this.createToDoAudits(nodes.filter(node => links.some(link => link.tarVEXId === node.tarVEXId)));
    this.currentDate = date;
    // Audits start as not required, and a quote leaves them so. On a job an audit is required if
    // it is still due by its own rule, or if it failed and never passed, even where the rule asks
    // for nothing.
    if (!project.isQuote) {
      const due = await this.filterCompletedAudits(project, audits, costCenterId, isBefore);
      const failed = this.getProjectfailedProjectAudits(project, isBefore);
      for (const audit of audits) audit.required = due.includes(audit) || failed.includes(audit.tarVEXId);
    }
    return { audits, requiredAuditCount: audits.filter(({ required }) => required).length };
  }

  filterCompletedAudits(
    project: ProjectTS,
    audits: ToDoAudit[],
    costCenterId: number | null,
    isBefore: boolean,
  ): Promise<ToDoAudit[]> {
    const passed = this.getProjectFilteredAudits(project, isBefore, true);
    return this.filterProjectComplitionAudits(audits, passed, costCenterId);
  }

  /**
   * The ids of the audits that have failed and never passed. They must be done again, whoever did them and wherever.
   */
  getProjectfailedProjectAudits(project: ProjectTS, isBefore: boolean): number[] {
    const idsOf = (isPassed: boolean) =>
      this.getProjectFilteredAudits(project, isBefore, isPassed).map(({ auditId }) => auditId);
    const passed = idsOf(true);
    // The order in time doesn't matter: one pass clears the audit even if a failure came after it.
    // An audit that failed twice is listed once.
    return [...new Set(idsOf(false))].filter(id => !passed.includes(id));
  }

  /**
   * A completion counts for one side of the work only: a pass after the work does nothing for the
   * audit before it. One with another status is neither passed nor failed.
   */
  getProjectFilteredAudits({ auditCompletions }: ProjectTS, isBefore: boolean, isPassed: boolean): ProjectAudit[] {
    const wanted = {
      beforeAfter: isBefore ? AUDIT_BEFORE : AUDIT_AFTER,
      status: isPassed ? AUDIT_STATUS_PASSED : AUDIT_STATUS_FAILED,
    };
    return auditCompletions.filter(
      ({ beforeAfter, status }) => beforeAfter === wanted.beforeAfter && status === wanted.status,
    );
  }

  /** The audits that are still to be done on `currentDate`. */
  async filterProjectComplitionAudits(
    audits: ToDoAudit[],
    completions: ProjectAudit[],
    costCenterId: number | null,
  ): Promise<ToDoAudit[]> {
    // Taken before the `await`, so a call that sets another day meanwhile can't change this
    // result.
    const { currentDate } = this;
    const employeeId = await this.userService.getEmployeeId();
    // Whether a completion was made where or when it counts. Once per day ignores the cost centre:
    // a pass on cost centre 42 also covers 41 that day, but one of 2026-03-04 doesn't cover
    // 2026-03-05.
    const isWhereNeeded: Record<number, (completion: ProjectAudit) => boolean> = {
      [AuditJobRequirement.OncePerJob]: () => true,
      [AuditJobRequirement.OncePerCC]: ({ departmentSectionID }) => departmentSectionID === costCenterId,
      [AuditJobRequirement.OncePerDay]: ({ date }) => date === currentDate,
    };
    return audits.filter(({ tarVEXId, jobRequirement, employeeRequirement }) => {
      if (jobRequirement === AuditJobRequirement.NotRequired) return false;
      const isForAll = employeeRequirement === AuditEmployeeRequirement.AllEmployee;
      // If all employees must do the audit, only the user's own completion counts, otherwise
      // anybody's. A requirement that is null or not in the table above matches no completion, so
      // the audit stays to be done.
      return !completions.some(
        completion =>
          completion.auditId === tarVEXId &&
          (!isForAll || completion.employeeId === employeeId) &&
          isWhereNeeded[jobRequirement ?? -1]?.(completion),
      );
    });
  }

  /**
   * How many of the required audits must still be done before the technician can finish the work. A failed audit counts
   * as done.
   */
  async filterFailedPostAudits(
    project: ProjectTS,
    audits: ToDoAudit[],
    costCenterId: number | null,
    date: string,
  ): Promise<number> {
    this.currentDate = date;
    // Just the failures are compared, so `audits` must no longer hold those that passed, or they
    // can be counted as open. An audit with `NotRequired` isn't counted, even if it failed.
    const failed = this.getProjectFilteredAudits(project, false, false);
    return (await this.filterProjectComplitionAudits(audits, failed, costCenterId)).length;
  }

  /** The audits with their questions, unanswered. An audit gets no questions if only part of them can be read. */
  getAuditsQuestions(audits: ToDoAudit[]): Promise<ChosenAudit[]> {
    return Promise.all(
      audits.map(async audit => {
        // All entries are checked before the mandatory folders are dropped, and a single one that
        // can't be answered empties the whole list. The dropped folders have by then passed their
        // title and description on to their contents.
        const questions = await this.addQuestionsDetails(this.getAuditQuestions(audit));
        return {
          ...audit,
          id: audit.tarVEXId,
          auditCategory: audit.parent,
          questions: questions.every(canBeAnswered) ? questions.filter(({ isOptional }) => isOptional) : [],
          result: null,
        };
      }),
    );
  }

  /** The audits as they are offered. An audit without a place in the tree is left out. */
  createToDoAudits(nodes: AuditCategoryNode[]): ToDoAudit[] {
    // The audits keep the order of `nodes`. Their `position` is taken from `left`, which runs
    // through the whole tree, because the node's own `position` only counts within its group: the
    // first audits of two groups can both have 0.
    return nodes.flatMap(({ tarVEXId, description, ...node }) => {
      const place = this.findNode(tarVEXId);
      const group = place && this.findNode(place.parent);
      if (!group) return [];
      return {
        tarVEXId: place.tarVEXId,
        required: false,
        parent: group.tarVEXId,
        auditType: group.auditType,
        title: place.title,
        description: this.commonService.makeHtmlSafeTextWithNewLines(description),
        position: place.left ?? 0,
        subFolders: node.subFolders,
        parentingQuestions: node.parentingQuestions,
        jobRequirement: node.jobRequirement,
        employeeRequirement: node.employeeRequirement,
      };
    });
  }

  /** The questions and folders of an audit, each folder before its questions. */
  getAuditQuestions({ tarVEXId, parentingQuestions }: ToDoAudit): AuditTreeNode[] {
    const top = this.getChildQuestions(tarVEXId).filter(({ level }) => level === QUESTIONS_LEVEL);
    // A folder brings everything below it, a question only if it is among the
    // `parentingQuestions`. With [13], question 13 is followed by its child 23, while question 11
    // comes without its children. Deeper down this isn't checked again.
    return top.flatMap(node =>
      node.type !== 'question' || parentingQuestions.includes(node.tarVEXId!)
        ? [node, ...this.getChildNodes(node)]
        : [node],
    );
  }

  /**
   * Goes depth first, so a node is followed by all it holds before its next sibling. The parent
   * links must not form a loop, or this wouldn't end.
   */
  private getChildNodes({ tarVEXId }: AuditTreeNode): AuditTreeNode[] {
    return this.getChildQuestions(tarVEXId).flatMap(child => [child, ...this.getChildNodes(child)]);
  }

  private getChildQuestions(parentId: number | null): AuditTreeNode[] {
    return sortedBy(
      this.auditsTree.filter(({ parent }) => parent === parentId),
      ['position'],
    );
  }

  private async addQuestionsDetails(nodes: AuditTreeNode[]): Promise<AuditQuestion[]> {
    // A node of another type or without an id gives an empty list, which `flatMap` drops.
    const idsOf = (type: AuditTreeNode['type']) => nodes.flatMap(node => (node.type === type && node.tarVEXId) || []);
    const ofQuestions = { findIn: { tarVEXId: idsOf('question') } };
    const ofFolders = { findIn: { tarVEXId: idsOf('subcategory') } };
    const [options, questions, folders] = await Promise.all([
      this.read(
        this.auditQuestionOptionService,
        ofQuestions,
        'addQuestionsDetails() auditQuestionOptionService.get in audit service',
      ),
      this.read(
        this.auditQuestionNodeService,
        ofQuestions,
        'addQuestionsDetails() auditQuestionNodeService.get in audit service',
      ),
      this.read(
        this.auditSubCategoryNodeService,
        ofFolders,
        'addQuestionsDetails() auditSubCategoryNodeService.get in audit service',
      ),
    ]);
    // `undefined` means that a read failed. A table without matching rows gives an empty list,
    // which is truthy and goes on.
    if (!options || !questions || !folders) return [];
    const detailed = new Map<number | null, AuditQuestion>();
    for (const node of nodes) {
      const isThis = ({ tarVEXId }: { tarVEXId: number | null }) => tarVEXId === node.tarVEXId;
      const details =
        node.type === 'question'
          ? this.addQuestionInfo(questions.find(isThis), sortedBy(options.filter(isThis), ['order']))
          : this.addSubFolderInfo(folders.find(isThis));
      const { tarVEXId, parent, type, title } = node;
      detailed.set(tarVEXId, {
        tarVEXId,
        parent,
        type,
        title,
        id: tarVEXId!,
        parentTitle: this.findNode(parent)?.title ?? '',
        // Empty directly below an audit. A folder or question comes before what it holds, so its description is already
        // here.
        parentDescription: detailed.get(parent)?.description ?? '',
        answer: null,
        ...details,
      });
    }
    return [...detailed.values()];
  }

  private addQuestionInfo(question: AuditQuestionNode | undefined, options: AuditQuestionOption[]) {
    // The row names the folders from the innermost, so [21, 12] becomes [12, 21]. The copy is
    // needed because `reverse` would otherwise turn round the row's own list.
    const subFolders = [...(question?.subFolders ?? [])].reverse();
    return {
      description: this.commonService.makeHtmlSafeTextWithNewLines(question?.description ?? ''),
      responseType: question?.responseType ?? null,
      mandatory: question?.mandatory ?? 0,
      other: question?.other ?? 0,
      isOptional: true,
      options,
      subFolders,
      subFolderInfo: this.getQuestionSubfoldersInfo(subFolders),
      optionalSubFolder: [],
    };
  }

  /**
   * A folder demands no answer itself, so `mandatory` is 0 whatever its row says. The row's value
   * decides `isOptional` instead: a mandatory folder isn't offered for skipping, but its questions
   * are still asked.
   */
  private addSubFolderInfo(folder: AuditSubCategoryNode | undefined) {
    return {
      description: folder?.description ?? '',
      responseType: RESPONSE_TYPE_FOLDER,
      mandatory: 0,
      other: 0,
      isOptional: !folder?.mandatory,
      options: [],
      subFolders: [],
      subFolderInfo: [],
      optionalSubFolder: folder?.subFolders ?? [],
    };
  }

  private getQuestionSubfoldersInfo(ids: number[]): AuditQuestion['subFolderInfo'] {
    return ids.map(ID => ({ ID, Title: this.findNode(ID)?.title ?? '' }));
  }

  private findNode(id: number | null): Node | undefined {
    // The test of `id` keeps null from matching a node that has no id either, so the node found
    // surely has a number as its id.
    return this.auditsTree.find((node): node is Node => !!id && node.tarVEXId === id);
  }

  /**
   * Logs a failure and returns `undefined` instead of throwing, so that the caller can go on and
   * still tell an unreadable table from an empty one.
   */
  private async read<T extends object>(
    table: TableService<T>,
    options: QueryOptions<T>,
    failure: string,
  ): Promise<T[] | undefined> {
    try {
      return await table.get(options);
    } catch (error) {
      this.logService.err(failure, error);
      return undefined;
    }
  }
}

/**
 * Whether a question can be answered. It can't be if its details are missing, or if it demands a choice and offers
 * none.
 */
const canBeAnswered = ({ responseType, mandatory, other, options }: AuditQuestion) =>
  responseType !== null &&
  (!mandatory || !!other || options.length > 0 || [RESPONSE_TYPE_TEXT, RESPONSE_TYPE_FOLDER].includes(responseType));
