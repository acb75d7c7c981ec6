import type { CapacitorGlobal } from '@capacitor/core';

type Plugins = Record<string, object>;

declare global {
  /** The plugins of the phone. As long as this is set, Capacitor takes the device for an Android phone. */
  var androidBridge: Plugins | undefined;
}

/** The rest of the test runs on a phone with these plugins. Any other plugin stays that of a browser. */
export const onPhone = (plugins: Plugins = {}): void => void vi.stubGlobal('androidBridge', plugins);

/** The rest of the test runs in a plain browser, which is where every test begins. */
export const inBrowser = (): void => void vi.stubGlobal('androidBridge', undefined);

let capacitor: CapacitorGlobal | undefined;

// Capacitor sets this property when it is first imported, before any plugin registers.
if (!('Capacitor' in globalThis))
  Object.defineProperty(globalThis, 'Capacitor', {
    get: () => capacitor,
    set: (core: CapacitorGlobal) => {
      const { registerPlugin } = core;
      core.registerPlugin = (name, implementations) =>
        // A plugin keeps the platform on which it registers, but tests change the platform later. So every call first
        // looks for the plugin of the phone.
        new Proxy(registerPlugin<object>(name, { android: implementations?.web, ...implementations }), {
          get: (plugin, member) => Reflect.get(globalThis.androidBridge?.[name] ?? plugin, member),
        }) as never;
      capacitor = core;
    },
  });
