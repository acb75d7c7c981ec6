import { sampleAssets } from './assets.ts';
import { sampleAttachments } from './attachments.ts';
import { sampleAudits } from './audits.ts';
import { sampleCompany } from './company.ts';
import { sampleCustomers } from './customers.ts';
import { sampleJobs } from './jobs.ts';
import { samplePriceBook } from './price-book.ts';
import { sampleSales } from './sales.ts';
import { sampleScripts } from './scripts.ts';
import { sampleSetup } from './setup.ts';
import { sampleStock } from './stock.ts';
import { sampleTasks } from './tasks.ts';
import { listParts } from '../service-project.ts';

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

/**
 * The company that every tenant starts from, under what the overlay changes: a member replaces its namesake, objects
 * are gone through member by member. An object in the place of a list changes the records with those ids:
 * `{ "jobs": { "1004": { "Stage": 5 } } }`.
 */
export function sample(overlay: ServerRecord) {
  const settings = merge(SETTINGS, overlay['settings']);
  const customers = sampleCustomers(settings);
  const priceBook = samplePriceBook();
  const company = {
    settings,
    ...sampleCompany(settings),
    ...sampleSetup(settings),
    ...customers,
    ...sampleScripts(),
    ...sampleJobs(customers),
    ...sampleAssets(customers),
    ...priceBook,
    ...sampleSales(),
    ...sampleStock(settings, priceBook),
    ...sampleAudits(settings),
    ...sampleAttachments(),
    ...sampleTasks(customers),
  };
  // Tenants change their records, so none may share one with another.
  const state = structuredClone(merge(company, overlay));
  for (const project of [...state.jobs, ...state.quotes]) listParts(state, project);
  return state;
}

export type State = ReturnType<typeof sample>;

export const idOf = (record: ServerRecord) => record['Id'] ?? record['ID'] ?? record['TaskID'];

export const nextId = (records: ServerRecord[]): number => Math.max(0, ...records.map(idOf)) + 1;

/** Parts of a metre don't add up exactly. */
export function add(record: ServerRecord, field: string, quantity: number): void {
  record[field] = Math.round((record[field] + quantity) * 1000) / 1000;
}

function merge<T>(base: T, over: any): T {
  if (over === undefined) return base;
  if (!isRecord(over)) return over;
  if (Array.isArray(base)) {
    const added = Object.keys(over).filter(id => !base.some(record => String(idOf(record)) === id));
    return base
      .map(record => merge(record, over[idOf(record)]))
      .concat(added.map(id => ({ Id: Number(id), ...over[id] }))) as T;
  }
  const merged: any = { ...base };
  for (const [name, value] of Object.entries(over)) merged[name] = merge(merged[name], value);
  return merged;
}

const isRecord = (value: unknown): value is ServerRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
