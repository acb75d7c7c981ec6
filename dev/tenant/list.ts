import type { Answer } from '../http.ts';
import type { Call } from './call.ts';
import type { ServerRecord } from './sample/sample.ts';

type Shared = 'always' | 'SharedCatalog' | 'SharedCustomers' | 'SharedDefaults' | 'SharedInventory' | 'SharedSetup';

/**
 * A list as the app downloads it: page by page, and only what has changed since the date it names.
 * What the companies share is given to each of them; anything else only to its own.
 */
export function list({ tenant, company, query, headers }: Call, records: ServerRecord[], shared?: Shared): Answer {
  const { settings, config } = tenant.state;
  const companies = config.Settings.Company;
  const everyones = !companies.IsMultiCompany || shared === 'always' || (shared && companies[shared]);
  const since = headers['if-modified-since'];
  const found = records.filter(
    record =>
      (everyones || (record.CompanyId ?? record.CompanyID) === company) &&
      (!since || tenant.changedSince(record, readDate(since))),
  );
  const page = Number(query['page'] ?? 1);
  return {
    status: 200,
    headers: { 'result-pages': String(Math.max(1, Math.ceil(found.length / settings.pageSize))) },
    body: found.slice((page - 1) * settings.pageSize, page * settings.pageSize),
  };
}

/** The app sends its local clock time, though the text ends in GMT. */
function readDate(text: string): number {
  return Date.parse(text.replace(/ GMT$/, ''));
}
