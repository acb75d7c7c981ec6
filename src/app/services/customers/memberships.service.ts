import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Membership } from './membership';

@Injectable({ providedIn: 'root' })
export class MembershipsService extends TableService<Membership> {
  readonly DB_KEY = 'Memberships';

  createObject(record: ServerRecord): Membership {
    return new Membership(record);
  }
}
