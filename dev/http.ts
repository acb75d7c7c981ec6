import type { IncomingMessage, ServerResponse } from 'node:http';

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  body?: unknown;
}

export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

export async function readJson(request: IncomingMessage): Promise<any> {
  const text = (await readBody(request)).toString();
  return text ? JSON.parse(text) : undefined;
}

export function send(response: ServerResponse, { status, headers, body }: Answer): void {
  response.writeHead(status, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store', ...headers });
  response.end(Buffer.isBuffer(body) ? body : body === undefined ? '' : JSON.stringify(body));
}

export const notFound: Answer = { status: 404, body: { error: 'Not found' } };
