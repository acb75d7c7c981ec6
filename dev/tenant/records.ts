export type ServerRecord = Record<string, any>;

export const idOf = (record: ServerRecord) => record['Id'] ?? record['ID'] ?? record['TaskID'];

export const nextId = (records: ServerRecord[]): number => Math.max(0, ...records.map(idOf)) + 1;

/** Adds to a quantity and rounds it, because parts of a metre don't add up exactly. */
export function add(record: ServerRecord, field: string, quantity: number): void {
  record[field] = Math.round((record[field] + quantity) * 1000) / 1000;
}

/** The date `days` days from today, as "YYYY-MM-DD". */
export function inDays(days: number): string {
  const date = new Date();
  date.setDate(date.getDate() + days);
  const two = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

export const nameOf = ({ IsCompany, CompanyName, GivenName, FamilyName }: ServerRecord): string =>
  IsCompany ? CompanyName : `${GivenName} ${FamilyName}`;

/** The types of schedules, by what is booked. */
export const SCHEDULE = { quote: 2, job: 3, activity: 4 };

export const TASK_STATUSES = [
  'None',
  'Pending Behind',
  'Pending',
  'Pending Ahead',
  'Active Behind',
  'Active',
  'Active Ahead',
  'Closed Behind',
  'Closed',
  'Closed Ahead',
];

/** The amount with 10 % GST. */
export const withTax = (amount: number) => Math.round(amount * 110) / 100;
