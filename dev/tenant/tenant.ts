import type { Answer } from '../http.ts';
import { idOf, type ServerRecord } from './records.ts';
import { sample, type State } from './sample/sample.ts';
import { listParts } from './service-project.ts';

export interface LoggedRequest {
  method: string;
  path: string;
  query: Record<string, string>;
  headers: Record<string, string>;
  body: unknown;
  /** Null while there is no answer, or when the connection was dropped before the request took effect. */
  status: number | null;
  at: string;
}

/** What happens to the next requests that match: they get this answer, or a late one, or lose the connection. */
interface PreparedAnswer extends Partial<Answer> {
  method?: string;
  path?: string;
  times?: number;
  drop?: 'before' | 'after';
  delay?: number;
}

/** One back office: its records, the requests that it has received, and the answers that were prepared for it. */
export class Tenant {
  readonly name: string;
  state = newState({});
  requests: LoggedRequest[] = [];
  resetAt = now();
  /** The tenants whose tokens are valid here: this one, and the one that it is a copy of. */
  private readonly issuers: string[];
  private firstAnswers = new Map<string, Answer>();
  private prepared: PreparedAnswer[] = [];
  private changedAt = new WeakMap<ServerRecord, number>();

  constructor(name: string) {
    this.name = name;
    this.issuers = [name];
  }

  /** Takes over the state of another tenant, with some names replaced by others. */
  copy({ state, issuers }: Tenant, names: Record<string, string>): void {
    const renamed = Object.entries(names).reduce(
      (text, [name, other]) => text.replaceAll(name, other),
      JSON.stringify(state),
    );
    this.state = JSON.parse(renamed);
    this.issuers.push(...issuers);
  }

  hasIssued(token: { tenant: string }): boolean {
    return this.issuers.includes(token.tenant);
  }

  reset(overlay: ServerRecord): void {
    const before = this.state;
    this.state = newState(overlay);
    this.requests = [];
    this.firstAnswers.clear();
    this.prepared = [];
    this.resetAt = now();
    this.markChanges(before);
  }

  prepare(answer: PreparedAnswer): void {
    this.prepared.push({ ...answer, times: answer.times ?? 1 });
  }

  takePrepared(method: string, path: string): PreparedAnswer | undefined {
    const found = this.prepared.find(
      answer => answer.times && (answer.method ?? method) === method && path.includes(answer.path ?? ''),
    );
    if (found) found.times!--;
    return found;
  }

  /** The same idempotency key gets its first answer again, and nothing is done twice. */
  answerOnce(key: string | undefined, answer: () => Answer): Answer {
    const first = key && this.firstAnswers.get(key);
    if (first) return first;
    const given = answer();
    if (key) this.firstAnswers.set(key, structuredClone(given));
    return given;
  }

  /** Adds a record to a list, or merges it into the record with the same id. The next download brings it to the app. */
  save(records: ServerRecord[], record: ServerRecord): ServerRecord {
    let stored = records.find(other => idOf(other) === idOf(record));
    if (stored) Object.assign(stored, record);
    else records.push((stored = record));
    this.changedAt.set(stored, now());
    return stored;
  }

  changedSince(record: ServerRecord, time: number): boolean {
    return (this.changedAt.get(record) ?? 0) >= time;
  }

  /**
   * Marks as changed whatever a reset has added or changed. It stands for the work of the office, so a device that
   * downloaded earlier must receive it.
   */
  private markChanges(before: State): void {
    for (const [name, records] of Object.entries(this.state)) {
      if (!Array.isArray(records)) continue;
      const known = new Map<string, number | undefined>(
        (before as ServerRecord)[name]?.map((record: ServerRecord) => [
          JSON.stringify(record),
          this.changedAt.get(record),
        ]),
      );
      for (const record of records) {
        const text = JSON.stringify(record);
        const changedAt = known.has(text) ? known.get(text) : now();
        if (changedAt) this.changedAt.set(record, changedAt);
      }
    }
  }
}

function newState(overlay: ServerRecord): State {
  const state = sample(overlay);
  for (const project of [...state.jobs, ...state.quotes]) listParts(state, project);
  return state;
}

/** The current time in milliseconds and fractions, because a token may be issued right after a reset. */
export const now = () => performance.timeOrigin + performance.now();

const tenants = new Map<string, Tenant>();

/** Every build identifier is a tenant, made on first use. */
export function tenantOf(name: string): Tenant {
  let found = tenants.get(name);
  if (!found) tenants.set(name, (found = new Tenant(name)));
  return found;
}
