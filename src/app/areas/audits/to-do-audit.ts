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
  /** The id of the group to which the audit belongs. `auditType` is the type of that group. */
  parent: number;
  auditType: number | null;
  title: string;
  /** The description as HTML. */
  description: string;
  /** Audits are listed in the order of this number. */
  position: number;
  subFolders: number[];
  parentingQuestions: number[];
  jobRequirement: number | null;
  employeeRequirement: number | null;
  /** Whether the technician has chosen to do the audit now. */
  selected?: boolean;
}

/** The `responseType` of a folder of questions, which the technician goes into or skips as a whole. */
export const RESPONSE_TYPE_FOLDER = 3;

export interface OfferedOption extends Pick<
  AuditQuestionOption,
  'value' | 'message' | 'message2' | 'proceedAction' | 'goTo'
> {
  /** Whether the option is ticked, if several can be chosen. */
  checked?: boolean;
}

/** A question, or a folder that can be skipped, as it is asked. */
export interface AuditQuestion extends Pick<AuditTreeNode, 'tarVEXId' | 'parent' | 'type' | 'title'> {
  id: number;
  parentTitle: string;
  parentDescription: string;
  /** HTML for a question, plain text for a folder. */
  description: string;
  /** How the question is answered: a `RESPONSE_TYPE_…` of `audit-question-node.ts`, or `RESPONSE_TYPE_FOLDER`. */
  responseType: number | null;
  mandatory: number;
  other: number;
  isOptional: boolean;
  /** The text, the index of the chosen option, or those of several; null while there is none. */
  answer: string | number | string[] | null;
  /** Whether "Other" was chosen. `otherOptionLabel` holds what was written there. */
  otherSelected?: boolean;
  otherOptionLabel?: string | null;
  options: OfferedOption[];
  /** The folders that a question is in, from the outermost. */
  subFolders: number[];
  subFolderInfo: { ID: number; Title: string }[];
  /** The folders that a folder is in. A question has them in `subFolders`. */
  optionalSubFolder: number[];
}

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

/**
 * What the list of a cost centre's audits is opened with. Each page on the way to the first question adds to it, as the
 * interfaces below say.
 */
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
