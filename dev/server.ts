import { readFileSync, rmSync, statSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { parseArgs } from 'node:util';
import { notFound, send, sendFile, sendText } from './http.ts';
import { answerPhone, answerPhoneFile, connectPhone, leavesPhone, phoneScript, startOnPhone } from './phone/routes.ts';
import { answerStart } from './starts.ts';
import { answerTenant, answerTenantControl } from './tenant/routes.ts';
import { SAMPLE_LOGIN } from './tenant/sample/company.ts';

const { values: options } = parseArgs({
  options: {
    /** Shows the app as a plain browser sees it. */
    browser: { type: 'boolean', default: false },
    app: { type: 'string', default: 'dist/dev' },
    /** Where the phones keep their files; `--fresh` forgets the old ones. */
    data: { type: 'string', default: '.dev/phones' },
    fresh: { type: 'boolean', default: false },
  },
});
const port = Number(process.env['PORT'] ?? 8100);
if (options.fresh) rmSync(options.data, { recursive: true, force: true });

const isFile = (path: string) => statSync(path, { throwIfNoEntry: false })?.isFile();

/** Lets the browser keep the chunks of the app. A chunk that changes gets another name. */
const KEPT = { 'Cache-Control': 'max-age=86400, immutable' };

/** Sends a file of the app. Any other address without an extension is a page of the app and gets `index.html`. */
function answerApp(path: string, request: IncomingMessage, response: ServerResponse): void {
  const file = join(options.app, normalize(path));
  if (isFile(file)) return sendFile(response, file, path.startsWith('/chunk-') ? KEPT : undefined);
  if (extname(path)) return send(response, notFound);
  const page = readFileSync(join(options.app, 'index.html'), 'utf8');
  if (options.browser) sendText(response, '.html', page);
  else startOnPhone(request, response, page);
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname } = new URL(request.url ?? '/', 'http://localhost');
  const path = pathname.slice(1).split('/').map(decodeURIComponent);
  const [first, second, ...rest] = path;
  if (first === 'tenant') {
    if (leavesPhone(request, response)) await answerTenant([second, ...rest], request, response);
    return;
  }
  if (first === '_capacitor_file_') return answerPhoneFile(`/${path.slice(1).join('/')}`, request, response);
  if (first !== 'dev') return answerApp(decodeURIComponent(pathname), request, response);
  switch (second) {
    case 'tenants':
      return answerTenantControl(rest, request, response);
    case 'devices':
      return answerPhone(options.data, rest, request, response);
    case 'starts':
      return answerStart(options.data, request, response);
    case 'phone.js':
      return sendText(response, '.js', phoneScript(request, options.data));
    case 'pages': {
      const page = join(import.meta.dirname, 'pages', normalize(`/${rest}.html`));
      return isFile(page) ? sendFile(response, page) : send(response, notFound);
    }
    default:
      return send(response, notFound);
  }
}

const server = createServer((request, response) => {
  answer(request, response).catch((error: Error) => {
    console.error(error);
    if (!response.headersSent) send(response, { status: 500, body: { message: error.message } });
    else response.end();
  });
});
server.on('upgrade', (request, socket, head) => connectPhone(options.data, request, socket, head));
server.listen(port, '127.0.0.1', () => {
  const { build, username, password } = SAMPLE_LOGIN;
  console.log(`The app: http://localhost:${port}`);
  console.log(`Log in:  address ${build}, user name ${username}, password ${password}`);
});
