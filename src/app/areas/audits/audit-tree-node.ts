import { model, number, text, value } from '../../base/store/model';

/** One node of a company's audits: groups hold audits, audits hold questions and folders of questions. */
export class AuditTreeNode extends model({
  tarVEXId: number('Id', null).as('TarvexId'),
  parent: number('Parent', null),
  /** Among the children of the same parent. */
  position: number('Position', null),
  /** With `right` the node's bounds in the nested set; audits are listed by it. */
  left: number('Left', null),
  right: number('Right', null),
  /** 2 for audits, 3 for what they hold directly. */
  level: number('Level', null),
  /** An audit is a "category". */
  type: value<'category' | 'subcategory' | 'question' | ''>('Type', ''),
  title: text('Title'),
  companyId: number('CompanyId', null),
  /** Only a group has one, which holds for all its audits. */
  auditType: number('AuditType', null),
}) {}
