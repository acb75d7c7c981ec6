import { Injectable } from '@angular/core';

/** The records that a page hands to the page it opens. */
@Injectable({ providedIn: 'root' })
export class NavParamsService {
  navParams: Record<string, unknown> = {};

  /** A copy of all records, which doesn't change when this page hands other records to the next one. */
  read<Params extends object>(): Params {
    return { ...this.navParams } as Params;
  }

  get<T>(name: string, fallback?: T): T {
    if (this.navParams[name] !== undefined) return this.navParams[name] as T;
    if (fallback !== undefined) return fallback;
    throw new Error('Required param for the page is not set.');
  }

  reset(name: string): void {
    if (this.navParams[name] !== undefined) this.navParams[name] = null;
  }
}
