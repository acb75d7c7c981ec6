export interface Call {
  plugin: string;
  method: string;
  options: unknown;
  /** Why the call failed. Missing if it succeeded. */
  error?: string;
  at: string;
}

const MOST = 2000;

/**
 * The latest plugin calls, with long texts and lists cut short. When the log is full, calls to the database are dropped
 * first.
 */
export class CallLog {
  readonly calls: Call[] = [];

  add(call: Call): void {
    this.calls.push({ ...call, options: shorten(call.options) });
    if (this.calls.length <= MOST) return;
    const database = this.calls.findIndex(({ plugin }) => plugin === 'CapacitorSQLite');
    this.calls.splice(Math.max(0, database), 1);
  }
}

function shorten(value: unknown): unknown {
  if (typeof value === 'string') return value.length > 1000 ? `${value.slice(0, 1000)}… (${value.length})` : value;
  if (Array.isArray(value))
    return value.length > 10 ? [...value.slice(0, 10).map(shorten), `… (${value.length})`] : value.map(shorten);
  if (value && typeof value === 'object')
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, shorten(member)]));
  return value;
}
