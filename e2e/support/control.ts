import type { APIRequestContext } from '@playwright/test';

/** Asks a control address of the development host. */
export async function control(request: APIRequestContext, method: string, path: string, data?: unknown): Promise<any> {
  const response = await request.fetch(`/dev/${path}`, { method, data });
  if (!response.ok()) throw new Error(`${method} /dev/${path}: ${response.status()} ${await response.text()}`);
  const text = await response.text();
  return text && JSON.parse(text);
}
