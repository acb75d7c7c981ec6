import { HttpClient, HttpContext, HttpErrorResponse, HttpHeaders, HttpResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import {
  Observable,
  catchError,
  defer,
  firstValueFrom,
  forkJoin,
  map,
  retry,
  switchMap,
  take,
  tap,
  throwError,
  timer,
} from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { EventService } from '../basics/event.service';
import { LogService } from '../basics/log.service';
import { FileSystemPluginService } from '../device/file-system-plugin.service';
import { NetworkService } from '../device/network.service';
import { ApiFailureService, LOGGED_OUT } from './api-failure.service';
import { GIVEN_UP, isTimeout } from './lost-connection.interceptor';
import { UserService } from './user.service';

export type { FormattedError } from './api-failure.service';

export interface RequestOptions {
  returnFullResponse?: boolean;
  throwFullError?: boolean;
  skipOfflineAlert?: boolean;
  apiMessageId?: string;
  modifiedSinceDate?: string | null;
  responseType?: 'json' | 'blob';
  /** How often a request is repeated if it gets no answer. Only for requests that read. */
  retries?: number;
  /**
   * Ends the request when this fails. Without it, the request ends when the technician gives up waiting behind the busy
   * indicator.
   */
  givenUp$?: Observable<never>;
}

/** For callers that need the whole failure, and tell the user about it themselves if he has to know. */
export const SILENT = { throwFullError: true, skipOfflineAlert: true };

/** What a request gives if it has the option `returnFullResponse`. The names of the headers are in lower case. */
export interface FullResponse<T> {
  data: T;
  headers: Record<string, string>;
  status: number;
}

/** The pause before a request is repeated, in milliseconds. */
const RETRY_DELAY = 500;

/**
 * Sends all requests to the tenant server. A route is relative to the server's mobile API, and contains its own query.
 */
@Injectable({ providedIn: 'root' })
export class APIService {
  private readonly http = inject(HttpClient);
  private readonly userService = inject(UserService);
  private readonly fileSystemPluginService = inject(FileSystemPluginService);
  private readonly networkService = inject(NetworkService);
  private readonly eventService = inject(EventService);
  private readonly errorService = inject(ErrorService);
  private readonly apiFailureService = inject(ApiFailureService);
  private readonly logService = inject(LogService);

  readonly API_HEADERS_ADDITIONAL_INFO = 'X-Additional-Info';
  readonly API_HEADERS_IF_MODIFIED_SINCE = 'If-Modified-Since';
  readonly API_HEADERS_RESULT_PAGES = 'result-pages';
  readonly COMPANY_SHARED_CUSTOMERS = 'shared_customers';
  readonly COMPANY_SHARED_CATALOGUES = 'shared_catalogues';
  readonly COMPANY_SHARED_DEFAULTS = 'shared_defaults';
  readonly COMPANY_SHARED_GET_ALL = 'shared_get_all';
  readonly COMPANY_SHARED_GET_DEFAULT = 'shared_get_default';
  readonly COMPANY_SHARED_SETUP = 'shared_setup';
  readonly COMPANY_SHARED_INVENTORY = 'shared_inventory';

  get<T>(route: string, options: RequestOptions & { returnFullResponse: true }): Promise<FullResponse<T>>;
  get<T>(route: string, options?: RequestOptions): Promise<T>;
  get(route: string, options?: RequestOptions): Promise<unknown> {
    return firstValueFrom(this.get$(route, options));
  }

  post<T>(
    route: string,
    body: unknown,
    options: RequestOptions & { returnFullResponse: true },
  ): Promise<FullResponse<T>>;
  post<T>(route: string, body: unknown, options?: RequestOptions): Promise<T>;
  post(route: string, body: unknown, options?: RequestOptions): Promise<unknown> {
    return firstValueFrom(this.post$(route, body, options));
  }

  patch<T>(
    route: string,
    body: unknown,
    options: RequestOptions & { returnFullResponse: true },
  ): Promise<FullResponse<T>>;
  patch<T>(route: string, body: unknown, options?: RequestOptions): Promise<T>;
  patch(route: string, body: unknown, options?: RequestOptions): Promise<unknown> {
    return firstValueFrom(this.patch$(route, body, options));
  }

  delete<T>(route: string, options: RequestOptions & { returnFullResponse: true }): Promise<FullResponse<T>>;
  delete<T>(route: string, options?: RequestOptions): Promise<T>;
  delete(route: string, options?: RequestOptions): Promise<unknown> {
    return firstValueFrom(this.delete$(route, options));
  }

  get$<T>(route: string, options?: RequestOptions): Observable<T> {
    return this.request$('GET', route, undefined, options);
  }

  post$<T>(route: string, body: unknown, options?: RequestOptions): Observable<T> {
    return this.request$('POST', route, body, options);
  }

  patch$<T>(route: string, body: unknown, options?: RequestOptions): Observable<T> {
    return this.request$('PATCH', route, body, options);
  }

  delete$<T>(route: string, options?: RequestOptions): Observable<T> {
    return this.request$('DELETE', route, undefined, options);
  }

  /** A list with all its pages. */
  async getAll<T>(route: string, kind: string, options?: RequestOptions): Promise<T[]> {
    const { data, headers } = await this.get<T[]>(route, { ...options, returnFullResponse: true });
    const pageCount = Number(headers[this.API_HEADERS_RESULT_PAGES] ?? 1);
    return pageCount > 1 ? [...data, ...(await this.getByPages<T>(route, pageCount, kind, options))] : data;
  }

  /**
   * Pages 2 to `pageCount` of a list whose first page the caller already has. They need the same options as the first
   * page.
   */
  async getByPages<T>(route: string, pageCount: number, kind: string, options?: RequestOptions): Promise<T[]> {
    const separator = route.includes('?') ? '&' : '?';
    const records: T[] = [];
    for (let page = 2; page <= pageCount; page++) {
      this.eventService.publish('EVENT_PAGE_COUNTER', { counter: `${page} of ${pageCount}`, type: kind });
      try {
        const pageRoute = `${route}${separator}page=${page}`;
        records.push(...(await this.get<T[]>(pageRoute, { ...options, returnFullResponse: false })));
      } catch (error) {
        this.logService.log(`getByPages() apiService.get() route: ${route} `, error);
        throw error;
      }
    }
    this.eventService.publish('EVENT_PAGE_COUNTER', { counter: 'saving', type: kind });
    return records;
  }

  downloadFile(route: string, destinationPath: string): Promise<string> {
    return firstValueFrom(this.downloadFile$(route, destinationPath));
  }

  /** Downloads a file to a path below the app's data directory, and gives the file's address. */
  downloadFile$(route: string, destinationPath: string): Observable<string> {
    return this.get$<Blob | null>(route, { responseType: 'blob' }).pipe(
      switchMap(async file => {
        if (!file?.size || (await isWebPage(file, destinationPath)))
          throw new Error('[APIService] downloadAndWriteFile$');
        return file;
      }),
      switchMap(file => this.fileSystemPluginService.writeBlob$(destinationPath, file)),
      catchError(error => {
        const detail = { error, sourceURL: route, destinationURL: destinationPath };
        this.logService.err('[API] downloadFile() error', detail);
        throw error;
      }),
    );
  }

  getBaseAPIRoute$(): Observable<string> {
    return this.getBaseAPIURL$().pipe(map(url => `${url}api/mobile/v1.0/`));
  }

  getBaseAPIURL$(): Observable<string> {
    return defer(() => this.userService.get()).pipe(
      map(user => {
        const host = user && this.userService.getBuildURL(user);
        if (host) return `https://${host}/`;
        const { apiServiceGetBaseApiURLNoUserDefined } = this.errorService.errors;
        this.errorService.throw(apiServiceGetBaseApiURLNoUserDefined);
        throw new Error(apiServiceGetBaseApiURLNoUserDefined.code);
      }),
    );
  }

  private request$<T>(method: string, route: string, body: unknown, options: RequestOptions = {}): Observable<T> {
    const isOnline$ = this.networkService.isOnline$.pipe(take(1));
    return defer(() => forkJoin([this.getHeaders(options), this.getBaseAPIRoute$(), isOnline$])).pipe(
      switchMap(([headers, baseRoute, isOnline]) => {
        // Only warns the technician, and still sends the request: the device may be wrong about its network.
        if (!isOnline) this.warnOffline(options);
        const { givenUp$, responseType = 'json' } = options;
        const context = new HttpContext().set(GIVEN_UP, givenUp$);
        const request = { body, context, headers, responseType, observe: 'response' } as const;
        const { logouts } = this.userService;
        return this.http.request(method, baseRoute + route, request).pipe(
          retry({
            count: options.retries ?? 0,
            delay: (error: HttpErrorResponse) =>
              // A request that took too long isn't repeated: nobody would wait that long a second time.
              error.status === 0 && !isTimeout(error.error) ? timer(RETRY_DELAY) : throwError(() => error),
          }),
          tap(() => {
            // A list that was requested before a logout would fill the tables that the logout has emptied.
            if (method === 'GET' && this.userService.logouts !== logouts) throw LOGGED_OUT;
          }),
        );
      }),
      map(response => this.formatResponse(response, options) as T),
      catchError(error => {
        throw this.apiFailureService.handleError(error, options.throwFullError);
      }),
    );
  }

  private async getHeaders({ apiMessageId, modifiedSinceDate }: RequestOptions): Promise<Record<string, string>> {
    const information = {
      appVersion: (await this.userService.get())?.appVersion,
      module: await this.userService.getCurrentModuleName(),
      messageId: apiMessageId,
    };
    return {
      [this.API_HEADERS_ADDITIONAL_INFO]: JSON.stringify(information),
      'Content-Type': 'application/json',
      ...(modifiedSinceDate && { [this.API_HEADERS_IF_MODIFIED_SINCE]: modifiedSinceDate }),
    };
  }

  private warnOffline({ skipOfflineAlert }: RequestOptions): void {
    if (!skipOfflineAlert) this.networkService.showOfflineToast();
    this.apiFailureService.handleError({ status: 503 });
  }

  private formatResponse(response: HttpResponse<unknown>, { returnFullResponse }: RequestOptions): unknown {
    if (!returnFullResponse) return response.body;
    return { data: response.body, headers: this.formatHeaders(response.headers), status: response.status };
  }

  private formatHeaders(headers: HttpHeaders): Record<string, string> {
    return Object.fromEntries(headers.keys().map(name => [name.toLowerCase(), headers.get(name) ?? '']));
  }
}

/** Whether a download is a web page in place of another kind of file. Foreign networks answer with their login page. */
const isWebPage = async (file: Blob, path: string) =>
  !/\.html?$/i.test(path) && /^\s*<(!doctype |)html/i.test(await file.slice(0, 100).text());
