import { Injectable, inject } from '@angular/core';
import { injectLazily } from '../../base/basics/inject-lazily';
import { ConfigService } from '../../base/server/config.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { AssetDBService } from './asset-db.service';
import { AssetType } from './asset-type';

@Injectable({ providedIn: 'root' })
export class AssetTypeDBService extends TableService<AssetType> {
  private readonly assetDBService = injectLazily(() => AssetDBService);
  private readonly configService = inject(ConfigService);

  readonly DB_KEY = 'Asset-Types';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'name', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AssetType {
    return new AssetType(record);
  }

  getAssetTypeIdsNotExists(tarVEXIds: number[]): Promise<number[]> {
    return this.getIdsNotExists(tarVEXIds);
  }

  async getAssetType(tarVEXId: number, companyId: number): Promise<AssetType | undefined> {
    return this.get({ filters: { tarVEXId, ...(await this.ofCompany(companyId)) }, returnFirst: true });
  }

  async getOfCompany(companyId: number): Promise<AssetType[]> {
    const types = await this.get({ filters: await this.ofCompany(companyId) });
    return types.sort((one, other) => one.name.localeCompare(other.name));
  }

  async getSiteAssetTypes(locationID: number, companyId: number): Promise<AssetType[]> {
    const tarVEXId = await this.assetDBService().getValues('assetTypeID', { filters: { locationID } });
    return this.get({
      filters: await this.ofCompany(companyId),
      findIn: { tarVEXId: [...new Set(tarVEXId)] },
      sortBy: ['name', 'tarVEXId'],
    });
  }

  async getNames(tarVEXIds: number[]): Promise<Map<number | null, string>> {
    const types = await this.get({ findIn: { tarVEXId: [...new Set(tarVEXIds)] } });
    return new Map(types.map(({ tarVEXId, name }) => [tarVEXId, name]));
  }

  /** Companies that don't share their customers have types of their own. */
  private async ofCompany(companyId: number): Promise<{ companyId?: number }> {
    const isOwn = (await this.configService.isMultiCompany()) && !(await this.configService.isSharedCustomers());
    return isOwn ? { companyId } : {};
  }
}
