import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { SqlitePlugin } from './sqlite.ts';

export interface PhoneSettings {
  platform: 'android' | 'ios';
  online: boolean;
  position: { latitude: number; longitude: number } | null;
  permissions: Record<string, string>;
  photos: string[];
  barcode: string | null;
  appVersion: string;
}

const DEFAULTS: PhoneSettings = {
  platform: 'android',
  online: true,
  position: { latitude: -27.4698, longitude: 153.0251 },
  permissions: {},
  photos: [],
  barcode: null,
  appVersion: '1.0.0',
};

type Plugin = Record<string, (options: any) => unknown>;

/** One simulated phone: its settings, its folder on this machine and the plugins that the app calls. */
export class Phone {
  settings: PhoneSettings = { ...DEFAULTS };
  readonly calls: { plugin: string; method: string; options: unknown; at: string }[] = [];
  readonly sqlite: SqlitePlugin;
  private readonly listeners = new Set<(event: { plugin: string; name: string; data: unknown }) => void>();
  private readonly plugins: Record<string, Plugin>;

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true });
    this.sqlite = new SqlitePlugin(name => join(folder, `${name}SQLite.db`));
    this.plugins = {
      CapacitorSQLite: this.sqlite as unknown as Plugin,
      Network: { getStatus: () => this.networkStatus() },
      Device: {
        getInfo: () => ({
          platform: this.settings.platform,
          manufacturer: 'Simulated',
          model: 'Phone',
          osVersion: '16',
        }),
      },
      App: {
        getInfo: () => ({
          version: this.settings.appVersion,
          id: 'app.fieldtechnician',
          name: 'Tarvex Mobile',
          build: '1',
        }),
      },
      StatusBar: { setOverlaysWebView: () => ({}), setBackgroundColor: () => ({}) },
      SplashScreen: { hide: () => ({}) },
    };
  }

  /** Which methods the bridge offers, as a phone's native side reports them. */
  pluginHeaders() {
    return Object.entries(this.plugins).map(([name, plugin]) => ({
      name,
      methods: [
        ...methodsOf(plugin).map(method => ({ name: method, rtype: 'promise' })),
        { name: 'addListener', rtype: 'callback' },
        { name: 'removeListener', rtype: 'callback' },
        { name: 'removeAllListeners', rtype: 'promise' },
      ],
    }));
  }

  async call(plugin: string, method: string, options: unknown): Promise<unknown> {
    this.calls.push({ plugin, method, options, at: new Date().toISOString() });
    const run = this.plugins[plugin]?.[method];
    if (!run) throw new Error(`${plugin}.${method}() is not implemented on this phone`);
    return run.call(this.plugins[plugin], options);
  }

  change(settings: Partial<PhoneSettings>): void {
    const wasOnline = this.settings.online;
    this.settings = { ...this.settings, ...settings };
    if (wasOnline !== this.settings.online) this.emit('Network', 'networkStatusChange', this.networkStatus());
  }

  listen(listener: (event: { plugin: string; name: string; data: unknown }) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  private emit(plugin: string, name: string, data: unknown): void {
    for (const listener of this.listeners) listener({ plugin, name, data });
  }

  private networkStatus() {
    return { connected: this.settings.online, connectionType: this.settings.online ? 'wifi' : 'none' };
  }
}

const methodsOf = (plugin: object): string[] => {
  const own = Object.getPrototypeOf(plugin) === Object.prototype ? plugin : Object.getPrototypeOf(plugin);
  return Object.getOwnPropertyNames(own).filter(name => name !== 'constructor');
};
