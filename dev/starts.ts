import type { IncomingMessage, ServerResponse } from 'node:http';
import { readJson, send } from './http.ts';
import { copyPhone } from './phone/routes.ts';
import { tenantOf } from './tenant/tenant.ts';

/** A phone and the tenant that its user works for. */
interface Pair {
  device: string;
  tenant: string;
}

const starts = new Map<string, Pair>();

/**
 * `/dev/starts`: `PUT` keeps a pair that nobody uses any more under a name, `POST` makes another pair a copy of it and
 * tells whether there is one.
 */
export async function answerStart(folder: string, request: IncomingMessage, response: ServerResponse) {
  const { name, device, tenant }: Pair & { name: string } = await readJson(request);
  if (request.method === 'PUT') {
    starts.set(name, { device, tenant });
    return send(response, { status: 204 });
  }
  const kept = starts.get(name);
  if (kept) {
    const names = { [kept.device]: device, [kept.tenant]: tenant };
    copyPhone(folder, kept.device, device, names);
    tenantOf(tenant).copy(tenantOf(kept.tenant), names);
  }
  return send(response, { status: 200, body: !!kept });
}
