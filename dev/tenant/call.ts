import type { Answer } from '../http.ts';
import type { ServerRecord } from './records.ts';
import { Tenant } from './tenant.ts';

/** One request of the app, as the answering route sees it. */
export interface Call {
  tenant: Tenant;
  /** The user whose access token came with the request. */
  user: ServerRecord;
  company: number;
  params: Record<string, string>;
  query: Record<string, string>;
  headers: Record<string, string>;
  body: ServerRecord;
}

/** An area's routes below `companies/<company>/`: `'GET setup/securitygroup/:id'` and its answer. */
export type Routes = Record<string, (call: Call) => Answer>;

export function findRoute(routes: Routes, method: string, path: string[]) {
  for (const [route, answer] of Object.entries(routes)) {
    const [verb, pattern] = route.split(' ');
    const parts = pattern.split('/');
    if (verb !== method || parts.length !== path.length) continue;
    if (!parts.every((part, at) => part.startsWith(':') || part === path[at])) continue;
    const params = Object.fromEntries(
      parts.flatMap((part, at) => (part[0] === ':' ? [[part.slice(1), path[at]]] : [])),
    );
    return { answer, params };
  }
  return undefined;
}

/** Thrown by a route that won't do what it is asked. */
export class Refusal extends Error {
  readonly status: number;
  readonly code: number;

  constructor(status: number, message: string, code = 0) {
    super(message);
    this.status = status;
    this.code = code;
  }

  toAnswer(): Answer {
    const { status, code, message } = this;
    return { status, body: { errors: [{ code, message }], _metadata: { description: message } } };
  }
}

/** Refuses a body or query that lacks one of these members. */
export function need(record: ServerRecord, ...names: string[]): void {
  const missing = names.filter(name => record[name] === undefined || record[name] === '');
  if (missing.length) throw new Refusal(422, `Missing: ${missing.join(', ')}`);
}

export const ok = (body: unknown): Answer => ({ status: 200, body });
export const done: Answer = { status: 204 };
