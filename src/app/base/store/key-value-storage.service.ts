import { Injectable } from '@angular/core';
import { createStore, delMany, get, keys, set } from 'idb-keyval';

/** The storage of a plain browser. */
@Injectable({ providedIn: 'root' })
export class KeyValueStorageService {
  private readonly store = createStore('MobileDB', 'tables');

  get<T>(key: string): Promise<T | undefined> {
    return get<T>(key, this.store);
  }

  set(key: string, value: unknown): Promise<void> {
    return set(key, value, this.store);
  }

  keys(): Promise<string[]> {
    return keys<string>(this.store);
  }

  remove(names: string[]): Promise<void> {
    return delMany(names, this.store);
  }
}
