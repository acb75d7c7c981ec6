import { BaseModel } from './base-model';
import { capitalize } from './capitalize';
import { Field } from './fields';
import { ServerRecord } from './server-record';

export { BaseModel } from './base-model';
export { flag, list, listOf, local, modelOf, number, text, uuid, value } from './fields';

type Fields = Record<string, Field<unknown, string>>;

type NameOf<F extends Field<unknown, string>, Key extends string> = F['accessor'] extends ''
  ? Capitalize<Key>
  : F['accessor'];

/** The fields of a model with their accessors, but for those that its class writes itself. */
export type ModelOf<F extends Fields, Own extends string> = BaseModel & { [Key in keyof F]: F[Key]['type'] } & {
  [Key in keyof F & string as Exclude<`get${NameOf<F[Key], Key>}`, Own>]: () => F[Key]['type'];
} & {
  [Key in keyof F & string as Exclude<`set${NameOf<F[Key], Key>}`, Own>]: (value: F[Key]['type']) => void;
};

/**
 * The base class of a model, made from the table of its fields. The accessors that the class writes itself are named
 * after the table. Declare no fields in the class: a declaration without a value wipes what the constructor copied.
 */
export function model<F extends Fields, Own extends string = never>(
  fields: F,
  ..._own: Own[]
): new (stored?: ServerRecord) => ModelOf<F, Own> {
  const table = Object.entries(fields).map(([name, field]) => {
    const accessor = field.accessor || capitalize(name);
    return { name, field, getter: `get${accessor}`, setter: `set${accessor}` };
  });
  const nested = table.flatMap(({ name, field: { restore } }) => (restore ? { name, restore } : []));

  class Model extends BaseModel {
    constructor(stored?: ServerRecord) {
      super(stored);
      if (stored)
        for (const { name, restore } of nested) (this as ServerRecord)[name] = restore((this as ServerRecord)[name]);
    }

    override mapAPIData(record: ServerRecord = {}): void {
      for (const { field, setter } of table) {
        const value = field.source && field.read(record);
        const result = value === undefined ? field.initial() : field.convert(value);
        // A field of this device without a default keeps what it holds.
        if (field.source || result !== undefined) (this as ServerRecord)[setter](result);
      }
    }
  }

  const accessors: ServerRecord = Model.prototype;
  for (const { name, field, getter, setter } of table) {
    accessors[getter] = function (this: ServerRecord) {
      return this[name];
    };
    accessors[setter] = function (this: ServerRecord, value: unknown) {
      this[name] = field.convert(value);
    };
  }
  return Model as unknown as new (stored?: ServerRecord) => ModelOf<F, Own>;
}
