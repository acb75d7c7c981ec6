import type { APIRequestContext } from '@playwright/test';
import type { Call } from '../../dev/phone/call-log.ts';
import type { PhoneSettings } from '../../dev/phone/phone.ts';
import { control } from './control.ts';

/** A phone of its own for one journey. A plain browser has none, and says so. */
export class Phone {
  readonly name: string | undefined;
  private readonly request: APIRequestContext;

  constructor(name: string | undefined, request: APIRequestContext) {
    this.name = name;
    this.request = request;
  }

  set(settings: Partial<PhoneSettings>): Promise<PhoneSettings> {
    return this.control('PUT', '', settings);
  }

  /** The tables of the app's database with the number of their rows. */
  tables(): Promise<Record<string, number>> {
    return this.control('GET', '/tables');
  }

  /** The rows of a table, `record` parsed; none while the table does not exist. */
  async table(name: string): Promise<Record<string, any>[]> {
    const tables = await this.tables();
    return name in tables ? this.control('GET', `/tables/${encodeURIComponent(name)}`) : [];
  }

  /** What the app asked of a plugin, or of all of them. */
  async calls(plugin?: string, method?: string): Promise<Call[]> {
    const all: Call[] = await this.control('GET', '/calls');
    return all.filter(call => (!plugin || call.plugin === plugin) && (!method || call.method === method));
  }

  /** What happens to the phone: `happens('App', 'backButton')`, or a tap on a notification. */
  happens(plugin: string, event: string, data?: unknown): Promise<void> {
    return this.control('POST', '/events', { plugin, event, data });
  }

  private control(method: string, path: string, data?: unknown): Promise<any> {
    if (!this.name) throw new Error('This journey runs in a plain browser, which has no phone to ask.');
    return control(this.request, method, `devices/${this.name}${path}`, data);
  }
}
