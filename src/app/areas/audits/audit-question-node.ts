import { list, model, number, text } from '../../base/store/model';

/** How a question is answered. */
export const RESPONSE_TYPE_TEXT = 0;
export const RESPONSE_TYPE_SINGLE = 1;
export const RESPONSE_TYPE_SEVERAL = 2;

export class AuditQuestionNode extends model({
  tarVEXId: number('Id', null).as('TarvexId'),
  responseType: number('ResponseType', null),
  mandatory: number('Mandatory', null),
  /** Whether the technician may write an answer that isn't among the options. */
  other: number('Other', null),
  description: text('Description'),
  subFolders: list<number>('Subfolders'),
}) {}
