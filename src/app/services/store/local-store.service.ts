import { Injectable } from '@angular/core';

/** The local store as a whole. */
@Injectable({ providedIn: 'root' })
export class LocalStoreService {
  /** Empties every table but the named ones, and what their table services hold in memory. */
  async clear(_except: readonly string[]): Promise<void> {
    throw new Error('The local store is being built.');
  }
}
