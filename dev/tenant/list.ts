import type { Answer } from '../http.ts';
import { ok, type Call } from './call.ts';
import type { ServerRecord } from './records.ts';

type Shared = 'always' | 'SharedCatalog' | 'SharedCustomers' | 'SharedDefaults' | 'SharedInventory' | 'SharedSetup';

const FOUND_A_PAGE = 20;
const BROWSED_A_PAGE = 60;

/** A list as the app downloads it: page by page, and only what has changed since the date in the request. */
export function list(call: Call, records: ServerRecord[], shared?: Shared): Answer {
  const { pageSize } = call.tenant.state.settings;
  const found = recordsOf(call, records, shared).filter(record => isNews(call, record));
  const page = Number(call.query['page'] ?? 1);
  return {
    status: 200,
    headers: { 'result-pages': String(Math.max(1, Math.ceil(found.length / pageSize))) },
    body: found.slice((page - 1) * pageSize, page * pageSize),
  };
}

/** One page of what a search has found. The app asks for the next page as long as it gets full ones. */
export function foundPage(records: ServerRecord[], number: string): Answer {
  const first = (Number(number) - 1) * FOUND_A_PAGE;
  return { status: 200, body: records.slice(first, first + FOUND_A_PAGE) };
}

/** One page of a list that technicians browse. Each row contains the total number of rows. */
export function browsedPage({ query }: Call, found: ServerRecord[]): Answer {
  const start = (Number(query['loadPage'] ?? 1) - 1) * BROWSED_A_PAGE;
  return ok(found.slice(start, start + BROWSED_A_PAGE).map(row => ({ ...row, totalCount: found.length })));
}

export function isFound({ Name, PartNo, SearchTerm = '' }: ServerRecord, text = ''): boolean {
  return [Name, PartNo, SearchTerm].join(' ').toLowerCase().includes(text.toLowerCase());
}

/**
 * The records that the asking company may see: all of them if the companies share this kind, otherwise only its own.
 */
export function recordsOf({ tenant, company }: Call, records: ServerRecord[], shared?: Shared): ServerRecord[] {
  const companies = tenant.state.config.Settings.Company;
  if (!companies.IsMultiCompany || shared === 'always' || (shared && companies[shared])) return records;
  return records.filter(record => (record['CompanyId'] ?? record['CompanyID']) === company);
}

/** Whether the record has changed since the date that the app names, if any. */
export function isNews({ tenant, headers }: Call, record: ServerRecord): boolean {
  const since = headers['if-modified-since'];
  return !since || tenant.changedSince(record, readDate(since));
}

/** The app sends its local clock time, though the text ends in GMT. */
function readDate(text: string): number {
  return Date.parse(text.replace(/ GMT$/, ''));
}
