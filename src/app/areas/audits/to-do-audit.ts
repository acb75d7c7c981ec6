import { translatable } from '../../base/basics/translatable';
import type { ProjectTS } from '../projects/project-ts';
import type { Schedule } from '../time/schedule';
import { AUDIT_AFTER, AUDIT_BEFORE, AuditResult } from './audit-completion';
import type { AuditQuestionOption } from './audit-question-option';
import type { AuditTreeNode } from './audit-tree-node';

/** An audit that can be done on a cost centre, or must be. */
export interface ToDoAudit {
  tarVEXId: number;
  required: boolean;
  /** The group that it belongs to, and the kind of that. */
  parent: number;
  auditType: number | null;
  title: string;
  /** Markup. */
  description: string;
  /** Audits are listed by it. */
  position: number;
  subFolders: number[];
  parentingQuestions: number[];
  jobRequirement: number | null;
  employeeRequirement: number | null;
  /** The technician is about to do it. */
  selected?: boolean;
}

/** What the answers of a folder of questions come to: it is passed or skipped as a whole. */
export const RESPONSE_TYPE_FOLDER = 3;

export interface OfferedOption extends Pick<
  AuditQuestionOption,
  'value' | 'message' | 'message2' | 'proceedAction' | 'goTo'
> {
  /** Where several can be chosen. */
  checked?: boolean;
}

/** A question, or a folder that can be skipped, as it is asked. */
export interface AuditQuestion extends Pick<AuditTreeNode, 'tarVEXId' | 'parent' | 'type' | 'title'> {
  id: number;
  parentTitle: string;
  parentDescription: string;
  /** Markup, but plain text of a folder. */
  description: string;
  /** One of `audit-question-node.ts`, or `RESPONSE_TYPE_FOLDER`. */
  responseType: number | null;
  mandatory: number;
  other: number;
  isOptional: boolean;
  /** The text, the index of the chosen option, or those of several; null while there is none. */
  answer: string | number | string[] | null;
  /** "Other" was chosen, and this written. */
  otherSelected?: boolean;
  otherOptionLabel?: string | null;
  options: OfferedOption[];
  /** The folders that a question is in, from the outermost. */
  subFolders: number[];
  subFolderInfo: { ID: number; Title: string }[];
  /** The same of a folder. */
  optionalSubFolder: number[];
}

/** An audit that was chosen to be done now. */
export interface ChosenAudit extends ToDoAudit {
  id: number;
  auditCategory: number;
  questions: AuditQuestion[];
  result: AuditResult | null;
}

export const AUDIT_TITLES: Record<number, string> = translatable({
  [AUDIT_BEFORE]: 'Pre-audit',
  [AUDIT_AFTER]: 'Post-audit',
});

/** The audits of one kind on a cost centre. */
export interface AuditGroup {
  type: number;
  name: string;
  required: ToDoAudit[];
  optional: ToDoAudit[];
}

/** What the audits of a cost centre are opened with, and what is added on the way to the first question. */
export interface AuditsParams {
  /** `AUDIT_BEFORE` or `AUDIT_AFTER`. */
  auditType: number;
  audits: ToDoAudit[];
  departmentId: number | null;
  projectInfo: ProjectTS;
  schedule: Schedule;
  /** The day of the agenda. */
  currentDate: string;
}

export interface AuditGroupParams extends AuditsParams {
  allGroupAudits: AuditGroup;
}

export interface AuditTechniciansParams extends AuditGroupParams {
  selectedAudits: ToDoAudit[];
}

export interface AuditRunParams extends AuditTechniciansParams {
  auditQuestions: ChosenAudit[];
  /** Who takes part besides the user. */
  additionalEmployees: number[];
}
