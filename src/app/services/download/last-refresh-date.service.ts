import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { SingleObjectTableService } from '../store/table.service';

@Injectable({ providedIn: 'root' })
export class LastRefreshDateService extends SingleObjectTableService<ServerRecord> {
  readonly DB_KEY = 'LastRefreshDate';

  createObject(record: ServerRecord): ServerRecord {
    return record;
  }
}
