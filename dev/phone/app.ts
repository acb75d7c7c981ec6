import type { Phone } from './phone.ts';
import type { PluginError } from './plugin.ts';
import { pluginsOf, type Plugins } from './plugins.ts';

interface Message {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: any;
}

/** The native side of one run of the app: its listeners and its connections to the database end with the page. */
export class RunningApp {
  private readonly phone: Phone;
  private readonly send: (result: object) => void;
  private readonly plugins: Plugins;
  private readonly listeners = new Map<string, { plugin: string; event: string }>();

  constructor(phone: Phone, send: (result: object) => void) {
    this.phone = phone;
    this.send = send;
    this.plugins = pluginsOf(phone);
    phone.apps.add(this);
  }

  async receive({ callbackId, pluginId: plugin, methodName: method, options }: Message): Promise<void> {
    if (!plugin) return;
    if (method === 'addListener') return void this.listeners.set(callbackId, { plugin, event: options.eventName });
    if (method === 'removeListener') return void this.listeners.delete(options.callbackId);
    const call = { plugin, method, options, at: new Date().toISOString() };
    try {
      const data = await this.plugins[plugin][method](options);
      this.phone.record(call);
      this.send({ callbackId, success: true, data });
    } catch (error) {
      const { message, code } = error as PluginError;
      this.phone.record({ ...call, error: message });
      this.send({ callbackId, success: false, error: { message, code } });
    }
  }

  notify(plugin: string, event: string, data: unknown): void {
    for (const [callbackId, listener] of this.listeners)
      if (listener.plugin === plugin && listener.event === event)
        this.send({ callbackId, success: true, data, save: true });
  }

  close(): void {
    this.phone.apps.delete(this);
    this.plugins['CapacitorSQLite']['closeAll']();
  }
}
