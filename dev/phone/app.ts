import type { Phone, PhoneEvent } from './phone.ts';
import { NO_ANSWER, type PluginError } from './plugin.ts';
import { pluginsOf, type Plugins } from './plugins/index.ts';

interface Message {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: any;
}

/** The native side of one run of the app: its listeners and its connections to the database end with its page. */
export class RunningApp {
  private readonly phone: Phone;
  private readonly send: (message: object) => void;
  private readonly plugins: Plugins;
  private readonly listeners = new Map<string, { plugin: string; event: string }>();

  constructor(phone: Phone, send: (message: object) => void) {
    this.phone = phone;
    this.send = send;
    this.plugins = pluginsOf(phone);
    phone.apps.add(this);
  }

  receive({ callbackId, pluginId: plugin, methodName: method, options }: Message): void {
    // On iOS the web view also sends what the app writes to the console.
    if (plugin === 'Console') return;
    switch (method) {
      case 'addListener':
        this.listeners.set(callbackId, { plugin, event: options.eventName });
        for (const waiting of this.phone.takeWaiting(plugin, options.eventName)) this.notify(waiting);
        return;
      case 'removeListener':
        this.listeners.delete(options.callbackId);
        return;
      case 'removeAllListeners':
        for (const [id, listener] of this.listeners) if (listener.plugin === plugin) this.listeners.delete(id);
        return this.send({ callbackId, success: true });
      default:
        return this.call(callbackId, plugin, method, options);
    }
  }

  /** Passes an event on to the app, and tells whether the app listens to it. */
  notify({ plugin, event, data }: PhoneEvent): boolean {
    const ids = [...this.listeners].filter(([, one]) => one.plugin === plugin && one.event === event).map(([id]) => id);
    for (const callbackId of ids) this.send({ callbackId, success: true, data, save: true });
    if (event === 'backButton') this.send({ back: ids.length ? 'app' : 'history' });
    if (event === 'pause' || event === 'resume') this.send({ lifecycle: event });
    return ids.length > 0;
  }

  close(): void {
    this.phone.apps.delete(this);
    this.phone.isScanning = false;
    this.plugins['CapacitorSQLite']['closeAll']();
  }

  private call(callbackId: string, plugin: string, method: string, options: any): void {
    const call = { plugin, method, options, at: new Date().toISOString() };
    try {
      const data = this.plugins[plugin][method](options);
      this.phone.log.add(call);
      if (data === NO_ANSWER) return;
      this.send({ callbackId, success: true, data });
      if (plugin === 'Browser' && method === 'open') this.send({ open: options.url });
    } catch (error) {
      const { message, code } = error as PluginError;
      this.phone.log.add({ ...call, error: message });
      this.send({ callbackId, success: false, error: { message, code } });
    }
  }
}
