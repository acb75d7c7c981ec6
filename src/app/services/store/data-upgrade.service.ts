import { Injectable } from '@angular/core';

/** Brings the data of an older app version up to date. This is the first version. */
@Injectable({ providedIn: 'root' })
export class DataUpgradeService {
  async runIncrements(_storedAppVersion: string | undefined): Promise<void> {}
}
