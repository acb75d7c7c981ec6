import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { parseArgs } from 'node:util';
import { send } from './http.ts';
import { answerPhone, connectPhone, leavesPhone, phoneScript, startOnPhone } from './phone/routes.ts';
import { answerTenant, answerTenantControl } from './tenant/routes.ts';

const { values: options } = parseArgs({
  options: {
    browser: { type: 'boolean', default: false },
    app: { type: 'string', default: 'dist/dev' },
    data: { type: 'string', default: '.dev/phones' },
  },
});
const port = Number(process.env['PORT'] ?? 8100);

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.woff2': 'font/woff2',
};

/** The app's own files; every other address is one of its pages. */
function answerFile(path: string, request: IncomingMessage, response: ServerResponse): void {
  const file = join(options.app, normalize(path));
  if (path !== '/' && existsSync(file) && statSync(file).isFile()) {
    response.writeHead(200, { 'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream' });
    createReadStream(file).pipe(response);
    return;
  }
  if (extname(path)) return send(response, { status: 404 });
  const index = readFileSync(join(options.app, 'index.html'), 'utf8');
  const page = options.browser ? index : startOnPhone(request, response, index);
  if (!page) return;
  response.writeHead(200, { 'Content-Type': TYPES['.html'], 'Cache-Control': 'no-store' });
  response.end(page);
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname } = new URL(request.url ?? '/', 'http://localhost');
  const [first, second, ...rest] = pathname.slice(1).split('/').map(decodeURIComponent);
  if (first === 'tenant') {
    if (leavesPhone(request, response)) await answerTenant([second, ...rest], request, response);
    return;
  }
  if (first === 'dev' && second === 'tenants') return answerTenantControl(rest, request, response);
  if (first === 'dev' && second === 'devices') return answerPhone(options.data, rest, request, response);
  if (pathname === '/dev/phone.js') {
    response.writeHead(200, { 'Content-Type': TYPES['.js'], 'Cache-Control': 'no-store' });
    response.end(phoneScript(request, options.data));
    return;
  }
  answerFile(decodeURIComponent(pathname), request, response);
}

const server = createServer((request, response) => {
  answer(request, response).catch((error: Error) => {
    console.error(error);
    if (!response.headersSent) send(response, { status: 500, body: { message: error.message } });
    else response.end();
  });
});
server.on('upgrade', (request, socket, head) => connectPhone(options.data, request, socket, head));
server.listen(port, '127.0.0.1', () => console.log(`http://localhost:${port}`));
