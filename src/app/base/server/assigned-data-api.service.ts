import { Injectable, inject } from '@angular/core';
import { failureText } from '../basics/failure-text';
import { LogService } from '../basics/log.service';
import { fromServer } from '../store/from-server';
import { ServerRecord } from '../store/server-record';
import { ModelClass, QueryOptions } from '../store/table-types';
import { TableService } from '../store/table.service';
import { ApiMessageErrorService } from './api-message-error.service';
import { APIService, FormattedError, RequestOptions } from './api.service';
import { ConfigService } from './config.service';
import { LastRefreshDateService } from './last-refresh-date.service';
import { standardResponse } from './standard-response';
import { UserService } from './user.service';

type Query = Record<string, string | number | boolean>;

/** A request for one of the server's lists. */
export interface AssignedRecords {
  /** The path of the list below the company. */
  type: string;
  /** One of the API service's `COMPANY_SHARED_…`: which companies to ask. */
  scope: string;
  query: Query;
  /**
   * Whether the records are merged into the table. Then only those are requested that have changed since the last
   * refresh.
   */
  checkLocalData?: boolean;
  /** The module whose last refresh counts, if that isn't the module in the query. */
  module?: string;
  /** Whether the request fails if a company can't answer. Otherwise it goes on without the records of that company. */
  needsAll?: boolean;
  /** The model of the records, if they are all of one kind. */
  model?: ModelClass<object>;
  /** Asks for a single customer. */
  contact?: { custId: number; isCompany: boolean; companyId: number };
}

/** A request whose records go into a table, or to a service that distributes them to several tables. */
type AssignedData<T extends object> = AssignedRecords & { checkLocalData: boolean } & (
    | { table: TableService<T>; model: ModelClass<T>; part?: QueryOptions<T> }
    | {
        table: { updateAPIData(records: ServerRecord[], checkLocalData: boolean, askedAt: number): Promise<unknown> };
        model?: undefined;
      }
  );

/** The path of a list whose `type` differs from it: these two types ask for the list together with its images. */
const PATHS: Record<string, string> = { catalogsWithImages: 'catalogs', prebuildsWithImages: 'prebuilds' };

/** The lists whose records have images. */
const WITH_IMAGES = ['catalogs', 'prebuilds'];

/** How far the clocks of two zones can be apart, in milliseconds. */
const FARTHEST_ZONES = 26 * 60 * 60 * 1000;

