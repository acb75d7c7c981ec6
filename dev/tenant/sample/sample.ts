import { sampleCompany } from './company.ts';

export type ServerRecord = Record<string, any>;

const SETTINGS = {
  /** Records a page of a list. */
  pageSize: 200,
  /** Seconds until an access token expires; 0 refuses even a fresh one. */
  tokenLifetime: 3600,
  /** Kinds of token ("access", "refresh") of which those issued before this reset no longer serve. */
  revoked: [] as string[],
  mobileAPIVersion: '21.0',
  severalCompanies: false,
  clientId: 'development',
  clientSecret: 'development',
};

export type Settings = typeof SETTINGS;

/** The company that every tenant starts from; the overlay's members go over it, lists as a whole. */
export function sample(overlay: ServerRecord) {
  const settings = merge(SETTINGS, overlay['settings']);
  const company = { settings, ...sampleCompany(settings) };
  // Tenants change their records, so none may share one with another.
  return structuredClone(merge(company, overlay));
}

export type State = ReturnType<typeof sample>;

function merge<T>(base: T, over: any): T {
  if (over === undefined) return base;
  if (!isRecord(base) || !isRecord(over)) return over;
  const merged: ServerRecord = { ...base };
  for (const [name, value] of Object.entries(over)) merged[name] = merge(merged[name], value);
  return merged as T;
}

const isRecord = (value: unknown): value is ServerRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
