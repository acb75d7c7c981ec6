import { mkdirSync } from 'node:fs';
import { CallLog } from './call-log.ts';

export type Permission = 'camera' | 'photos' | 'location' | 'notifications';

export interface PhoneSettings {
  platform: 'android' | 'ios';
  online: boolean;
  /** Null when the phone's location is switched off. */
  position: { latitude: number; longitude: number } | null;
  /** A permission that wasn't asked for yet ("prompt") is granted when the app asks. Only an iPhone asks for photos. */
  permissions: Partial<Record<Permission, 'prompt' | 'granted' | 'denied'>>;
  /** What the camera sees next and what the gallery offers: names of sample photos or paths on this machine. */
  photos: string[];
  /** What the scanner sees. */
  barcode: string | null;
  /** How a card payment in the Square app ends. With "waits" the payment stays open until this setting changes. */
  square: 'missing' | 'loggedOut' | 'waits' | 'pays' | 'paysTwice' | 'cancels';
  appVersion: string;
  /** How much larger than usual the phone's owner wants all texts. */
  textSize: number;
}

export interface PhoneEvent {
  plugin: string;
  event: string;
  data?: unknown;
}

/** Events that wait until the app listens, though it may have to be started first. */
const LASTING = [
  'registration',
  'pushNotificationReceived',
  'pushNotificationActionPerformed',
  'localNotificationActionPerformed',
  'appUrlOpen',
  'transactionComplete',
  'transactionFailed',
];

/** One simulated phone: its settings, its folder on this machine, and what happens on it. */
export class Phone {
  settings: PhoneSettings = {
    platform: 'android',
    online: true,
    position: { latitude: -27.4698, longitude: 153.0251 },
    permissions: {},
    photos: ['boiler.jpg', 'meter.jpg', 'leak.jpg'],
    barcode: null,
    square: 'pays',
    appVersion: '11.0.0',
    textSize: 1,
  };
  isScanning = false;
  /** Looks at the settings again and, if they say so, ends the payment that is open in the Square app. */
  cardPayment?: () => void;
  badge = 0;
  clipboard?: string;
  readonly log = new CallLog();
  /** The open pages of the app. `notify` tells whether a page listens to the event. */
  readonly apps = new Set<{ notify(event: PhoneEvent): boolean }>();
  /** For each running request, the function that breaks it off when the network goes. */
  readonly requests = new Set<() => void>();
  readonly name: string;
  readonly folder: string;
  private waiting: PhoneEvent[] = [];

  constructor(name: string, folder: string) {
    this.name = name;
    this.folder = folder;
    mkdirSync(folder, { recursive: true });
  }

  change(settings: Partial<PhoneSettings>): void {
    const wasOnline = this.settings.online;
    this.settings = { ...this.settings, ...settings };
    this.showBarcode();
    this.cardPayment?.();
    if (this.settings.online === wasOnline) return;
    if (wasOnline) for (const end of this.requests) end();
    this.notify({ plugin: 'Network', event: 'networkStatusChange', data: this.network });
  }

  get network() {
    return { connected: this.settings.online, connectionType: this.settings.online ? 'wifi' : 'none' };
  }

  get barcodes() {
    const { barcode } = this.settings;
    return { barcodes: [{ rawValue: barcode, displayValue: barcode, format: 'CODE_128', valueType: 'TEXT' }] };
  }

  /** Lets a running scan see the barcode. */
  showBarcode(): void {
    if (this.isScanning && this.settings.barcode)
      this.notify({ plugin: 'BarcodeScanner', event: 'barcodesScanned', data: this.barcodes });
  }

  /** Whether the user grants a permission. He does when he is asked, unless the settings say "denied". */
  allows(permission: Permission): boolean {
    const { permissions } = this.settings;
    if (permissions[permission] !== 'denied') permissions[permission] = 'granted';
    return permissions[permission] === 'granted';
  }

  notify(event: PhoneEvent): void {
    const heard = [...this.apps].map(app => app.notify(event));
    if (!heard.includes(true) && LASTING.includes(event.event)) this.waiting.push(event);
  }

  /** Hands over the events that have waited for a listener, and forgets them. */
  takeWaiting(plugin: string, event: string): PhoneEvent[] {
    const taken = this.waiting.filter(one => one.plugin === plugin && one.event === event);
    this.waiting = this.waiting.filter(one => !taken.includes(one));
    return taken;
  }
}
