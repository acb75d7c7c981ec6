/*
 * Stores the configuration as the single record of the table `Config`, in the plain form of a
 * server record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { SingleObjectTableService } from '../store/table.service';

@Injectable({ providedIn: 'root' })
export class ConfigService extends SingleObjectTableService<ServerRecord> {
  readonly DB_KEY = 'Config';

  /**
   * Hands back the same object and not a copy, so a change to one is a change to both.
   */
  createObject(record: ServerRecord): ServerRecord {
    return record;
  }

  async isUSBuild(): Promise<boolean> {
    return false;
  }

  async isUKBuild(): Promise<boolean> {
    return false;
  }

  /**
   * Undefined is an answer of its own, so a caller should not take it for false unawares.
   */
  async getIncTax(): Promise<boolean | undefined> {
    return undefined;
  }
}
