import { fromServer } from './from-server';
import { ServerRecord } from './server-record';
import { ModelClass } from './table-types';

/** The key of a server record, with points into nested records, or a function where one key is not enough. */
type Source = string | ((record: ServerRecord) => unknown);

/** A field of a model: where its value comes from, and what it holds when the server sends none. */
export class Field<T, Getter extends string = '', Setter extends string = Getter> {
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

  /** For what no stored record brings back: it starts anew with every object. */
  notRestored(): Field<T, Getter, Setter> {
    return new Field(this.source, this.initial, this.convert, this.initial, this.getter, this.setter);
  }
}

const reader = ([first, ...path]: string[]) =>
  path.length
    ? (record: ServerRecord) => path.reduce((value, key) => value?.[key], record[first])
    : (record: ServerRecord) => record[first];

/** No two objects share a list or a record. */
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

/** The server says some flags by a number, or by a text that holds it. */
export const flagOf = (value: unknown): boolean | null => FLAGS.get(value) ?? (value as boolean | null);

export function flag(source: Source, initial?: boolean): Field<boolean>;
export function flag(source: Source, initial: null): Field<boolean | null>;
export function flag(source: Source, initial: boolean | null = false): Field<boolean | null> {
  return new Field(source, () => initial, flagOf);
}

/** A setting that is off at 0, for which the server also says false, null or a text. */
export const setting = <Missing = never>(source: Source, initial: number | Missing): Field<number | Missing> => {
  const numberOf = (value: unknown) => (value === initial ? initial : Number(value) || 0);
  return new Field(source, () => initial, numberOf, numberOf);
};

/** A list as the server sends it; null is none. */
export const list = <T>(source: Source): Field<T[]> => {
  const orNone = (values: unknown) => (values as T[] | null) ?? [];
  return new Field<T[]>(source, () => [], orNone, orNone);
};

/** What the function makes of the server's value, or of none, and of every value that is set. */
export const converted = <T>(source: Source, convert: (value: ServerRecord[string]) => T): Field<T> =>
  new Field(source, () => convert(undefined), convert);

/** A field of this device alone. With a value, or a function that makes one, every mapping sets it anew. */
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

/** A nested model; with null as its default there may be none, which the server may also say by an empty record. */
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
