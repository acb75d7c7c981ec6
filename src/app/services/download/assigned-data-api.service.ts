import { Injectable, inject } from '@angular/core';
import { APIService } from '../server/api.service';
import { ConfigService } from '../server/config.service';
import { standardResponse } from '../server/standard-response';
import { UserService } from '../server/user.service';
import { failureText } from '../shell/failure-text';
import { LogService } from '../shell/log.service';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { ModelClass } from '../store/table-types';

type Query = Record<string, string | number | boolean>;

/** What a table takes from the server. */
export interface AssignedData<T extends object> {
  /** The path below the company. */
  type: string;
  model: ModelClass<T>;
  table: TableService<T>;
  /** Merges into the table; otherwise its content is replaced. */
  checkLocalData: boolean;
  /** One of the API service's `COMPANY_SHARED_…`: which companies to ask. */
  scope: string;
  query: Query;
}

/** The one road by which the server's lists come into the tables. */
@Injectable({ providedIn: 'root' })
export class AssignedDataAPIService {
  private readonly api = inject(APIService);
  private readonly configService = inject(ConfigService);
  private readonly log = inject(LogService);
  private readonly userService = inject(UserService);

  async storeAssignedData<T extends object>(data: AssignedData<T>): Promise<unknown> {
    const { type, model, table, checkLocalData, scope, query } = data;
    try {
      return await table.updateAPIData(await this.getAssignedData(type, scope, query), checkLocalData, model);
    } catch (error) {
      this.log.err(`storeAssignedData() ${type}`, error);
      throw { ...standardResponse(), message: failureText(error) };
    }
  }

  /** The records of all companies in scope. It fails when one of them fails, for its records would seem to be gone. */
  async getAssignedData(type: string, scope: string, query: Query): Promise<ServerRecord[]> {
    const companyIds = await this.getAPICompanyIds(scope);
    const lists = await Promise.all(companyIds.map(companyId => this.getCompanyData(type, companyId, query)));
    return lists.flat();
  }

  private async getAPICompanyIds(scope: string): Promise<number[]> {
    if (!(await this.configService.isMultiCompany())) return [0];
    const { defaultCompany, assignedCompanies } = await this.userService.getCompanies();
    return (await this.isEveryCompanyAsked(scope)) ? assignedCompanies.map(({ id }) => id) : [defaultCompany.id ?? 0];
  }

  private async isEveryCompanyAsked(scope: string): Promise<boolean> {
    switch (scope) {
      case this.api.COMPANY_SHARED_GET_ALL:
        return true;
      case this.api.COMPANY_SHARED_CUSTOMERS:
        return !(await this.configService.isSharedCustomers());
      case this.api.COMPANY_SHARED_CATALOGUES:
        return !(await this.configService.isSharedCatalog());
      case this.api.COMPANY_SHARED_INVENTORY:
        return !(await this.configService.isSharedInventory());
      case this.api.COMPANY_SHARED_DEFAULTS:
        return !(await this.configService.isSharedDefaults());
      case this.api.COMPANY_SHARED_SETUP:
        return !(await this.configService.isSharedSetup());
      default:
        return false;
    }
  }

  private async getCompanyData(type: string, companyId: number, query: Query): Promise<ServerRecord[]> {
    const parameters = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
    const route = `companies/${companyId}/${type}/?${parameters.join('&')}`;
    const options = { returnFullResponse: true } as const;
    const { data, headers } = await this.api.get<ServerRecord[]>(route, options);
    const pageCount = Number(headers[this.api.API_HEADERS_RESULT_PAGES] ?? 1);
    if (pageCount <= 1) return data;
    return [...data, ...(await this.api.getByPages<ServerRecord>(route, pageCount, type, options))];
  }
}
