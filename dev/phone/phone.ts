import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

export interface PhoneSettings {
  platform: 'android' | 'ios';
  online: boolean;
  position: { latitude: number; longitude: number; accuracy?: number } | null;
  /** What the user answered, by the plugins' names for it: `camera`, `photos`, `location`, `display`, `receive`. */
  permissions: Record<string, 'prompt' | 'granted' | 'denied'>;
  photos: string[];
  barcode: string | null;
  appVersion: string;
}

export interface Call {
  plugin: string;
  method: string;
  options: unknown;
  error?: string;
  at: string;
}

const MOST_CALLS = 2000;

/** One simulated phone: its settings, its folder on this machine, and what the app asked of it. */
export class Phone {
  settings: PhoneSettings = {
    platform: 'android',
    online: true,
    position: { latitude: -27.4698, longitude: 153.0251 },
    permissions: {},
    photos: ['boiler.jpg', 'meter.jpg', 'leak.jpg'],
    barcode: null,
    appVersion: '1.0.0',
  };
  readonly calls: Call[] = [];
  /** The running app, told of every event. */
  readonly apps = new Set<{ notify(plugin: string, event: string, data: unknown): void }>();
  /** Ends the requests that are under way when the network goes. */
  readonly requests = new Set<() => void>();
  readonly name: string;
  readonly folder: string;

  constructor(name: string, folder: string) {
    this.name = name;
    this.folder = folder;
    mkdirSync(join(folder, 'databases'), { recursive: true });
  }

  get network() {
    return { connected: this.settings.online, connectionType: this.settings.online ? 'wifi' : 'none' };
  }

  change(settings: Partial<PhoneSettings>): void {
    const wasOnline = this.settings.online;
    this.settings = { ...this.settings, ...settings };
    if (this.settings.online === wasOnline) return;
    if (wasOnline) for (const end of this.requests) end();
    this.notify('Network', 'networkStatusChange', this.network);
  }

  notify(plugin: string, event: string, data: unknown): void {
    for (const app of this.apps) app.notify(plugin, event, data);
  }

  /** Keeps the newest calls, and of the many to the database only their beginnings. */
  record(call: Call): void {
    this.calls.push({ ...call, options: shorten(call.options) });
    if (this.calls.length <= MOST_CALLS) return;
    this.calls.splice(
      Math.max(
        0,
        this.calls.findIndex(({ plugin }) => plugin === 'CapacitorSQLite'),
      ),
      1,
    );
  }
}

function shorten(value: unknown): unknown {
  if (typeof value === 'string') return value.length > 1000 ? `${value.slice(0, 1000)}… (${value.length})` : value;
  if (Array.isArray(value))
    return value.length > 10 ? [...value.slice(0, 10).map(shorten), `… (${value.length})`] : value.map(shorten);
  if (value && typeof value === 'object')
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, shorten(member)]));
  return value;
}
