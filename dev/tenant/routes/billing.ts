import { done, need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { createInvoice, toInvoiceInfo } from '../invoicing.ts';
import { findProject, saveProject } from '../projects.ts';
import type { ServerRecord } from '../records.ts';

export const billingRoutes: Routes = {
  'POST invoice': call => {
    const { tenant, body } = call;
    need(body, 'jobID');
    const job = findProject(call, body['jobID'], false);
    const invoice = createInvoice(tenant.state, job, body['categoryID']);
    tenant.save(tenant.state.invoices, invoice);
    saveProject(call, job);
    return ok({ success: true, invoiceInfo: toInvoiceInfo(tenant.state, invoice) });
  },

  'GET invoice': call => {
    need(call.query, 'invoiceID', 'projectID');
    return ok(toInvoiceInfo(call.tenant.state, findInvoice(call, Number(call.query['invoiceID']))));
  },

  'PATCH invoice/multiple': call => {
    need(call.body, 'invoiceID', 'description');
    findInvoice(call, call.body['invoiceID'])['Description'] = call.body['description'];
    return done;
  },

  'POST emailInvoice': call => {
    need(call.body, 'invoiceID', 'jobID', 'emails');
    findInvoice(call, call.body['invoiceID']);
    return ok({ success: true });
  },

  'POST payment': call => {
    const { tenant, body } = call;
    need(body, 'InvoiceID', 'Amount', 'PaymentType', 'JobID', 'Date');
    const job = findProject(call, body['JobID'], false);
    tenant.state.payments.push(body);
    saveProject(call, job);
    return done;
  },
};

function findInvoice({ tenant }: Call, id: number): ServerRecord {
  const invoice = tenant.state.invoices.find(({ Id }) => Id === id);
  if (!invoice) throw new Refusal(422, 'This invoice does not exist.', 503);
  return invoice;
}
