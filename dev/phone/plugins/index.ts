import { join } from 'node:path';
import type { Phone } from '../phone.ts';
import type { Plugin } from '../plugin.ts';
import { SqlitePlugin } from '../sqlite.ts';
import { barcodeScanner } from './barcode-scanner.ts';
import { camera } from './camera.ts';
import { fileViewer } from './file-viewer.ts';
import { filesystem } from './filesystem.ts';
import { geolocation } from './geolocation.ts';
import { permissions } from './permissions.ts';
import { photoViewer } from './photo-viewer.ts';
import { secureStorage } from './secure-storage.ts';
import { isSquare, squarePos } from './square-pos.ts';

export type Plugins = Record<string, Plugin>;

/**
 * The native sides of the plugins in the app's package.json. A method that only shows something does nothing here, but
 * its call is logged.
 */
export function pluginsOf(phone: Phone): Plugins {
  const { platform, appVersion } = phone.settings;
  const shown = () => {};
  return {
    CapacitorSQLite: new SqlitePlugin(databaseOf(phone), platform) as unknown as Plugin,
    SecureStoragePlugin: secureStorage(phone),
    Filesystem: filesystem(phone),
    Camera: camera(phone),
    BarcodeScanner: barcodeScanner(phone),
    Geolocation: geolocation(phone),
    Network: { getStatus: () => phone.network },
    Device: {
      getId: () => ({ identifier: phone.name }),
      getInfo: () => ({
        platform,
        operatingSystem: platform,
        ...(platform === 'ios'
          ? { manufacturer: 'Apple', model: 'iPhone', osVersion: '18.0' }
          : { manufacturer: 'Google', model: 'Pixel', osVersion: '16' }),
        name: phone.name,
        isVirtual: true,
      }),
      getLanguageCode: () => ({ value: 'en' }),
      getLanguageTag: () => ({ value: 'en-AU' }),
    },
    App: {
      getInfo: () => ({ name: 'Tarvex Mobile', id: 'com.tarvex.mobile', build: '1', version: appVersion }),
      getState: () => ({ isActive: true }),
      getLaunchUrl: () => undefined,
      exitApp: shown,
      minimizeApp: shown,
    },
    AppLauncher: {
      canOpenUrl: ({ url }: { url: string }) => ({ value: !isSquare(url) || phone.settings.square !== 'missing' }),
      openUrl: () => ({ completed: true }),
    },
    SquarePos: squarePos(phone),
    Browser: { open: shown, close: shown },
    NativeSettings: { open: () => ({ status: true }) },
    FileViewer: fileViewer(phone),
    PhotoViewer: photoViewer(phone),
    Clipboard: {
      write({ string, url }: { string?: string; url?: string }) {
        phone.clipboard = string ?? url;
      },
      read() {
        if (phone.clipboard === undefined) throw new Error('There is no data on the clipboard');
        return { value: phone.clipboard, type: 'text/plain' };
      },
    },
    Badge: {
      ...permissions(phone, { display: 'notifications' }),
      isSupported: () => ({ isSupported: true }),
      get: () => ({ count: phone.badge }),
      set({ count = 0 }: { count?: number }) {
        phone.badge = count;
      },
      clear() {
        phone.badge = 0;
      },
    },
    LocalNotifications: {
      ...permissions(phone, { display: 'notifications' }),
      schedule({ notifications }: { notifications: { id: number }[] }) {
        if (!phone.allows('notifications')) throw new Error('Notifications not enabled on this device');
        for (const data of notifications)
          phone.notify({ plugin: 'LocalNotifications', event: 'localNotificationReceived', data });
        return { notifications: notifications.map(({ id }) => ({ id })) };
      },
    },
    PushNotifications: {
      ...permissions(phone, { receive: 'notifications' }),
      register() {
        phone.notify({
          plugin: 'PushNotifications',
          event: 'registration',
          data: { value: `push-token-${phone.name}` },
        });
      },
      unregister: shown,
      getDeliveredNotifications: () => ({ notifications: [] }),
      removeAllDeliveredNotifications: shown,
    },
    StatusBar: { setOverlaysWebView: shown, setBackgroundColor: shown, setStyle: shown, show: shown, hide: shown },
    SplashScreen: { show: shown, hide: shown },
    TextZoom: { getPreferred: () => ({ value: phone.settings.textSize }), set: shown },
  };
}

export const databaseOf = (phone: Phone) => (name: string) => join(phone.folder, `${name}SQLite.db`);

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
  const methods = Object.getOwnPropertyNames(prototype === Object.prototype ? plugin : prototype);
  return methods.filter(name => name !== 'constructor');
}
