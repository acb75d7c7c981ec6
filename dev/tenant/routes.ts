import type { IncomingMessage, ServerResponse } from 'node:http';
import { notFound, send } from '../http.ts';

/** `/tenant/:build/…`: what the app asks of its back office. */
export async function answerTenant(_path: string[], _request: IncomingMessage, response: ServerResponse) {
  send(response, notFound);
}

/** `/dev/tenants/:tenant…`: the control addresses of a tenant. */
export async function answerTenantControl(_path: string[], _request: IncomingMessage, response: ServerResponse) {
  send(response, notFound);
}
