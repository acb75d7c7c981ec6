import { list, model, text, uuid, value } from '../../base/store/model';

/** A text to begin notes and descriptions with. */
export class Script extends model({
  id: uuid(),
  tarVEXId: value<number | ''>('Id', '').as('ScriptId'),
  /** The text itself, as HTML. */
  script: text('Script'),
  scriptName: text('ScriptName'),
  /** The kind of record that the script is for: 0 quotes, 1 jobs, 4 tasks. */
  scriptType: value<number | ''>('ScriptType', ''),
  companyId: value<number | ''>('CompanyId', ''),
  /** The cost centres of the company's setup for which the script is offered. */
  departmentIds: list<number>('DepartmentId'),
}) {}
