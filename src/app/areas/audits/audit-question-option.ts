import { model, number, text } from '../../base/store/model';

/** Where an answer leads: to the question `goTo`, to the end of this audit, or to the failure of its whole group. */
export const PROCEED_GOTO = 1;
export const PROCEED_PASS = 2;
export const PROCEED_FAIL = 3;

/** An answer to choose from. A text question has one option, which says what follows any text. */
export class AuditQuestionOption extends model({
  /** The id of the question, which all its options share. */
  tarVEXId: number('Id', null).as('TarvexId'),
  order: number('Order', null),
  value: text('Value'),
  /** Shown when the option is chosen. */
  message: text('Message'),
  message2: text('Message2'),
  proceedAction: number('ProceedAction', null),
  goTo: number('GoTo', null).as('Goto'),
}) {}
