import { Injectable } from '@angular/core';
import { createStore, delMany, get, getMany, keys, setMany } from 'idb-keyval';

/**
 * The storage of a plain browser. Each entry is a whole table, which takes long to read, and so it stays in memory
 * until another tab writes it. Callers must not change the value that they get.
 */
@Injectable({ providedIn: 'root' })
export class KeyValueStorageService {
  private readonly store = createStore('MobileDB', 'tables');
  private readonly kept = new Map<string, { version?: number; value: unknown }>();

  async get<T>(key: string): Promise<T | undefined> {
    const kept = this.kept.get(key);
    if (kept?.version && kept.version === (await get<number>(versionOf(key), this.store))) return kept.value as T;
    const [version, value] = await getMany([versionOf(key), key], this.store);
    this.kept.set(key, { version, value });
    return value;
  }

  async set(key: string, value: unknown): Promise<void> {
    const version = Math.random();
    await setMany(
      [
        [versionOf(key), version],
        [key, value],
      ],
      this.store,
    );
    this.kept.set(key, { version, value });
  }

  async keys(): Promise<string[]> {
    return (await keys(this.store)).filter(key => typeof key === 'string');
  }

  async remove(names: string[]): Promise<void> {
    await delMany([...names, ...names.map(versionOf)], this.store);
    for (const name of names) this.kept.delete(name);
  }
}

/** The key for the version of an entry. By the version, a tab notices that another one has written the entry. */
const versionOf = (key: string): IDBValidKey => [key, 'version'];
