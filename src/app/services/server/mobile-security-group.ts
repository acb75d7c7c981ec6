import { ServerRecord } from '../store/server-record';

/** What the technician may do. Being built. */
export class MobileSecurityGroup {
  tarVEXId?: number;

  constructor(stored?: ServerRecord) {
    Object.assign(this, stored);
  }

  mapAPIData(record: ServerRecord = {}): void {
    this.tarVEXId = record['Id'];
  }
}
