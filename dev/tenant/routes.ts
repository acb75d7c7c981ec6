/*
 * Takes the app's requests to a tenant and the control requests that steer that tenant.
 * `answerTenant` turns an HTTP request into plain data and `answerTo` logs it, then uses an answer
 * prepared through the control address or has `answerRequest` find the route. Refusals thrown on
 * the way become answers there, while other errors pass through to the caller. An undefined answer
 * means that the connection is to be cut.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { notFound, readJson, send, type Answer } from '../http.ts';
import { findRoute, Refusal, type Routes } from './call.ts';
import type { ServerRecord } from './records.ts';
import { assetRoutes } from './routes/assets.ts';
import { attachmentRoutes } from './routes/attachments.ts';
import { auditRoutes } from './routes/audits.ts';
import { billingRoutes } from './routes/billing.ts';
import { companyRoutes } from './routes/company.ts';
import { customerRoutes } from './routes/customers.ts';
import { answerToken, findUser, loginRoutes } from './routes/login.ts';
import { priceBookRoutes } from './routes/price-book.ts';
import { purchasingRoutes } from './routes/purchasing.ts';
import { salesRoutes } from './routes/sales.ts';
import { setupRoutes } from './routes/setup.ts';
import { stockRoutes } from './routes/stock.ts';
import { taskRoutes } from './routes/tasks.ts';
import { workRoutes } from './routes/work.ts';
import { tenantOf, type LoggedRequest, type Tenant } from './tenant.ts';

const API = '/api/mobile/v1.0/companies/';

/** Every area adds its routes here. */
const routes: Routes = {
  ...companyRoutes,
  ...setupRoutes,
  ...customerRoutes,
  ...priceBookRoutes,
  ...workRoutes,
  ...billingRoutes,
  ...salesRoutes,
  ...stockRoutes,
  ...purchasingRoutes,
  ...assetRoutes,
  ...auditRoutes,
  ...attachmentRoutes,
  ...taskRoutes,
};

/** `/tenant/:build/…`: what the app asks of its back office. */
export async function answerTenant([build, ...path]: string[], request: IncomingMessage, response: ServerResponse) {
  // The host only serves to parse the relative URL. If a query parameter is repeated, its last
  // value counts.
  const answer = await answerTo(tenantOf(build), {
    method: request.method!,
    path: `/${path.join('/')}`,
    query: Object.fromEntries(new URL(request.url!, 'http://localhost').searchParams),
    headers: request.headers as Record<string, string>,
    body: await readJson(request),
  });
  if (answer) send(response, answer);
  else drop(response);
}

/** The answer to a request, or nothing if the connection is to be dropped. Header names must be in lower case. */
export async function answerTo(
  tenant: Tenant,
  request: Omit<LoggedRequest, 'status' | 'at'>,
): Promise<Answer | undefined> {
  const logged: LoggedRequest = { ...request, status: null, at: new Date().toISOString() };
  // The log holds this same object, so the status set further down shows up in it. It stays null
  // if the request is dropped beforehand or ends in an unexpected error.
  tenant.requests.push(logged);

  const prepared = tenant.takePrepared(logged.method, logged.path);
  if (prepared?.delay) await wait(prepared.delay);
  // The request is logged but not carried out. With 'after', it is carried out and its status
  // logged before the connection breaks, so the app can't tell whether its change was made.
  if (prepared?.drop === 'before') return undefined;
  const { status, headers, body } = prepared ?? {};
  // A prepared status or body replaces the real handling, so no route runs. With only a delay or a
  // drop, the request is handled as usual.
  const answer =
    status || body !== undefined ? { status: status ?? 200, headers, body } : answerRequest(tenant, logged);
  logged.status = answer.status;
  return prepared?.drop === 'after' ? undefined : answer;
}

/** `/dev/tenants/:tenant…`: the control addresses of a tenant. */
export async function answerTenantControl(
  [name, what = '']: string[],
  request: IncomingMessage,
  response: ServerResponse,
) {
  const tenant = tenantOf(name);
  switch (`${request.method} ${what}`) {
    case 'PUT ':
      tenant.reset((await readJson(request)) ?? {});
      return send(response, { status: 200, body: tenant.state });
    case 'GET state':
      return send(response, { status: 200, body: tenant.state });
    case 'GET requests':
      return send(response, { status: 200, body: tenant.requests });
    case 'POST answers':
      tenant.prepare(await readJson(request));
      return send(response, { status: 204 });
    default:
      return send(response, notFound);
  }
}

/**
 * Breaks the answer off after its headers. A browser silently repeats a request whose connection ends without any
 * answer.
 */
function drop(response: ServerResponse): void {
  response.writeHead(200, { 'Content-Type': 'application/json' });
  // Destroying the response only in the callback lets the headers and the first byte go out before
  // the connection ends.
  response.write('{', () => response.destroy());
}

function answerRequest(tenant: Tenant, { method, path, query, headers, body }: LoggedRequest): Answer {
  try {
    // The token address lies outside the API prefix, so it must be checked before the prefix is.
    if (path === '/oauth2/token' && method === 'POST') return answerToken(tenant, body as ServerRecord);
    if (!path.startsWith(API)) throw new Refusal(404, 'This address is unknown.');

    // For "/api/mobile/v1.0/companies/3/assets/7/", `id` is "3" and `route` is "assets", "7".
    // Without removing the last slash, the route would end in an empty part.
    const [id, ...route] = path.slice(API.length).replace(/\/$/, '').split('/');
    const company = Number(id);
    const { idempotencyKey } = readInformation(headers['x-additional-info']);
    const call = { tenant, company, query, headers, body: (body ?? {}) as ServerRecord };

    // Login routes come first because they must work without a user. They get an empty one.
    const open = findRoute(loginRoutes, method, route);
    if (open) return open.answer({ ...call, user: {}, params: open.params });

    const user = findUser(tenant, headers['authorization']);
    if (!user) throw new Refusal(401, 'Access denied.');
    // Company 0 is open to every user who is logged in. Any other must be among the user's
    // assigned companies.
    if (company !== 0 && !user['AssignedCompanies'].some(({ Id }: ServerRecord) => Id === company)) {
      throw new Refusal(403, 'You do not work for this company.');
    }
    const found = findRoute(routes, method, route);
    if (!found) throw new Refusal(404, 'This address is unknown.');
    // The route runs inside the callback, so `answerOnce` decides by the key whether the work is
    // done at all.
    return tenant.answerOnce(idempotencyKey, () => found.answer({ ...call, user, params: found.params }));
  } catch (error) {
    if (error instanceof Refusal) return error.toAnswer();
    throw error;
  }
}

function readInformation(header = ''): { idempotencyKey?: string } {
  try {
    // The result isn't checked beyond being valid JSON. This runs before the routes are looked up,
    // so it applies to login routes, too.
    return JSON.parse(header);
  } catch {
    throw new Refusal(400, 'The header X-Additional-Info must be a JSON object.');
  }
}
