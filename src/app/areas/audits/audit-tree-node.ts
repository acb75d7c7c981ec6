import { model, number, text, value } from '../../base/store/model';

/** One node of a company's audits: groups hold audits, audits hold questions and folders of questions. */
export class AuditTreeNode extends model({
  tarVEXId: number('Id', null).as('TarvexId'),
  parent: number('Parent', null),
  /** The place of the node among the children of its parent. */
  position: number('Position', null),
  /** With `right`, the bounds of the node in the nested set. Audits are listed in the order of `left`. */
  left: number('Left', null),
  right: number('Right', null),
  /** How deep the node is in the tree: 2 for audits, 3 for what they hold directly. */
  level: number('Level', null),
  /** Groups and audits are a "category", folders of questions a "subcategory". */
  type: value<'category' | 'subcategory' | 'question' | ''>('Type', ''),
  title: text('Title'),
  companyId: number('CompanyId', null),
  /** The type of a group, which holds for all its audits. Other nodes have none. */
  auditType: number('AuditType', null),
}) {}
