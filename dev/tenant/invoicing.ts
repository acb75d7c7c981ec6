/*
 * Works out what a job costs, how much of it has been billed and paid, and what an invoice's page
 * shows of this. Job totals are summed over the cost centres in the job's sections, while billed
 * amounts come from `state.invoices`, matched by `JobID`. Both pass through `sum` and `cents`, so
 * they can be compared and subtracted in whole cents. `createInvoice` only returns the new record,
 * so adding it to the state is up to the caller.
 */
import type { Call } from './call.ts';
import { nextId, type ServerRecord } from './records.ts';
import { toCostCentre, toSalesProject } from './sales-project.ts';
import type { State } from './sample/sample.ts';

/**
 * From this version of the mobile API on, the app bills a job from its Service record. Earlier, it needs the Sales
 * record.
 */
const BILLS_SERVICE_JOBS = 12;

/** What the answer to a finished job card contains in addition if the job is invoiced next. */
export function toInvoicing(call: Call, project: ServerRecord): ServerRecord {
  // The version is text and is compared by its leading number: "11.5" is below 12 and adds
  // `SalesJob`, "12.0" isn't. Spreading the resulting `false` adds no key.
  const { mobileAPIVersion } = call.tenant.state.settings;
  return {
    IsJobFullyInvoiced: !!project['IsFullyInvoiced'] || isInvoiced(call.tenant.state, project),
    AccountingCategories: [
      { Id: 1, Name: 'Maintenance' },
      { Id: 2, Name: 'Installations' },
    ],
    ...(parseFloat(mobileAPIVersion) < BILLS_SERVICE_JOBS && {
      SalesJob: toSalesProject(call.tenant.state, project, false),
    }),
  };
}

/** Invoices everything on the job that isn't invoiced yet. */
export function createInvoice(state: State, job: ServerRecord, CategoryID?: number): ServerRecord {
  // This writes into the job that was passed in, not into a copy. Each cost centre is marked with
  // its full total including tax, because the new invoice bills all that is left.
  for (const [id, department] of departmentsOf(job))
    department['AlreadyInvoiced'] = toCostCentre(state, Number(id), department)['Totals'].TaxInc;
  const { exc, inc } = totalOf(state, job);
  const earlier = state.invoices.filter(({ JobID }) => JobID === job['Id']);
  // If the job comes to 200 before and 220 after tax, and an earlier invoice has 50 plus 5 tax,
  // then `SubTotal` is 200 - 50 = 150 and `Tax` is 220 - 200 - 5 = 15.
  const SubTotal = cents(exc - sum(earlier.map(invoice => invoice['SubTotal'])));
  const Tax = cents(inc - exc - sum(earlier.map(invoice => invoice['Tax'])));
  return { Id: nextId(state.invoices), JobID: job['Id'], CategoryID, SubTotal, Tax, Description: '', Type: 1 };
}

export function toInvoiceInfo(state: State, invoice: ServerRecord): ServerRecord {
  const job = state.jobs.find(({ Id }) => Id === invoice['JobID'])!;
  const customer = state.customers.find(({ Id }) => Id === job['CustomerID']);
  // `nextId` gives a new invoice a higher id than all present ones, so a lower id means earlier.
  // Invoices made later don't change what this one shows as already invoiced.
  const earlier = state.invoices.filter(({ Id, JobID }) => JobID === job['Id'] && Id < invoice['Id']);
  const contact = (Name: string, Email: string | null, Position: string) => ({ Name, Email, Position });
  return {
    invoiceID: invoice['Id'],
    jobID: job['Id'],
    customerName: job['CustomerName'],
    description: invoice['Description'],
    emails: [job['CustomerEmail']].filter(Boolean),
    customerContacts: [contact(job['CustomerName'], job['CustomerEmail'], 'Owner')],
    siteContacts: [contact(job['SiteContact'], job['SitePrimaryContactEmail'], 'Tenant')],
    invoiceScripts: [{ scriptName: 'Thank you', script: '<div>Thank you for your business.</div>' }],
    paymentMethods: state.paymentMethods,
    customerPaymentMethodID: customer?.['PaymentMethodID'] ?? null,
    customerPaymentMethodName: null,
    isInvoiceApproved: invoice['IsApproved'] ?? true,
    invoiceType: invoice['Type'],
    squareDetails: state.squareDetails,
    totals: {
      jobTotal: totalOf(state, job).inc,
      alreadyInvoiced: sum(earlier.map(amountOf)),
      subtotal: invoice['SubTotal'],
      tax: invoice['Tax'],
      invoiceAmount: cents(amountOf(invoice) - paidOf(state, invoice)),
      stcs: invoice['STCs'] ?? 0,
      veecsValue: invoice['VEECs'] ?? 0,
    },
  };
}

export const jobInvoices = (state: State, job: number): ServerRecord[] =>
  state.invoices
    .filter(({ JobID }) => JobID === job)
    .map(invoice => ({
      invoiceID: invoice['Id'],
      amountApplied: paidOf(state, invoice).toFixed(2),
      total: amountOf(invoice),
    }));

/** Whether the invoices so far cover everything on the job. */
const isInvoiced = (state: State, job: ServerRecord): boolean => {
  const invoices = state.invoices.filter(({ JobID }) => JobID === job['Id']);
  // Without any invoice the answer is no, even for a job whose total is 0.
  return !!invoices.length && sum(invoices.map(amountOf)) >= totalOf(state, job).inc;
};

const amountOf = ({ SubTotal, Tax }: ServerRecord): number => cents(SubTotal + Tax);

const paidOf = ({ payments }: State, { Id }: ServerRecord): number =>
  sum(payments.filter(({ InvoiceID }) => InvoiceID === Id).map(({ Amount }) => Amount));

function totalOf(state: State, job: ServerRecord): { exc: number; inc: number } {
  // The ids are object keys and therefore text, but `toCostCentre` is given a number.
  const totals = departmentsOf(job).map(([id, department]) => toCostCentre(state, Number(id), department)['Totals']);
  return { exc: sum(totals.map(({ TaxExc }) => TaxExc)), inc: sum(totals.map(({ TaxInc }) => TaxInc)) };
}

const departmentsOf = (job: ServerRecord) =>
  Object.values<ServerRecord>(job['Sections']).flatMap(section => Object.entries<ServerRecord>(section['Departments']));

/**
 * Floating-point sums are slightly off: 0.1 + 0.2 gives 0.30000000000000004, which becomes 0.3
 * here.
 */
const cents = (amount: number) => Math.round(amount * 100) / 100;
const sum = (amounts: number[]): number => cents(amounts.reduce((total, amount) => total + amount, 0));
