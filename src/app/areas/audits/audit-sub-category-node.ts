import { list, model, number, text } from '../../base/store/model';

/** A folder of an audit's questions. */
export class AuditSubCategoryNode extends model({
  tarVEXId: number('Id', null).as('TarvexId'),
  /** 0 lets the technician skip it. */
  mandatory: number('Mandatory', null),
  description: text('Description'),
  subFolders: list<number>('Subfolders'),
}) {}
