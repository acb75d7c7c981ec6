import { idOf, type ServerRecord } from '../records.ts';
import { SETTINGS } from '../settings.ts';
import { sampleAssets } from './assets.ts';
import { sampleAttachments } from './attachments.ts';
import { sampleAudits } from './audits.ts';
import { sampleBilling } from './billing.ts';
import { sampleCompany } from './company.ts';
import { sampleCustomers } from './customers.ts';
import { sampleJobs } from './jobs.ts';
import { samplePriceBook } from './price-book.ts';
import { samplePurchasing } from './purchasing.ts';
import { sampleSales } from './sales.ts';
import { sampleScripts } from './scripts.ts';
import { sampleSetup } from './setup.ts';
import { sampleStock } from './stock.ts';
import { sampleTasks } from './tasks.ts';

export type { ServerRecord };

/**
 * The company that every tenant starts from, merged with the overlay. An object in place of a list changes the records
 * with those ids: `{ "jobs": { "1004": { "Stage": 5 } } }`.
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
    ...sampleBilling(),
    ...sampleAssets(customers),
    ...priceBook,
    ...sampleSales(),
    ...sampleStock(settings, priceBook),
    ...samplePurchasing(settings),
    ...sampleAudits(settings),
    ...sampleAttachments(),
    ...sampleTasks(customers),
  };
  // Tenants change their records, so none may share one with another.
  return structuredClone(merge(company, overlay));
}

export type State = ReturnType<typeof sample>;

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
