import { model, text, uuid, value } from '../../base/store/model';

/** A value that scripts can insert. */
export class ScriptField extends model({
  id: uuid(),
  tarVEXId: value<number | ''>('Id', ''),
  name: text('ScriptFieldName'),
}) {}
