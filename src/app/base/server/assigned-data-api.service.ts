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

/** What is asked of the server. */
export interface AssignedRecords {
  /** The path below the company. */
  type: string;
  /** One of the API service's `COMPANY_SHARED_…`: which companies to ask. */
  scope: string;
  query: Query;
  /** Merges into the table, so that what has changed since the last refresh is enough. */
  checkLocalData?: boolean;
  /** Whose last refresh brought the records before, where that isn't the module in whose name they are asked for. */
  module?: string;
  /** Fails where a company can't answer, instead of going on without its records. */
  needsAll?: boolean;
  /** What the records become, where they are a list of one kind. */
  model?: ModelClass<object>;
  /** Asks for a single customer. */
  contact?: { custId: number; isCompany: boolean; companyId: number };
}

/** What a table takes from the server, or a service that spreads it over several. */
type AssignedData<T extends object> = AssignedRecords & { checkLocalData: boolean } & (
    | { table: TableService<T>; model: ModelClass<T>; part?: QueryOptions<T> }
    | {
        table: { updateAPIData(records: ServerRecord[], checkLocalData: boolean, askedAt: number): Promise<unknown> };
        model?: undefined;
      }
  );

/** The catalogue and pre-builds asked for with their images. */
const PATHS: Record<string, string> = { catalogsWithImages: 'catalogs', prebuildsWithImages: 'prebuilds' };

/** What the server sends images with, or marks those that have one. */
const WITH_IMAGES = ['catalogs', 'prebuilds'];

/** How far the clocks of two zones can be apart, in milliseconds. */
const FARTHEST_ZONES = 26 * 60 * 60 * 1000;

/** The one road by which the server's lists come into the tables. */
@Injectable({ providedIn: 'root' })
export class AssignedDataAPIService {
  private readonly api = inject(APIService);
  private readonly configService = inject(ConfigService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly lastRefreshDateService = inject(LastRefreshDateService);
  private readonly log = inject(LogService);
  private readonly userService = inject(UserService);

  /** Requests that brought nothing because the server failed: what they ask for must be asked for again. */
  failures = 0;

  async storeAssignedData<T extends object>(data: AssignedData<T>): Promise<unknown> {
    const { type, checkLocalData } = data;
    const askedAt = performance.now();
    try {
      const answers = await this.getAnswers(data);
      // The rows of a company that could not answer are not gone.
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

  /** Null from a company that could not answer. It fails where no other request would fare better. */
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

  /** None where everything is asked for. */
  private async getModifiedSinceDate({
    type,
    query,
    checkLocalData,
    module = String(query['module']),
  }: AssignedRecords): Promise<string | null> {
    if (!checkLocalData) return null;
    const { downloadImages, prevDownloadImages } = await this.userService.getDownloadImages();
    // The images of what has not changed since are missing, too.
    if (WITH_IMAGES.includes(pathOf(type)) && downloadImages && !prevDownloadImages) return null;
    const lastRefresh = await this.getLastRefresh(module);
    // The server reads it by its own clock, which may be behind the device's: better a day's changes twice than one missed.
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
        // Whatever else came in place of a list says nothing of the records.
        return !model || (fromServer(model, data) as ServerRecord)['tarVEXId'] ? [data] : null;
      }
      pageCount = Number(headers[this.api.API_HEADERS_RESULT_PAGES] ?? 1);
      if (pageCount <= 1) return data;
      return [...data, ...(await this.api.getByPages<ServerRecord>(route, pageCount, pathOf(type), options))];
    } catch (error) {
      const { status } = error as FormattedError;
      // Nothing has changed, or there is nothing.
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
