import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { notFound, readJson, send } from '../http.ts';
import { Phone } from './phone.ts';

const phones = new Map<string, Phone>();

export function phone(name: string, folder: string): Phone {
  let found = phones.get(name);
  if (!found) phones.set(name, (found = new Phone(join(folder, encodeURIComponent(name)))));
  return found;
}

/** `/dev/devices/:device…`: the control addresses of a phone and the far end of its bridge. */
export async function answerPhone(
  folder: string,
  path: string[],
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const [name, what, ...rest] = path;
  const device = phone(name, folder);
  switch (`${request.method} ${what ?? ''}`) {
    case 'PUT ':
      device.change(await readJson(request));
      return send(response, { status: 200, body: device.settings });
    case 'GET bridge':
      return send(response, {
        status: 200,
        body: { platform: device.settings.platform, plugins: device.pluginHeaders() },
      });
    case 'GET calls':
      return send(response, { status: 200, body: device.calls });
    case 'POST plugins':
      try {
        const result = await device.call(rest[0], rest[1], await readJson(request));
        return send(response, { status: 200, body: result ?? {} });
      } catch (error) {
        return send(response, { status: 500, body: { message: (error as Error).message } });
      }
    case 'GET events': {
      response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' });
      response.write(': here\n\n');
      const stop = device.listen(event => response.write(`data: ${JSON.stringify(event)}\n\n`));
      request.on('close', stop);
      return;
    }
    default:
      return send(response, notFound);
  }
}
