/*
 * Replaces the last step of Angular's HttpClient, so interceptors still run but the answer comes
 * from `answerTo` in memory. A request passes as plain data through `network`, which may delay,
 * drop or replace the answer, and comes back as a response or an error.
 */
import { HttpBackend, HttpErrorResponse, HttpHeaders, HttpRequest, HttpResponse } from '@angular/common/http';
import { Provider } from '@angular/core';
import { defer } from 'rxjs';
import type { Answer } from '../../dev/http';
import { answerTo } from '../../dev/tenant/routes';
import { Tenant } from '../../dev/tenant/tenant';

/** Carries a request to the tenant and the answer back. Gives nothing if the connection breaks. */
export type Network = (
  request: HttpRequest<unknown>,
  reachTenant: () => Promise<Answer | undefined>,
) => Promise<Answer | undefined>;

/** Sends the requests of the app to a tenant of the development host, without the host itself. */
export function withTenant(tenant: Tenant, network: Network = (_, reachTenant) => reachTenant()): Provider {
  const send = async (request: HttpRequest<unknown>) => {
    const { urlWithParams: url, method, headers } = request;
    // The base lets relative addresses parse. `/tenant/abc/currentUser/` later becomes
    // `/currentUser/`, and of a repeated query name only the last value stays.
    const { pathname, searchParams } = new URL(url, document.baseURI);
    const answer = await network(request, () =>
      answerTo(tenant, {
        method,
        path: pathname.replace(/^\/tenant\/[^/]+/, ''),
        query: Object.fromEntries(searchParams),
        headers: Object.fromEntries(headers.keys().map(name => [name.toLowerCase(), headers.get(name)!])),
        body: copy(request.body),
      }),
    );
    // Status 0 is how HttpClient reports a request without an answer.
    if (!answer) throw new HttpErrorResponse({ url, status: 0, error: new ProgressEvent('error') });
    const received = { url, status: answer.status, headers: new HttpHeaders(answer.headers) };
    if (answer.status >= 300) throw new HttpErrorResponse({ ...received, error: copy(answer.body) });
    return new HttpResponse({ ...received, body: copy(answer.body) ?? null });
  };
  // `defer` sends on subscription, so a retry sends the request again.
  return { provide: HttpBackend, useValue: { handle: (request: HttpRequest<unknown>) => defer(() => send(request)) } };
}

/**
 * Keeps app and tenant from sharing objects they could change. An `undefined` body skips the JSON
 * round trip, which would throw.
 */
const copy = (body: unknown) => body && JSON.parse(JSON.stringify(body));
