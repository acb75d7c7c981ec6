import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { parseArgs } from 'node:util';
import { send } from './http.ts';
import { answerPhone } from './phone/routes.ts';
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
function answerFile(path: string, response: ServerResponse): void {
  const file = join(options.app, normalize(path));
  if (path !== '/' && existsSync(file) && statSync(file).isFile()) {
    response.writeHead(200, { 'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream' });
    createReadStream(file).pipe(response);
    return;
  }
  if (extname(path)) return send(response, { status: 404 });
  let page = readFileSync(join(options.app, 'index.html'), 'utf8');
  if (!options.browser) page = page.replace('<head>', '<head><script src="/dev/bridge.js"></script>');
  response.writeHead(200, { 'Content-Type': TYPES['.html'], 'Cache-Control': 'no-store' });
  response.end(page);
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname } = new URL(request.url ?? '/', 'http://localhost');
  const [first, second, ...rest] = pathname.slice(1).split('/').map(decodeURIComponent);
  if (first === 'tenant') return answerTenant([second, ...rest], request, response);
  if (first === 'dev' && second === 'tenants') return answerTenantControl(rest, request, response);
  if (first === 'dev' && second === 'devices') return answerPhone(options.data, rest, request, response);
  if (pathname === '/dev/bridge.js') {
    response.writeHead(200, { 'Content-Type': TYPES['.js'], 'Cache-Control': 'no-store' });
    createReadStream(join(import.meta.dirname, 'phone/bridge.js')).pipe(response);
    return;
  }
  answerFile(decodeURIComponent(pathname), response);
}

createServer((request, response) => {
  answer(request, response).catch((error: Error) => {
    console.error(error);
    if (!response.headersSent) send(response, { status: 500, body: { message: error.message } });
    else response.end();
  });
}).listen(port, '127.0.0.1', () => console.log(`http://localhost:${port}`));
