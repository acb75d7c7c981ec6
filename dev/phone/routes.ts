import { readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { notFound, readJson, send } from '../http.ts';
import { RunningApp } from './app.ts';
import { Phone } from './phone.ts';
import { headersOf, pluginsOf } from './plugins.ts';

const phones = new Map<string, Phone>();
const sockets = new WebSocketServer({ noServer: true });

function phoneNamed(name: string, folder: string): Phone {
  let phone = phones.get(name);
  if (!phone) phones.set(name, (phone = new Phone(name, join(folder, encodeURIComponent(name)))));
  return phone;
}

/** The phone that a page runs on, by the cookie that it got with the page. */
const nameOf = (request: IncomingMessage): string | undefined => {
  const name = /(?:^|; )phone=([^;]+)/.exec(request.headers.cookie ?? '')?.[1];
  return name && decodeURIComponent(name);
};

/** Puts the phone around a page. `?device=<name>` picks another phone, with which this browser then stays. */
export function startOnPhone(request: IncomingMessage, response: ServerResponse, page: string): string | undefined {
  const url = new URL(request.url ?? '/', 'http://localhost');
  const device = url.searchParams.get('device');
  if (device !== null || !nameOf(request)) {
    response.setHeader('Set-Cookie', `phone=${encodeURIComponent(device || 'phone')}; Path=/; SameSite=Lax`);
  }
  if (device === null) return page.replace('<head>', '<head><script src="/dev/phone.js"></script>');
  url.searchParams.delete('device');
  response.writeHead(302, { Location: url.pathname + url.search }).end();
  return undefined;
}

/** The script that a phone's web view runs before the app. */
export function phoneScript(request: IncomingMessage, folder: string): string {
  const phone = phoneNamed(nameOf(request) ?? 'phone', folder);
  const setup = {
    name: phone.name,
    platform: phone.settings.platform,
    plugins: headersOf(pluginsOf(phone)),
  };
  const bridge = readFileSync(join(import.meta.dirname, 'bridge.js'), 'utf8');
  const native = 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js';
  return bridge.replace('(PHONE)', () => `(${JSON.stringify(setup)})`) + readFileSync(native, 'utf8');
}

/** Whether a request leaves its phone at all. Without a network it breaks off, now or while it is under way. */
export function leavesPhone(request: IncomingMessage, response: ServerResponse): boolean {
  const phone = phones.get(nameOf(request) ?? '');
  if (!phone) return true;
  const end = () => void request.socket.destroy();
  if (!phone.settings.online) end();
  phone.requests.add(end);
  response.on('close', () => phone.requests.delete(end));
  return phone.settings.online;
}

/** `/dev/devices/:device/bridge`: the app's way to the native side, open as long as its page. */
export function connectPhone(folder: string, request: IncomingMessage, socket: Duplex, head: Buffer): void {
  const [, , , name] = (request.url ?? '').split('/');
  sockets.handleUpgrade(request, socket, head, page => {
    const app = new RunningApp(phoneNamed(decodeURIComponent(name), folder), result =>
      page.send(JSON.stringify(result)),
    );
    page.on('message', text => app.receive(JSON.parse(String(text))));
    page.on('close', () => app.close());
  });
}

/** `/dev/devices/:device…`: the control addresses of a phone. */
export async function answerPhone(
  folder: string,
  [name, what]: string[],
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const phone = phoneNamed(name, folder);
  switch (`${request.method} ${what ?? ''}`) {
    case 'PUT ':
      phone.change(await readJson(request));
      return send(response, { status: 200, body: phone.settings });
    case 'GET calls':
      return send(response, { status: 200, body: phone.calls });
    default:
      return send(response, notFound);
  }
}
