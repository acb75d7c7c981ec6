import { local, model, uuid } from '../../base/store/model';

/** A payment that the technician took, on its way to the server. */
export class InvoicePayment extends model({
  id: uuid(),
  jobId: local<number>(),
  tarVEXId: local<number>(),
  companyId: local<number>(),
  amount: local<number>(),
  /** What was to be paid before this payment. Payments of older versions lack it. */
  due: local<number>(),
  invoiceNumber: local<number>(),
  financeCharge: local<number>(),
  chequeNumber: local<string>(),
  notes: local<string>(),
  paymentType: local<string>(),
  date: local<string>(),
  /** The reference of the card transaction. Other payments have none. */
  paymentReference: local<string>().as('Paymentreference'),
}) {}
