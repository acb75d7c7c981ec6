import { ServerRecord } from './server-record';

/** What every model is: data that is made from a server record, or copied from a stored one. */
export class BaseModel {
  constructor(stored?: ServerRecord) {
    if (stored) Object.assign(this, stored);
    else this.mapAPIData();
  }

  /** Takes over a server record; without one every field takes its default. */
  mapAPIData(_record?: ServerRecord): void {}

  /** The same data with every key in lower camel case, at every level; a list becomes an object keyed by position. */
  mapInterface(data: object): ServerRecord {
    return Object.fromEntries(
      Object.entries(data).map(([key, value]) => [camelCase(key), isData(value) ? this.mapInterface(value) : value]),
    );
  }

  renameInterfaceKey<T extends ServerRecord>(data: T, renames: Record<string, string>): T {
    const fields: ServerRecord = data;
    for (const [from, to] of Object.entries(renames))
      if (Object.hasOwn(fields, from)) {
        const value = structuredClone(fields[from]);
        delete fields[from];
        fields[to] = value;
      }
    return data;
  }
}

const isData = (value: unknown): value is object =>
  Array.isArray(value) || (!!value && Object.getPrototypeOf(value) === Object.prototype);

/** `IsPONumberRequired` has the words Is, PO, Number and Required. */
function camelCase(key: string): string {
  const words = key
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .replace(/([A-Z])([A-Z][a-z])/g, '$1 $2')
    .split(/[^A-Za-z0-9]+/)
    .filter(Boolean)
    .map(word => word.toLowerCase());
  return words.map((word, index) => (index ? word.charAt(0).toUpperCase() + word.slice(1) : word)).join('');
}
