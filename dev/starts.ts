import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { readJson, send } from './http.ts';
import { copyPhone } from './phone/routes.ts';
import { tenantOf } from './tenant/tenant.ts';

/** The names of a phone and of the tenant that its user works for. */
interface Pair {
  device: string;
  tenant: string;
}

const starts = new Map<string, Pair>();
/** The names whose pair is being made right now. Whoever else asks for such a pair waits for it. */
const underway = new Map<string, PromiseWithResolvers<void>>();
/** How many milliseconds a request waits for a pair that is being made. Whoever makes it may have failed. */
const PATIENCE = 25_000;

/**
 * Keeps phones that have logged in and downloaded, with their tenants, so that later journeys start from a copy. `PUT`
 * stores such a pair, `POST` copies it. If there is none yet, `POST` answers false, and the caller makes the pair while
 * others wait for it.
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
