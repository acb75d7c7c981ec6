import type { AuditResult } from './audit-completion';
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
}

/** What the answers of a folder of questions come to: it is passed or skipped as a whole. */
export const RESPONSE_TYPE_FOLDER = 3;

/** A question, or a folder that can be skipped, as it is asked. */
export interface AuditQuestion extends Pick<AuditTreeNode, 'tarVEXId' | 'parent' | 'type' | 'title'> {
  id: number;
  parentTitle: string;
  parentDescription: string;
  /** Markup, but plain text of a folder. */
  description: string;
  /** One of `audit-question-node.ts`, or `RESPONSE_TYPE_FOLDER`. */
  responseType: number;
  mandatory: number;
  other: number;
  isOptional: boolean;
  answer: unknown;
  options: AuditQuestionOption[];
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
