import { cpSync, existsSync, readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { notFound, readJson, send, sendFile, sendText } from '../http.ts';
import { RunningApp } from './app.ts';
import { localFile } from './files.ts';
import { Phone } from './phone.ts';
import { databaseOf, headersOf, pluginsOf } from './plugins/index.ts';
import { countTables, readTable, renameInTables } from './tables.ts';

const phones = new Map<string, Phone>();
const bridges = new WebSocketServer({ noServer: true });

/** Copies a phone that doesn't show the app at the moment, with some names replaced by others. */
export function copyPhone(folder: string, from: string, to: string, names: Record<string, string>): void {
  const copy = phoneNamed(to, folder);
  cpSync(phoneNamed(from, folder).folder, copy.folder, { recursive: true });
  renameInTables(databaseOf(copy)('MobileDB'), names);
}

function phoneNamed(name: string, folder: string): Phone {
  let phone = phones.get(name);
  if (!phone) phones.set(name, (phone = new Phone(name, join(folder, encodeURIComponent(name)))));
  return phone;
}

/** The name of the phone that a request comes from. It is in a cookie that came with the page. */
function nameOf(request: IncomingMessage): string | undefined {
  const name = /(?:^|; )phone=([^;]+)/.exec(request.headers.cookie ?? '')?.[1];
  return name && decodeURIComponent(name);
}

/**
 * Sends a page of the app as its phone shows it. `?device=<name>` picks the phone, and a cookie keeps the browser on
 * it.
 */
export function startOnPhone(request: IncomingMessage, response: ServerResponse, page: string): void {
  const url = new URL(request.url ?? '/', 'http://localhost');
  const picked = url.searchParams.get('device');
  const name = picked ?? nameOf(request) ?? 'phone';
  response.setHeader('Set-Cookie', `phone=${encodeURIComponent(name)}; Path=/; SameSite=Lax`);
  if (picked === null) {
    return sendText(response, '.html', page.replace('<head>', '<head><script src="/dev/phone.js"></script>'));
  }
  url.searchParams.delete('device');
  response.writeHead(302, { Location: url.pathname + url.search }).end();
}

/** What a phone's web view runs before the app. */
export function phoneScript(request: IncomingMessage, folder: string): string {
  const phone = phoneNamed(nameOf(request) ?? 'phone', folder);
  const { name, settings } = phone;
  const setup = JSON.stringify({ name, platform: settings.platform, plugins: headersOf(pluginsOf(phone)) });
  const bridge = readFileSync(join(import.meta.dirname, 'bridge.js'), 'utf8');
  const native = readFileSync('node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js', 'utf8');
  return bridge.replace('(PHONE)', () => `(${setup})`) + native;
}

/** `/dev/devices/:device/bridge`: connects the app to the native side, as long as its page is open. */
export function connectPhone(folder: string, request: IncomingMessage, socket: Duplex, head: Buffer): void {
  const name = decodeURIComponent((request.url ?? '').split('/')[3]);
  bridges.handleUpgrade(request, socket, head, page => {
    const app = new RunningApp(phoneNamed(name, folder), message => page.send(JSON.stringify(message)));
    page.on('message', text => app.receive(JSON.parse(String(text))));
    page.on('close', () => app.close());
  });
}

/** Whether a request gets out of its phone. Without a network it breaks off, even when it is under way already. */
export function leavesPhone(request: IncomingMessage, response: ServerResponse): boolean {
  const phone = phones.get(nameOf(request) ?? '');
  if (!phone) return true;
  const breakOff = () => void request.socket.destroy();
  if (!phone.settings.online) {
    breakOff();
    return false;
  }
  phone.requests.add(breakOff);
  response.on('close', () => phone.requests.delete(breakOff));
  return true;
}

/** A file of the phone, as the web view shows it to the app. */
export function answerPhoneFile(path: string, request: IncomingMessage, response: ServerResponse): void {
  const phone = phones.get(nameOf(request) ?? '');
  const file = phone && localFile(phone, path);
  if (file && existsSync(file)) sendFile(response, file);
  else send(response, notFound);
}

/** `/dev/devices/:device…`: the control addresses of a phone. */
export async function answerPhone(
  folder: string,
  [name, what, ...rest]: string[],
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const phone = phoneNamed(name, folder);
  switch (`${request.method} ${what ?? ''}`) {
    case 'PUT ':
      phone.change(await readJson(request));
      return send(response, { status: 200, body: phone.settings });
    case 'GET calls':
      return send(response, { status: 200, body: phone.log.calls });
    case 'GET tables': {
      const database = databaseOf(phone)('MobileDB');
      const body = rest.length ? readTable(database, rest.join('/')) : countTables(database);
      return send(response, body ? { status: 200, body } : notFound);
    }
    case 'POST events':
      phone.notify(await readJson(request));
      return send(response, { status: 204 });
    default:
      return send(response, notFound);
  }
}
