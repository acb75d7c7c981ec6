import { Injectable } from '@angular/core';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { Activity } from './activity';

@Injectable({ providedIn: 'root' })
export class ActivitiesService extends KeptTableService<Activity> {
  readonly DB_KEY = 'Activities-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Activity {
    return new Activity(record);
  }

  async getActivitiesByCompanyId({ filters }: { filters?: { companyId: number } } = {}): Promise<Activity[]> {
    const activities = await this.loadData();
    return filters ? activities.filter(({ companyId }) => companyId === filters.companyId) : activities;
  }

  async getActivity(activityId: number): Promise<Activity | undefined> {
    return (await this.loadData()).find(({ tarVEXId }) => tarVEXId === activityId);
  }
}
