import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatDate } from '../../base/basics/dates';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { UserService } from '../../base/server/user.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectAudit, ProjectTS } from '../projects/project-ts';
import { AUDIT_STATUS_FAILED, AUDIT_STATUS_PASSED, AuditCompletion } from './audit-completion';
import { RESPONSE_TYPE_SEVERAL, RESPONSE_TYPE_SINGLE } from './audit-question-node';
import type { AuditQuestion, AuditRunParams } from './to-do-audit';

const TIME = 'YYYY-MM-DD HH:mm:ss';

interface NodeEntry {
  ResultType: 'node';
  NodeType: 'audit' | 'category' | 'question';
  ID: number;
  Title: string;
  QType?: number | null;
  /** The audit and the folders that the question is in. */
  CatPath?: { ID: number; Title: string }[];
}

interface ActionEntry {
  ResultType: 'action';
  ActionType: 'response' | 'message' | 'message2' | 'signed';
  Content: unknown;
  /** The id of the question. The signature has none. */
  ID?: number;
}

/**
 * The answers to the audits that are done in one go, as the server reads them. Each page that asks questions has its
 * own instance, and nothing is stored before the end.
 */
@Injectable()
export class AuditFillingService {
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  private readonly id = crypto.randomUUID();
  private run!: AuditRunParams;
  /** The answers as the server reads them. */
  readonly results: (NodeEntry | ActionEntry)[] = [];
  private signatureName = '';
  private signatureData = '';
  private started = '';

  initAuditComplition(run: AuditRunParams): void {
    this.run = run;
    this.started = formatDate(null, TIME);
    const { type: ID, name } = run.allGroupAudits;
    this.saveAuditResult({ ResultType: 'node', NodeType: 'audit', ID, Title: this.translate.instant(name) });
  }

  saveAuditResult(entry: NodeEntry | ActionEntry): void {
    this.results.push(entry);
  }

  /** An answer that was changed keeps its place. */
  storeResult(question: AuditQuestion, auditId: number, auditTitle: string): void {
    const { id: ID, title: Title, responseType: QType, subFolderInfo } = question;
    const contents = contentsOf(question);
    if (this.isAlreadyAnswered(question)) {
      for (const entry of this.results)
        if (entry.ResultType === 'action' && entry.ID === ID) entry.Content = contents[entry.ActionType];
      return;
    }
    const CatPath = [{ ID: auditId, Title: auditTitle }, ...subFolderInfo];
    this.results.push({ ResultType: 'node', NodeType: 'question', ID, Title, QType, CatPath });
    for (const [ActionType, Content] of Object.entries(contents) as [ActionEntry['ActionType'], unknown][])
      this.results.push({ ResultType: 'action', ActionType, Content, ID });
  }

  private isAlreadyAnswered({ id }: AuditQuestion): boolean {
    return this.results.some(entry => entry.ResultType === 'node' && entry.NodeType === 'question' && entry.ID === id);
  }

  /** Takes the signature. Called after each stroke, with the whole drawing. */
  async sign(drawing: string): Promise<void> {
    this.signatureData = drawing.slice(drawing.indexOf(',') + 1);
    if (this.signatureName) return;
    const time = formatDate(null, 'YYYYMMDDHHmmss');
    this.signatureName = `Signatire-${await this.userService.getEmployeeId()}-${time}.jpg`;
    this.results.push({ ResultType: 'action', ActionType: 'signed', Content: '' });
  }

  async submitAudit(status: number): Promise<void> {
    const { run, results } = this;
    const { projectInfo, schedule, auditQuestions } = run;
    const completion = {
      Audit: auditQuestions[0].auditCategory,
      AuditType: run.allGroupAudits.type,
      BeforeAfter: run.auditType,
      Date: run.currentDate,
      Started: this.started,
      Categories: auditQuestions.map(({ id }) => id),
      Employees: run.additionalEmployees,
      SignatureName: this.signatureName,
      SignatureData: this.signatureData,
      Finished: formatDate(null, TIME),
      Status: status,
      Results: results,
    };
    const entityObj = Object.assign(new AuditCompletion(), {
      id: this.id,
      tarVEXId: projectInfo.tarVEXId,
      companyId: projectInfo.companyId,
      costCenterId: schedule.associatedId,
      auditComplitionData: [completion],
      isQuote: projectInfo.isQuote,
    });
    await this.intake.updateAndProcessApiMessageConfs({ entityObj });
  }

  /**
   * Stores with the job or quote which audits have passed or failed. A failed audit must be done again, so its earlier
   * passes are removed.
   */
  async updateProjectAuditComplition(): Promise<void> {
    const { projectInfo, schedule, auditQuestions, auditType, allGroupAudits, currentDate } = this.run;
    const employeeId = (await this.userService.getEmployeeId())!;
    const done = auditQuestions.map(({ id, result }): ProjectAudit => ({
      auditId: id,
      beforeAfter: auditType,
      date: currentDate,
      departmentSectionID: schedule.associatedId,
      employeeId,
      parentGroupId: allGroupAudits.type,
      status: result === 'fail' ? AUDIT_STATUS_FAILED : AUDIT_STATUS_PASSED,
    }));
    const add = (project: ProjectTS) => {
      const isUndone = ({ auditId, beforeAfter, status }: ProjectAudit) =>
        status === AUDIT_STATUS_PASSED &&
        done.some(
          audit =>
            audit.status === AUDIT_STATUS_FAILED && audit.auditId === auditId && audit.beforeAfter === beforeAfter,
        );
      project.auditCompletions = [...project.auditCompletions.filter(audit => !isUndone(audit)), ...done];
    };
    const { tarVEXId } = projectInfo;
    await this.projectTables.for(projectInfo).changeStored({ filters: { tarVEXId } }, add);
    add(projectInfo);
  }
}

/** The entries that record an answer: their contents by type, in the order in which the server reads them. */
function contentsOf(question: AuditQuestion): Partial<Record<ActionEntry['ActionType'], unknown>> {
  const { answer, options, otherSelected, responseType } = question;
  const other = question.otherOptionLabel ?? '';
  if (responseType === RESPONSE_TYPE_SINGLE) {
    const chosen = otherSelected ? undefined : options[answer as number];
    const response = otherSelected ? other : (chosen?.value ?? '');
    return { response: [response], message: chosen?.message ?? '', message2: chosen?.message2 ?? '' };
  }
  if (responseType !== RESPONSE_TYPE_SEVERAL) return { response: answer };
  const ticked = (answer ?? []) as string[];
  const join = (field: 'message' | 'message2') =>
    ticked.map(index => `${options[Number(index)][field]} <br /> `).join('');
  return {
    response: [
      ...(otherSelected ? [{ '-1': other }] : []),
      ...ticked.map(index => ({ [index]: options[Number(index)].value })),
    ],
    message: join('message'),
    message2: join('message2'),
  };
}
