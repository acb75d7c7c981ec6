import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { readJson, send } from './http.ts';
import { copyPhone } from './phone/routes.ts';
import { tenantOf } from './tenant/tenant.ts';

/** A phone and the tenant that its user works for. */
interface Pair {
  device: string;
  tenant: string;
}

const starts = new Map<string, Pair>();
/** Those that are being made. */
const underway = new Map<string, PromiseWithResolvers<void>>();
/** In milliseconds. Whoever makes a pair may have failed. */
const PATIENCE = 25_000;

/**
 * `/dev/starts`: `PUT` keeps a pair that nobody uses any more under a name, `POST` makes another pair a copy of it. Where
 * there is none it answers false, and whoever asks next waits until that one has made it.
 */
export async function answerStart(folder: string, request: IncomingMessage, response: ServerResponse) {
  const { name, device, tenant }: Pair & { name: string } = await readJson(request);
  if (request.method === 'PUT') {
    starts.set(name, { device, tenant });
    underway.get(name)?.resolve();
    return send(response, { status: 204 });
  }
  if (!starts.has(name)) await Promise.race([underway.get(name)?.promise, setTimeout(PATIENCE)]);
  const kept = starts.get(name);
  if (kept) {
    const names = { [kept.device]: device, [kept.tenant]: tenant };
    copyPhone(folder, kept.device, device, names);
    tenantOf(tenant).copy(tenantOf(kept.tenant), names);
  } else underway.set(name, Promise.withResolvers());
  return send(response, { status: 200, body: !!kept });
}
