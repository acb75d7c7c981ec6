import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { SecureStoragePlugin } from 'capacitor-secure-storage-plugin';
import { createStore, get, set } from 'idb-keyval';

const NAME = 'device-key';
const USAGES: KeyUsage[] = ['encrypt', 'decrypt'];

/**
 * Encrypts texts that must not be readable in the storage of this device. A phone keeps the key in its secure store, a
 * browser in a form that scripts can use but not read.
 */
@Injectable({ providedIn: 'root' })
export class DeviceKeyService {
  // The key isn't kept in a table, because a logout empties the tables.
  private readonly browserStore = createStore(NAME, 'keys');

  private key?: Promise<CryptoKey>;

  async encrypt(text: string): Promise<string> {
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const sealed = await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv },
      await this.getKey(),
      new TextEncoder().encode(text),
    );
    return `${toBase64(iv)} ${toBase64(new Uint8Array(sealed))}`;
  }

  /** Undefined if the text was encrypted with another key: a restored backup contains the texts, but not the key. */
  async decrypt(text: string): Promise<string | undefined> {
    const [iv, sealed] = text.split(' ').map(fromBase64);
    const key = await this.getKey();
    return crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, sealed).then(
      bytes => new TextDecoder().decode(bytes),
      () => undefined,
    );
  }

  private getKey(): Promise<CryptoKey> {
    this.key ??= this.load()
      .then(key => key ?? this.create())
      .catch(error => {
        this.key = undefined;
        throw error;
      });
    return this.key;
  }

  private async load(): Promise<CryptoKey | undefined> {
    if (!Capacitor.isNativePlatform()) return get(NAME, this.browserStore);
    // The plugin rejects when it holds no key, or one that it can't read any more.
    const stored = await SecureStoragePlugin.get({ key: NAME }).catch(() => undefined);
    return stored && importKey(fromBase64(stored.value));
  }

  private async create(): Promise<CryptoKey> {
    if (!Capacitor.isNativePlatform()) {
      const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, USAGES);
      await set(NAME, key, this.browserStore);
      return key;
    }
    const bytes = crypto.getRandomValues(new Uint8Array(32));
    await SecureStoragePlugin.set({ key: NAME, value: toBase64(bytes) });
    return importKey(bytes);
  }
}

const importKey = (bytes: Uint8Array<ArrayBuffer>) => crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, USAGES);

const toBase64 = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes));

const fromBase64 = (text: string) => Uint8Array.from(atob(text), character => character.charCodeAt(0));