/** Downloads the server's lists and brings them into the tables. */
@Injectable({ providedIn: 'root' })
export class AssignedDataAPIService {
  private readonly api = inject(APIService);
  private readonly configService = inject(ConfigService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly lastRefreshDateService = inject(LastRefreshDateService);
  private readonly log = inject(LogService);
  private readonly userService = inject(UserService);

  /** How many requests have brought nothing because the server failed. Their records have to be requested again. */
  failures = 0;

  async storeAssignedData<T extends object>(data: AssignedData<T>): Promise<unknown> {
    const { type, checkLocalData } = data;
    const askedAt = performance.now();
    try {
      const answers = await this.getAnswers(data);
      // If a company could not answer, its rows have to stay.
      const isMerge = checkLocalData || answers.includes(null);
      const records = toRecords(answers);
      return await (data.model
        ? data.table.updateAPIData(records, isMerge, data.model, askedAt, data.part)
        : data.table.updateAPIData(records, isMerge, askedAt));
    } catch (error) {
      this.log.err(`storeAssignedData() ${type}`, error);
      throw { ...standardResponse(), message: failureText(error) };
    }
  }

  async getAssignedData(data: AssignedRecords): Promise<ServerRecord[]> {
    return toRecords(await this.getAnswers(data));
  }

  async getAnswers(data: AssignedRecords): Promise<(ServerRecord[] | null)[]> {
    return (await this.getCompanyAnswers(data)).map(({ records }) => records);
  }

  /**
   * The records of each company, or null if the company could not answer. Fails if any other request would fail as
   * well, for example without a connection.
   */
  async getCompanyAnswers(data: AssignedRecords): Promise<{ companyId: number; records: ServerRecord[] | null }[]> {
    const companyIds = await this.getAPICompanyIds(data);
    // A login takes some fifty requests, and a weak network loses one now and then.
    const options: RequestOptions = { modifiedSinceDate: await this.getModifiedSinceDate(data), retries: 2 };
    return Promise.all(
      companyIds.map(async companyId => ({
        companyId,
        records: await this.getCompanyData(companyId, data, options),
      })),
    );
  }

  private async getAPICompanyIds({ scope, contact }: AssignedRecords): Promise<number[]> {
    if (!(await this.configService.isMultiCompany())) return [0];
    const isEveryCompanyAsked = await this.isEveryCompanyAsked(scope);
    if (contact && isEveryCompanyAsked) return [contact.companyId];
    const { defaultCompany, assignedCompanies } = await this.userService.getCompanies();
    return isEveryCompanyAsked ? assignedCompanies.map(({ id }) => id) : [defaultCompany.id ?? 0];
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

  /** Since when the server is asked for changes. Null if it is asked for all records. */
  private async getModifiedSinceDate({
    type,
    query,
    checkLocalData,
    module = String(query['module']),
  }: AssignedRecords): Promise<string | null> {
    if (!checkLocalData) return null;
    const { downloadImages, prevDownloadImages } = await this.userService.getDownloadImages();
    // Images are wanted now and weren't before, so they are missing in records that haven't changed, too.
    if (WITH_IMAGES.includes(pathOf(type)) && downloadImages && !prevDownloadImages) return null;
    const lastRefresh = await this.getLastRefresh(module);
    // The server reads this date as its own local time, which may be behind the device's. An earlier date brings some
    // changes twice, but misses none.
    return lastRefresh && new Date(Date.parse(lastRefresh) - FARTHEST_ZONES).toUTCString();
  }

  private async getLastRefresh(module: string): Promise<string | null> {
    switch (module) {
      case 'SA':
        return this.lastRefreshDateService.getFormattedLastSalesRefreshDate();
      case 'TS':
        return this.lastRefreshDateService.getFormattedLastTimesheetRefreshDate();
      case 'SE':
        return this.lastRefreshDateService.getFormattedLastServiceFullSyncDate();
      case 'AT':
        return this.lastRefreshDateService.getFormattedLastAssetsRefreshDate();
      default:
        return null;
    }
  }

  private async getCompanyData(
    companyId: number,
    { type, query, needsAll, model, contact }: AssignedRecords,
    requestOptions: RequestOptions,
  ): Promise<ServerRecord[] | null> {
    const parameters = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
    const customer = contact ? `${contact.isCompany ? 'companies' : 'individuals'}/${contact.custId}` : '';
    const route = `companies/${companyId}/${pathOf(type)}/${customer}?${parameters.join('&')}`;
    const options = { ...requestOptions, returnFullResponse: true, throwFullError: true } as const;
    let pageCount = 0;
    try {
      const { data, headers } = await this.api.get<ServerRecord[] | ServerRecord | null>(route, options);
      if (!Array.isArray(data)) {
        if (!data) return [];
        // A single record may come in place of a list. Anything else says nothing about the records.
        return !model || (fromServer(model, data) as ServerRecord)['tarVEXId'] ? [data] : null;
      }
      pageCount = Number(headers[this.api.API_HEADERS_RESULT_PAGES] ?? 1);
      if (pageCount <= 1) return data;
      return [...data, ...(await this.api.getByPages<ServerRecord>(route, pageCount, pathOf(type), options))];
    } catch (error) {
      const { status } = error as FormattedError;
      // 304 means that nothing has changed, 404 that there are no records.
      if (!pageCount && !needsAll && (status === 304 || status === 404)) return [];
      if (!status || needsAll || this.errors.isExpiredSession(error)) throw error;
      this.log.err(`getCompanyData() ${route}`, error);
      this.failures++;
      return null;
    }
  }
}

const pathOf = (type: string) => PATHS[type] ?? type;
const toRecords = (answers: (ServerRecord[] | null)[]) => answers.flatMap(answer => answer ?? []);
