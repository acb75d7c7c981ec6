import { ServerRecord } from './server-record';

/** The key of a server record, with points into nested records, or a function where one key is not enough. */
export type Source = string | ((record: ServerRecord) => unknown);

/** A field of a model: where its value comes from, and what it holds when the server sends none. */
export class Field<T, Accessor extends string = ''> {
  /** Only the compiler knows it. */
  declare readonly type: T;
  readonly read: (record: ServerRecord) => unknown;

  constructor(
    readonly source: Source | undefined,
    readonly initial: () => T,
    /** Turns what the server sent, or a setter was given, into what the field holds. */
    readonly convert: (value: unknown) => T = value => value as T,
    /** Rebuilds what a stored record holds. */
    readonly restore?: (stored: unknown) => T,
    readonly accessor = '' as Accessor,
  ) {
    this.read = typeof source === 'function' ? source : reader(source?.split('.') ?? []);
  }

  /** For accessors that are not named after the field: `getID` of `id`. */
  as<Name extends string>(accessor: Name): Field<T, Name> {
    return new Field<T, Name>(this.source, this.initial, this.convert, this.restore, accessor);
  }
}

const reader = ([first, ...path]: string[]) =>
  path.length
    ? (record: ServerRecord) => path.reduce((value, key) => value?.[key], record[first])
    : (record: ServerRecord) => record[first];

/** Lists and records are copied, for no two objects may share them. */
const makerOf = <T>(initial: T | (() => T)): (() => T) => {
  if (typeof initial === 'function') return initial as () => T;
  return initial && typeof initial === 'object' ? () => structuredClone(initial) : () => initial;
};

/** A value as the server sends it. */
export const value = <T>(source: Source, initial: T | (() => T)): Field<T> => new Field(source, makerOf(initial));

export function number(source: Source, initial?: number): Field<number>;
export function number(source: Source, initial: null): Field<number | null>;
export function number(source: Source, initial: number | null = 0): Field<number | null> {
  return value(source, initial);
}

export function text(source: Source, initial?: string): Field<string>;
export function text(source: Source, initial: null): Field<string | null>;
export function text(source: Source, initial: string | null = ''): Field<string | null> {
  return value(source, initial);
}

export function flag(source: Source, initial?: boolean): Field<boolean>;
export function flag(source: Source, initial: null): Field<boolean | null>;
export function flag(source: Source, initial: boolean | null = false): Field<boolean | null> {
  return value(source, initial);
}

/** A list as the server sends it. */
export const list = <T>(source: Source): Field<T[]> => value<T[]>(source, []);

/** A field of this device alone. With a value, or a function that makes one, every mapping sets it anew. */
export function local<T>(): Field<T | undefined>;
export function local<T>(initial: T | (() => T)): Field<T>;
export function local<T>(initial?: T | (() => T)): Field<T | undefined> {
  return new Field(undefined, makerOf(initial));
}

/** The local id. */
export const uuid = (): Field<string> => local(() => crypto.randomUUID() as string);

type Model<T> = new (stored?: ServerRecord) => T & { mapAPIData(record?: ServerRecord): void };

const mapped = <T>(model: Model<T>, value: unknown): T => {
  if (value instanceof model) return value;
  const object = new model();
  if (value) object.mapAPIData(value);
  return object;
};

/** A nested model; with null as its default there may be none. */
export function modelOf<T>(source: Source, model: Model<T>): Field<T>;
export function modelOf<T>(source: Source, model: Model<T>, initial: null): Field<T | null>;
export function modelOf<T>(source: Source, model: Model<T>, initial?: null): Field<T | null> {
  const orNone = (value: unknown, make: () => T) => (initial === null && !value ? null : make());
  return new Field<T | null>(
    source,
    () => orNone(undefined, () => new model()),
    value => orNone(value, () => mapped(model, value)),
    stored => orNone(stored, () => new model((stored as ServerRecord) ?? undefined)),
  );
}

export const listOf = <T>(source: Source, model: Model<T>): Field<T[]> =>
  new Field<T[]>(
    source,
    () => [],
    values => (Array.isArray(values) ? values.map(value => mapped(model, value)) : []),
    stored => (Array.isArray(stored) ? stored.map(record => new model(record)) : []),
  );
