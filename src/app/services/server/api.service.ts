/*
 * Sets the contract for requests to the server: a route, an optional body and options go in, and a
 * promise comes out. The overloads tie the type of the answer to the options, so that
 * `returnFullResponse: true` gives the data with headers and status, and other calls give the data
 * alone.
 */
import { Injectable } from '@angular/core';

export interface RequestOptions {
  /**
   * The compiler picks the full answer only for the literal `true`; a variable of type boolean
   * gets the plain type.
   */
  returnFullResponse?: boolean;
  throwFullError?: boolean;
  skipOfflineAlert?: boolean;
  apiMessageId?: string;
  /**
   * Null is accepted like a missing value, so a caller can pass on a date it does not have.
   */
  modifiedSinceDate?: string | null;
  responseType?: 'json' | 'blob';
  validateToken?: boolean;
}

/** With `returnFullResponse`; header names are in lower case. */
export interface FullResponse<T> {
  data: T;
  headers: Record<string, string>;
  status: number;
}

/** With `throwFullError`; without it a request fails with the message alone. */
export interface FormattedError {
  /**
   * Can be null, so don't compare it as a number unchecked.
   */
  status: number | null;
  type: number | null;
  errorCode: number;
  errorMessage: string;
  message: string;
}

@Injectable({ providedIn: 'root' })
export class APIService {
  /**
   * In lower case to match the names in `FullResponse.headers`; `Result-Pages` would find nothing
   * there.
   */
  readonly API_HEADERS_RESULT_PAGES = 'result-pages';
  readonly COMPANY_SHARED_CUSTOMERS = 'shared_customers';
  readonly COMPANY_SHARED_CATALOGUES = 'shared_catalogues';
  readonly COMPANY_SHARED_DEFAULTS = 'shared_defaults';
  readonly COMPANY_SHARED_GET_ALL = 'shared_get_all';
  readonly COMPANY_SHARED_GET_DEFAULT = 'shared_get_default';
  readonly COMPANY_SHARED_SETUP = 'shared_setup';
  readonly COMPANY_SHARED_INVENTORY = 'shared_inventory';

  /**
   * Has to stand before the general overload. TypeScript takes the first signature that fits, and
   * the one below also accepts `returnFullResponse: true`, but would type the answer as the bare
   * data.
   */
  get<T>(route: string, options: RequestOptions & { returnFullResponse: true }): Promise<FullResponse<T>>;
  /**
   * `T` is the caller's word: no compiler check compares it with what the server sends.
   */
  get<T>(route: string, options?: RequestOptions): Promise<T>;
  async get(_route: string, _options?: RequestOptions): Promise<unknown> {
    throw new Error('Being built.');
  }

  post<T>(
    route: string,
    body: unknown,
    options: RequestOptions & { returnFullResponse: true },
  ): Promise<FullResponse<T>>;
  post<T>(route: string, body: unknown, options?: RequestOptions): Promise<T>;
  async post(_route: string, _body: unknown, _options?: RequestOptions): Promise<unknown> {
    throw new Error('Being built.');
  }

  patch<T>(
    route: string,
    body: unknown,
    options: RequestOptions & { returnFullResponse: true },
  ): Promise<FullResponse<T>>;
  patch<T>(route: string, body: unknown, options?: RequestOptions): Promise<T>;
  async patch(_route: string, _body: unknown, _options?: RequestOptions): Promise<unknown> {
    throw new Error('Being built.');
  }

  /** Pages 2 to `pageCount` of a list whose first page the caller holds. */
  async getByPages<T>(_route: string, _pageCount: number, _kind: string, _options?: RequestOptions): Promise<T[]> {
    throw new Error('Being built.');
  }
}
