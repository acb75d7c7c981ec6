import { BaseModel } from './base-model';
import { capitalize } from './capitalize';
import { Field } from './fields';
import { ServerRecord } from './server-record';

export { BaseModel } from './base-model';
export { converted, flag, list, listOf, local, modelOf, number, setting, text, uuid, value } from './fields';

type AnyField = Field<unknown, string, string>;
type Fields = Record<string, AnyField>;

type NameOf<Accessor extends string, Key extends string> = Accessor extends '' ? Capitalize<Key> : Accessor;

/** The fields of a model with their accessors, except for those that its class writes itself. */
type ModelOf<F extends Fields, Own extends string> = BaseModel & { [Key in keyof F]: F[Key]['type'] } & {
  [Key in keyof F & string as Exclude<`get${NameOf<F[Key]['getter'], Key>}`, Own>]: () => F[Key]['type'];
} & {
  [Key in keyof F & string as Exclude<`set${NameOf<F[Key]['setter'], Key>}`, Own>]: (value: F[Key]['type']) => void;
};

type Constructor<T> = new (stored?: ServerRecord) => T;

/**
 * The base class of a model, made from the table of its fields. `own` names the accessors that the class writes itself.
 * Declare no fields in the class: they would wipe what the constructor copied, or stay unset when a server record is
 * mapped.
 */
export const model = <F extends Fields, Own extends string = never>(
  fields: F,
  ...own: Own[]
): Constructor<ModelOf<F, Own>> => extended(BaseModel, fields, ...own);

/** The base class of a model that has all the fields of another one, and some more. */
export function extended<Base extends BaseModel, F extends Fields, Own extends string = never>(
  base: Constructor<Base>,
  fields: F,
  ...own: Own[]
): Constructor<Base & ModelOf<F, Own>> {
  const table = Object.entries(fields).map(([name, field]) => ({
    name,
    field,
    getter: `get${field.getter || capitalize(name)}`,
    setter: `set${field.setter || capitalize(name)}`,
  }));
  const restored = table.flatMap(({ name, field: { restore } }) => (restore ? { name, restore } : []));

  function map(object: ServerRecord, record: ServerRecord): void {
    // A setter that the class writes itself may use any field, so all fields need a value before the first setter runs.
    if (own.length) for (const { name, field } of table) if (!(name in object)) object[name] = field.initial();
    for (const { field, setter } of table) {
      const value = field.source && field.read(record);
      const result = value === undefined ? field.initial() : field.convert(value);
      // A field that the server doesn't know, and that has no initial value, keeps what it holds.
      if (field.source || result !== undefined) object[setter](result);
    }
  }

  class Model extends (base as Constructor<BaseModel>) {
    constructor(stored?: ServerRecord) {
      super(stored);
      if (stored)
        for (const { name, restore } of restored) (this as ServerRecord)[name] = restore((this as ServerRecord)[name]);
    }

    override mapAPIData(record: ServerRecord = {}): void {
      super.mapAPIData(record);
      map(this, record);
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
  return Model as unknown as Constructor<Base & ModelOf<F, Own>>;
}
