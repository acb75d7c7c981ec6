import { Injectable } from '@angular/core';
import { Observable, defer } from 'rxjs';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { SingleObjectTableService } from '../../base/store/table.service';

export type AssetTab = 'job' | 'site';

/** What was last searched for on each tab of the list of assets. */
export type AssetSearches = Record<AssetTab, { search: string }>;

@Injectable({ providedIn: 'root' })
export class AssetFiltersDbService extends SingleObjectTableService<AssetSearches> {
  readonly DB_KEY = 'AssetFilters';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject({ job, site }: ServerRecord): AssetSearches {
    return { job: { search: job?.search || '' }, site: { search: site?.search || '' } };
  }

  /** Emits the stored searches once. If they can't be read, they are reset to empty ones. */
  get$(): Observable<AssetSearches> {
    return defer(() => this.read());
  }

  private async read(): Promise<AssetSearches> {
    const none = this.createObject({});
    try {
      const stored = await this.get();
      if (stored) return stored;
    } catch (error) {
      this.logService.err('[AssetFiltersDbService - get$] Error from return db data via get', error);
      this.logService.log('[AssetFiltersDbService - get$] resetting db data');
      await this.dropDBTable();
    }
    await this.store(none);
    return none;
  }
}
