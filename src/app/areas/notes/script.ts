import { list, model, text, uuid, value } from '../../base/store/model';

/** A text to begin notes and descriptions with. */
export class Script extends model({
  id: uuid(),
  tarVEXId: value<number | ''>('Id', '').as('ScriptId'),
  /** Rich text. */
  script: text('Script'),
  scriptName: text('ScriptName'),
  /** The kind of record that it is for. */
  scriptType: value<number | ''>('ScriptType', ''),
  companyId: value<number | ''>('CompanyId', ''),
  /** The cost centres that it is offered for, by the server ids of their set-up. */
  departmentIds: list<number>('DepartmentId'),
}) {}
