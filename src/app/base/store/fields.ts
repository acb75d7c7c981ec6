import { fromServer } from './from-server';
import { ServerRecord } from './server-record';
import { ModelClass } from './table-types';

/**
 * Where a server record has the value of a field: its key, such as `Item.Price` for a nested record, or a function that
 * reads it.
 */
type Source = string | ((record: ServerRecord) => unknown);

/** A field of a model: where its value comes from, and what it holds when the server sends none. */
export class Field<T, Getter extends string = '', Setter extends string = Getter> {
  /** The type of the field's value. It exists for the compiler only. */
  declare readonly type: T;
  readonly read: (record: ServerRecord) => unknown;

  constructor(
    readonly source: Source | undefined,
    readonly initial: () => T,
    /** Turns what the server sent, or a setter was given, into what the field holds. */
    readonly convert: (value: unknown) => T = value => value as T,
    /** Rebuilds the field's value from that of a stored record. */
    readonly restore?: (stored: unknown) => T,
    readonly getter = '' as Getter,
    readonly setter = getter as string as Setter,
  ) {
    this.read = typeof source === 'function' ? source : reader(source?.split('.') ?? []);
  }

  /** For accessors that are not named after the field: `getID` of `id`, or `getWalkorder` and `setWalkOrder`. */
  as<Name extends string>(accessor: Name): Field<T, Name>;
  as<Get extends string, Set extends string>(getter: Get, setter: Set): Field<T, Get, Set>;
  as(getter: string, setter = getter): Field<T, string, string> {
    return new Field(this.source, this.initial, this.convert, this.restore, getter, setter);
  }

  /** Lets the field start with its initial value in every object, whatever a stored record holds. */
  notRestored(): Field<T, Getter, Setter> {
    return new Field(this.source, this.initial, this.convert, this.initial, this.getter, this.setter);
  }
}

const reader = ([first, ...path]: string[]) =>
  path.length
    ? (record: ServerRecord) => path.reduce((value, key) => value?.[key], record[first])
    : (record: ServerRecord) => record[first];

/** Makes the initial value of a field. Every object gets its own list or record, so that no two share one. */
const makerOf = <T>(initial: T | (() => T)): (() => T) => {
  if (typeof initial === 'function') return initial as () => T;
  if (Array.isArray(initial)) return () => [...initial] as T;
  return initial && typeof initial === 'object' ? () => ({ ...initial }) : () => initial;
};

/** A value as the server sends it. */
export const value = <T>(source: Source, initial: T | (() => T)): Field<T> => new Field(source, makerOf(initial));

/** The server writes some numbers as texts. What is no number stays as it is. */
const readNumber = (value: unknown) =>
  (typeof value === 'string' && value.trim() && !isNaN(Number(value)) ? Number(value) : value) as number | null;

export function number(source: Source, initial?: number): Field<number>;
export function number(source: Source, initial: null): Field<number | null>;
export function number(source: Source, initial: number | null = 0): Field<number | null> {
  return new Field(source, () => initial, readNumber);
}

export function text(source: Source, initial?: string): Field<string>;
export function text(source: Source, initial: null): Field<string | null>;
export function text(source: Source, initial: string | null = ''): Field<string | null> {
  const orNone = (text: unknown) => (text === null ? initial : text) as string | null;
  return new Field(source, () => initial, orNone, orNone);
}

const FLAGS = new Map<unknown, boolean>([
  [1, true],
  ['1', true],
  [0, false],
  ['0', false],
]);

/** The server sends some flags as a number, or as a text such as "1". */
export const flagOf = (value: unknown): boolean | null => FLAGS.get(value) ?? (value as boolean | null);

export function flag(source: Source, initial?: boolean): Field<boolean>;
export function flag(source: Source, initial: null): Field<boolean | null>;
export function flag(source: Source, initial: boolean | null = false): Field<boolean | null> {
  return new Field(source, () => initial, flagOf);
}

/** A setting that is a number, and off at 0. The server may also send false, null or a text. */
export const setting = <Missing = never>(source: Source, initial: number | Missing): Field<number | Missing> => {
  const numberOf = (value: unknown) => (value === initial ? initial : Number(value) || 0);
  return new Field(source, () => initial, numberOf, numberOf);
};

/** A list as the server sends it. Null counts as an empty list. */
export const list = <T>(source: Source): Field<T[]> => {
  const orNone = (values: unknown) => (values as T[] | null) ?? [];
  return new Field<T[]>(source, () => [], orNone, orNone);
};

/**
 * A field whose value always goes through the function: the server's value, a missing one, and every value that is set.
 */
export const converted = <T>(source: Source, convert: (value: ServerRecord[string]) => T): Field<T> =>
  new Field(source, () => convert(undefined), convert);

/**
 * A field that the server doesn't know. If it has an initial value, the field gets it again whenever a server record is
 * read.
 */
export function local<T>(): Field<T | undefined>;
export function local<T>(initial: T | (() => T)): Field<T>;
export function local<T>(initial?: T | (() => T)): Field<T | undefined> {
  return new Field(undefined, makerOf(initial));
}

/** The local id. */
export const uuid = (): Field<string> => local(() => crypto.randomUUID() as string);

const mapped = <T>(model: ModelClass<T>, value: unknown): T => {
  if (value instanceof model) return value;
  return value ? fromServer(model, value) : new model();
};

/**
 * A nested model. If its initial value is null, there may be none. An empty record from the server then counts as none,
 * too.
 */
export function modelOf<T>(source: Source, model: ModelClass<T>): Field<T>;
export function modelOf<T>(source: Source, model: ModelClass<T>, initial: null): Field<T | null>;
export function modelOf<T>(source: Source, model: ModelClass<T>, initial?: null): Field<T | null> {
  const orNone = (value: unknown, make: () => T) =>
    initial === null && !Object.keys(value ?? {}).length ? null : make();
  return new Field<T | null>(
    source,
    () => orNone(undefined, () => new model()),
    value => orNone(value, () => mapped(model, value)),
    stored => orNone(stored, () => new model((stored as ServerRecord) ?? undefined)),
  );
}

export const listOf = <T>(source: Source, model: ModelClass<T>): Field<T[]> =>
  new Field<T[]>(
    source,
    () => [],
    values => (Array.isArray(values) ? values.map(value => mapped(model, value)) : []),
    stored => (Array.isArray(stored) ? stored.map(record => new model(record)) : []),
  );
