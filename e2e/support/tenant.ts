import type { APIRequestContext } from '@playwright/test';
import { control } from './control.ts';

export interface TenantRequest {
  method: string;
  path: string;
  query: Record<string, string>;
  headers: Record<string, string>;
  body: any;
  status: number;
  at: string;
}

/** An answer for the next requests whose path contains `path`, instead of the tenant's own. */
interface PlannedAnswer {
  method?: string;
  path: string;
  times?: number;
  status?: number;
  body?: unknown;
  headers?: Record<string, string>;
  /** Breaks the connection off before or after the request has taken effect. */
  drop?: 'before' | 'after';
  /** By how many milliseconds the answer is delayed. */
  delay?: number;
}

/** A back office of its own for one journey; `name` is the address that the technician types. */
export class Tenant {
  readonly name: string;
  private readonly request: APIRequestContext;

  constructor(name: string, request: APIRequestContext) {
    this.name = name;
    this.request = request;
  }

  /** Resets the tenant to the sample company, with the given members instead of its own. */
  reset(overlay: Record<string, unknown> = {}): Promise<void> {
    return control(this.request, 'PUT', this.address, overlay);
  }

  state(): Promise<Record<string, any>> {
    return control(this.request, 'GET', `${this.address}/state`);
  }

  answer(answer: PlannedAnswer): Promise<void> {
    return control(this.request, 'POST', `${this.address}/answers`, answer);
  }

  /** What the tenant received, in order; `path` is a text that the paths contain. */
  async requests({ method, path = '' }: { method?: string; path?: string } = {}): Promise<TenantRequest[]> {
    const all: TenantRequest[] = await control(this.request, 'GET', `${this.address}/requests`);
    return all.filter(one => (!method || one.method === method) && one.path.includes(path));
  }

  private get address(): string {
    return `tenants/${this.name}`;
  }
}
