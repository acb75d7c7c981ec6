import { join } from 'node:path';
import type { Phone } from './phone.ts';
import type { Plugin } from './plugin.ts';
import { SqlitePlugin } from './sqlite.ts';

export type Plugins = Record<string, Plugin>;

/** The native sides of the plugins that the app has in its package.json. */
export function pluginsOf(phone: Phone): Plugins {
  const { platform } = phone.settings;
  return {
    CapacitorSQLite: new SqlitePlugin(
      name => join(phone.folder, 'databases', `${name}SQLite.db`),
      platform,
    ) as unknown as Plugin,
    Network: { getStatus: () => phone.network },
    Device: {
      getInfo: () => ({ platform, manufacturer: 'Simulated', model: 'Phone', osVersion: '16' }),
    },
    App: {
      getInfo: () => ({
        version: phone.settings.appVersion,
        id: 'app.fieldtechnician',
        name: 'Tarvex Mobile',
        build: '1',
      }),
    },
    StatusBar: { setOverlaysWebView: () => {}, setBackgroundColor: () => {} },
    SplashScreen: { hide: () => {} },
  };
}

/** What the native side tells the web view about its plugins. */
export const headersOf = (plugins: Plugins) =>
  Object.entries(plugins).map(([name, plugin]) => ({
    name,
    methods: [
      ...methodsOf(plugin).map(method => ({ name: method, rtype: 'promise' })),
      { name: 'removeAllListeners', rtype: 'promise' },
      { name: 'addListener' },
      { name: 'removeListener' },
    ],
  }));

function methodsOf(plugin: Plugin): string[] {
  const prototype = Object.getPrototypeOf(plugin);
  return Object.getOwnPropertyNames(prototype === Object.prototype ? plugin : prototype).filter(
    name => name !== 'constructor',
  );
}
