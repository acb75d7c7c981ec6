import type { APIRequestContext } from '@playwright/test';
import type { Call } from '../../dev/phone/call-log.ts';
import type { PhoneSettings } from '../../dev/phone/phone.ts';
import { control } from './control.ts';

/** The simulated phone of one journey. A journey in a plain browser has none, and asking for it fails. */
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

  /** The calls that the app has made to one plugin, or to all of them. */
  async calls(plugin?: string, method?: string): Promise<Call[]> {
    const all: Call[] = await this.control('GET', '/calls');
    return all.filter(call => (!plugin || call.plugin === plugin) && (!method || call.method === method));
  }

  /** Lets something happen to the phone, such as `happens('App', 'backButton')` or a tap on a notification. */
  happens(plugin: string, event: string, data?: unknown): Promise<void> {
    return this.control('POST', '/events', { plugin, event, data });
  }

  private control(method: string, path: string, data?: unknown): Promise<any> {
    if (!this.name) throw new Error('This journey runs in a plain browser, which has no phone to ask.');
    return control(this.request, method, `devices/${this.name}${path}`, data);
  }
}
